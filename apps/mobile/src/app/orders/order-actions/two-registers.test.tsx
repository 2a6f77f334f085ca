// Two registers show the same order, and one of them changes, pays or deletes it first.
import { shown } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { recordsIn } from '@brivel/core/values';
import { createOrder, type DemoOrder, recordPayment } from '@brivel/demo';
import { testDevice } from '@brivel/device/testing';
import { answeringDialogs, resetOfflineState } from '@brivel/offline/testing';
import { normalizeMobileSavedOrder, sumOf } from '@brivel/sale-rules';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { type BusinessKind, startTestService } from '../../../../../../tools/test-service';
import { signIn } from '../../../../../../tools/test-service/online-register';
import { buildOrderItemPayload, orderManagementRepository } from '../load-and-save';
import { createAmountSplitFlow } from '../split-checks/by-amount/amount-split-flow';
import { orderFacts } from './order-facts';
import { createOrderFlow, type OrderFlow } from './order-flow';

const LINES = [
  { productId: 1, productName: 'Taco', basePrice: 10, quantity: 1 },
  { productId: 2, productName: 'Flan', basePrice: 5, quantity: 1 },
];

async function openService(kind: BusinessKind = 'restaurant') {
  const service = await startTestService();
  onTestFinished(service.close);
  const business = await signIn(service, kind);
  setActiveCashierSession({ cashierId: 1, cashierRole: 'OWNER', profileRole: 'OWNER' });
  const writes = () =>
    service.requests.filter(({ method, path }) => method !== 'GET' && !path.includes('failure')).length;
  return { business, state: business.demo(), writes };
}

async function openRegister(orderId: number) {
  const host = { goBack: vi.fn(), openSplit: vi.fn(), onReaderAutoOpened: vi.fn(), ensureAdminPin: async () => true };
  const flow = await shown(createOrderFlow({ orderId, ...host }));
  const split = await shown(createAmountSplitFlow(orderId, vi.fn()));
  onTestFinished(flow.leave);
  await vi.waitFor(() => {
    expect(flow.getState()).toMatchObject({ loading: false, policy: expect.anything() });
    expect(split.getState().loading).toBe(false);
  }, 10_000);
  return { flow, split };
}

type Register = Awaited<ReturnType<typeof openRegister>>;

const lineOf = (flow: OrderFlow, name: string) => {
  const line = flow.getState().order?.items.find((item) => item.name === name);
  if (!line) throw new Error(`The screen shows no ${name}.`);
  return line;
};

interface Act {
  readonly press: (register: Register) => Promise<unknown>;
  readonly isDone: (order: DemoOrder) => boolean;
  /** No other change of the order follows. */
  readonly isLast?: boolean;
  /** Nothing else is lost by it, nor does money depend on it. */
  readonly isHarmless?: boolean;
}

const ACTS: Record<string, Act> = {
  'adds a product': {
    press: ({ flow }) => flow.handleAddItem(buildOrderItemPayload({ id: 3, name: 'Lime', basePrice: 1 }, 1)),
    isDone: ({ orderDetails }) => orderDetails.some(({ productId }) => productId === 3),
  },
  'discounts a line': {
    press({ flow }) {
      flow.openLineDiscount(lineOf(flow, 'Taco'));
      return flow.handleItemDiscount({ label: 'Custom Amount', mode: 'fixed', value: 4, perUnit: true });
    },
    isDone: ({ orderDetails }) => orderDetails.some(({ priceAfterCoupon }) => priceAfterCoupon === 6),
  },
  'removes a line': {
    press: ({ flow }) => answeringDialogs(flow.handleRemoveItem(lineOf(flow, 'Flan')), 'Remove'),
    isDone: ({ orderDetails }) => !orderDetails.some(({ productId }) => productId === 2),
  },
  'sets a tip': {
    press({ flow }) {
      flow.handleAddTip();
      flow.setTipText('2');
      return flow.handleConfirmTip();
    },
    isDone: ({ tips }) => tips === 2,
  },
  'moves it to table 7': {
    press: ({ flow }) => flow.saveDetails(() => orderManagementRepository.updateTableNumber(flow.orderId, 7)),
    isDone: ({ tableNumber }) => Number(tableNumber) === 7,
    isHarmless: true,
  },
  'takes three dollars': {
    async press({ split }) {
      if (split.charger.getState().paymentError) await split.reload();
      split.setAmountText('3');
      await split.handleCharge('cash');
    },
    isDone: ({ orderPayments }) => orderPayments.some(({ amount }) => amount === 3),
  },
  'takes all of it': {
    async press({ split }) {
      if (split.charger.getState().paymentError) await split.reload();
      const owed = Number(split.getState().order?.totalAmount);
      const paid = sumOf(recordsIn(split.getState().order?.orderPaymentModelList), ({ amount }) => Number(amount));
      split.setAmountText((owed - paid).toFixed(2));
      await split.handleCharge('cash');
    },
    isDone: ({ paid, orderPayments, totalAmount }) =>
      paid && sumOf(orderPayments, ({ amount }) => amount).toFixed(2) === totalAmount.toFixed(2),
    isLast: true,
  },
  'deletes it': {
    press: ({ flow }) => answeringDialogs(flow.handleDelete(), 'Delete'),
    isDone: ({ deleted }) => deleted === true,
    isLast: true,
  },
};

const PAIRS = Object.keys(ACTS).flatMap((first) => Object.keys(ACTS).map((second) => [first, second] as const));

beforeEach(async () => {
  resetCoreState();
  await resetOfflineState();
});

test('whatever one register does first, the other one shows it before it acts, and loses nothing', async () => {
  const { state, writes } = await openService();
  for (const [first, second] of PAIRS) {
    const [one, other] = [ACTS[first], ACTS[second]];
    if (!one || !other || first === second) continue;
    const order = createOrder(state, { storeId: 1, totalAmount: 15, orderDetails: LINES });
    const now = () => state.orders.find(({ id }) => id === order.id) ?? order;
    const [a, b] = [await openRegister(order.id), await openRegister(order.id)];
    const pair = `one ${first}, the other ${second}`;

    const press = (act: Act, register: Register) => {
      testDevice.dialogs.length = 0;
      return act.press(register).catch(() => undefined);
    };

    await press(one, a);
    expect(one.isDone(now()), pair).toBe(true);
    const before = writes();
    await press(other, b);
    if (one.isHarmless) {
      expect([one.isDone(now()), other.isDone(now())], pair).toEqual([true, true]);
      continue;
    }
    expect([writes() - before, other.isDone(now())], pair).toEqual([0, false]);

    if (one.isLast) continue;
    await press(other, b);
    expect([one.isDone(now()), other.isDone(now())], pair).toEqual([true, true]);
  }
}, 120_000);

test("a refund isn't given beside another register's that the page doesn't show", async () => {
  const { state, writes } = await openService();
  const order = createOrder(state, { storeId: 1, totalAmount: 15, orderDetails: LINES });
  const payment = recordPayment(state, order, { amount: 15 });
  order.paid = true;
  const refund = { orderPaymentId: payment.id, amount: 5 };
  const [a, b] = [await openRegister(order.id), await openRegister(order.id)];

  await a.flow.handleRefund(refund);
  const before = writes();
  await expect(b.flow.handleRefund(refund)).rejects.toThrow('has changed');
  expect([writes() - before, payment.refundAmount]).toEqual([0, 5]);
  expect(b.flow.getState().order?.orderPayments).toMatchObject([{ refundAmount: 5 }]);

  await b.flow.handleRefund(refund);
  expect(payment.refundAmount).toBe(10);
});

test('what the state holds of an unpaid order stays as it is, at every register, until the sale is voided', async () => {
  const { business, state } = await openService('dispensary');
  const regulator = business.regulator.of(1);
  regulator.givesTickets = true;
  const lines = [{ productId: 1, basePrice: 10, quantity: 1 }];
  const sale = { storeId: 1, customerId: state.guests[0]?.id, cannabisSaleMode: 'ADULT_USE', totalAmount: 10 };
  const order = createOrder(state, { ...sale, orderDetails: lines });
  const quantity = () =>
    sumOf(state.orders.find(({ id }) => id === order.id)?.orderDetails ?? [], (line) => line.quantity);
  const more = buildOrderItemPayload({ id: 1, name: 'Flower', basePrice: 10 }, 2);
  const [{ flow }, other] = [await openRegister(order.id), await openRegister(order.id)];
  const facts = () => orderFacts(flow.getState().order ?? normalizeMobileSavedOrder({}), flow.getState());

  await flow.handleCharge();
  expect(flow.getState().sheets.cash).toBe(true);
  flow.closeSheet('cash');
  expect(facts()).toMatchObject({ stateHold: 'held', canEditOrder: false, canVoidRldSale: true, canChargeOrder: true });
  await flow.handleDelete();
  await expect(other.flow.handleAddItem(more)).rejects.toThrow('RLD holds the sale');
  await answeringDialogs(other.flow.handleDelete().catch(() => undefined));
  expect([quantity(), flow.getState().message?.text]).toEqual([1, expect.stringContaining('Void it before')]);

  await flow.submitRldVoid({ reason: 'The guest wants something else, and has not paid for it yet.' });
  expect(facts()).toMatchObject({ stateHold: null, canEditOrder: true });
  await flow.handleAddItem(more);
  await flow.handleCharge();
  await flow.handleSavedCashPayment({ cashTendered: 100, changeDue: 0 });
  const held = regulator.tickets.filter(({ status }) => status === 'COMPLETE');
  expect([quantity(), held]).toEqual([3, [expect.objectContaining({ units: 3 })]]);
});
