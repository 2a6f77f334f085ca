import { brivelApi, httpClient } from '@brivel/api';
import { resetCoreState } from '@brivel/core/testing';
import { createOrder, type DemoOrder, recordPayment } from '@brivel/demo';
import { testDevice } from '@brivel/device/testing';
import { answeringDialogs } from '@brivel/offline/testing';
import type { SplitTender } from '@brivel/sale-rules';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { type BusinessKind, startTestService } from '../../../../../../tools/test-service';
import { signIn } from '../../../../../../tools/test-service/online-register';
import { amountFigures } from './by-amount/amount-figures';
import { createAmountSplitFlow } from './by-amount/amount-split-flow';
import { createItemSplitFlow } from './by-item/item-split-flow';

const CHANGED = 'The order or its payments changed. Reload the split before charging.';

async function openOrder(kind: BusinessKind = 'restaurant') {
  const service = await startTestService();
  onTestFinished(service.close);
  const state = (await signIn(service, kind)).demo();
  const lines = [{ productId: 1, basePrice: 3.33, allocatedUnitPrice: 10 / 3, quantity: 3 }];
  const sale = { customerId: state.guests[0]?.id, cannabisSaleMode: 'ADULT_USE', orderDetailsModelList: lines };
  const order = createOrder(state, { ...sale, tax: 0.83, tips: 1.51, totalAmount: 12.34 });
  const sent = (pattern: RegExp) =>
    service.requests.map(({ method, path }) => `${method} ${path}`).filter((line) => pattern.test(line));
  return { service, state, order, sent };
}

const cents = (order: DemoOrder) => order.orderPayments.map(({ amount }) => Math.round(amount * 100));

/** Both ways pay the order in three parts. */
async function splitByItem(orderId: number) {
  const flow = createItemSplitFlow(orderId);
  await flow.load();
  let position = 0;
  return {
    reload: flow.reload,
    failure: () => flow.charger.getState().paymentError,
    async payNext(tender: SplitTender) {
      flow.openQuantityPrompt({ check: position, line: 0 });
      flow.moveQuantity(2 - position);
      await answeringDialogs(flow.chargeCheck(position), tender === 'cash' ? 'Cash' : 'Card');
      if (flow.getState().checks[position]?.paid) position++;
    },
  };
}

async function splitByAmount(orderId: number) {
  const flow = createAmountSplitFlow(orderId, () => undefined);
  flow.start();
  await vi.waitFor(() => expect(flow.getState().loading).toBe(false), { timeout: 10_000 });
  return {
    reload: flow.reload,
    failure: () => flow.charger.getState().paymentError,
    async payNext(tender: SplitTender) {
      const { remainingAmount } = amountFigures(flow.getState().order ?? {}, '');
      flow.setAmountText(String(remainingAmount > 5 ? 12.34 / 3 : remainingAmount));
      await flow.handleCharge(tender);
    },
  };
}

beforeEach(resetCoreState);

describe.each([
  ['by item', splitByItem],
  ['by amount', splitByAmount],
])('%s', (_, split) => {
  test('the parts add up to the cent, and the last one closes the order', async () => {
    const { order } = await openOrder();
    const { payNext, failure } = await split(order.id);
    for (const tender of ['cash', 'card', 'cash'] as const) {
      expect(order.paid).toBe(false);
      await payNext(tender);
    }
    expect(failure()).toBeNull();
    expect(cents(order)).toEqual([411, 411, 412]);
    expect(order).toMatchObject({ paid: true, orderPayments: [{}, { paymentType: 'card' }, {}] });
  });

  test("another register's payment stops the charge until the split is loaded again", async () => {
    const { state, order, sent } = await openOrder();
    const { payNext, reload, failure } = await split(order.id);
    recordPayment(state, order, { amount: 2 });
    await payNext('cash');
    expect(failure()).toBe(CHANGED);
    expect(sent(/partial-pay/)).toEqual([]);

    testDevice.dialogs[0]?.press('Review payment');
    await reload();
    await payNext('cash');
    expect(failure()).toBeNull();
    expect(cents(order)).toEqual([200, 411]);
  });

  test('a payment that was booked, but answered as failed, is not taken again', async () => {
    const { service, order } = await openOrder();
    const { payNext, failure } = await split(order.id);
    service.disturb({ kind: 'error', status: 409, afterWork: true, only: /partial-pay/ });
    await payNext('cash');
    testDevice.dialogs[0]?.press('Review payment');
    service.recover();
    await payNext('cash');
    expect(failure()).toBe(CHANGED);
    expect(cents(order)).toEqual([411]);
  });

  test('a dispensary takes no money before the dispense, and dispenses once', async () => {
    const { service, order, sent } = await openOrder('dispensary');
    const { payNext, failure } = await split(order.id);
    service.disturb({ kind: 'error', status: 400, only: /^POST cannabis-compliance/, times: 1 });
    await payNext('cash');
    expect(cents(order)).toEqual([]);
    testDevice.dialogs[0]?.press('Review payment');

    await payNext('cash');
    await payNext('cash');
    expect(failure()).toBeNull();
    expect(sent(/^POST (cannabis-compliance|order\/payment)/).map((line) => line.includes('partial-pay'))).toEqual([
      false,
      false,
      true,
      true,
    ]);
  });

  test('a dispensary takes no part from a guest whose licence has expired', async () => {
    const { state, order, sent } = await openOrder('dispensary');
    Object.assign(state.guests[0] ?? {}, { licenceExpiryDate: Date.UTC(2020, 0) });
    const { payNext, failure } = await split(order.id);
    await payNext('cash');
    expect([failure(), sent(/^POST (cannabis|order)/)]).toEqual(['Driver license is expired.', []]);
  });
});

test.each<[string, (order: DemoOrder) => Promise<unknown>, number[]]>([
  ['a tip', ({ id }) => brivelApi.orders.updateTip(id, 3), [22, 11]],
  ['a coupon', ({ id }) => brivelApi.orders.applyDiscount(id, 8, 6), [16, 8]],
  [
    'one item fewer',
    ({ id, orderDetails }) => brivelApi.orders.removeOrderDetailById(id, orderDetails[1]?.id ?? 0),
    [10, 10],
  ],
  [
    'lines with other ids',
    ({ id, orderDetails }) =>
      httpClient.post('order/kiosk/save', { id, orderDetails: orderDetails.map((line) => ({ ...line, id: null })) }),
    [30],
  ],
])('checks that were saved before the order got %s still add up to it', async (_, change, paid) => {
  const { state } = await openOrder();
  const orderDetails = [1, 2, 3].map((productId) => ({ productId, basePrice: 10, quantity: 1 }));
  const order = createOrder(state, { totalAmount: 30, orderDetails });
  const draft = createItemSplitFlow(order.id);
  await draft.load();
  draft.moveLine({ check: 0, line: 0 });
  await draft.saveCheck(0);
  await change(order);

  const flow = createItemSplitFlow(order.id);
  await flow.load();
  for (const position of flow.getState().checks.keys()) await answeringDialogs(flow.chargeCheck(position), 'Cash');
  const orderPayments = paid.map((amount) => ({ amount }));
  expect(state.orders.find(({ id }) => id === order.id)).toMatchObject({ paid: true, orderPayments });
});

test('the old checks of an order that was paid and tipped since can be looked at', async () => {
  const { state, order, sent } = await openOrder();
  const draft = createItemSplitFlow(order.id);
  await draft.load();
  await draft.saveCheck(0);
  recordPayment(state, order, { amount: order.totalAmount });
  order.paid = true;
  await brivelApi.orders.updateTip(order.id, 3);

  const flow = createItemSplitFlow(order.id);
  await flow.load();
  const goOn = vi.fn();
  await flow.leave(goOn);
  expect(goOn).toHaveBeenCalledOnce();
  expect(sent(/^PUT .*split-checks/)).toHaveLength(1);
});
