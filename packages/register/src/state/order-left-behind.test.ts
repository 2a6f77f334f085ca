import { failure, heldReply, settle } from '@brivel/api/testing';
import { connectivityStore, setActiveCashierSession } from '@brivel/core';
import { asRecord, withoutAbsent } from '@brivel/core/values';
import { cartLine } from '@brivel/payments/testing';
import { toastMessage } from '@brivel/ui/messages';
import { beforeEach, expect, test, vi } from 'vitest';
import { CREATE_ORDER, openSale, PAY_CASH, SAVE_ORDER } from '../testing/selling';

const ORDER = 'GET order/admin/44';
const TACO_ORDER = { id: 44, totalAmount: 10.8, orderDetails: [{ productId: 1, basePrice: 10, quantity: 1 }] };
const OLDER = [[expect.stringMatching(/^Order #44 is older than the ticket at the register/)]];
const WITH_COUPON = [[expect.stringMatching(/^Order #44 doesn't follow a ticket with a coupon/)]];

const warn = vi.fn<(message: string) => void>();
beforeEach(() => {
  warn.mockClear();
  vi.spyOn(toastMessage, 'warningToastWith15Seconds').mockImplementation(warn);
});

/** A payment that failed has made order 44, and the cashier may go to Orders. */
async function openTicketWithOrder() {
  const opened = await openSale({ script: { [PAY_CASH]: failure(400, 'Declined.') } });
  await opened.actions.onPrepareCashCheckout();
  const look = async (isFocused: boolean) => {
    opened.core.setState({ isFocused });
    await settle();
  };
  return { ...opened, look, saves: () => opened.bodiesOf(SAVE_ORDER) };
}

test('the order follows the tip once the cashier leaves, and costs no request without a change', async () => {
  const { actions, look, saves, service } = await openTicketWithOrder();
  actions.onTipChange(20);
  actions.onTipChange(10);
  await settle();
  expect(saves()).toEqual([]);

  await look(false);
  expect(saves()).toMatchObject([{ id: 44, tips: 1, totalAmount: 11.8 }]);
  // The kitchen would take back what it has begun.
  expect(saves()[0]).not.toHaveProperty('kdsTicketState');
  await look(true);
  await settle();
  const before = service.sent().length;
  await look(false);
  expect([service.sent().length - before, warn.mock.calls]).toEqual([0, []]);
});

test('an order that was kept from the kitchen stays so', async () => {
  const { actions, look, saves, service } = await openTicketWithOrder();
  service.script[ORDER] = { id: 44, totalAmount: 10.8, sendToKds: false };
  actions.onTipChange(10);
  await look(false);
  expect(saves()).toMatchObject([{ tips: 1, sendToKds: false }]);
});

const CHOSEN_THERE = {
  cashierId: 7,
  cashierName: 'Ana',
  orderTypeModel: { id: 2, type: 'To Go' },
  orderCheckoutDataList: [{ fieldName: 'Buzzer', fieldValue: '12' }],
};

test.each([
  [CHOSEN_THERE, CHOSEN_THERE],
  [{ cashierId: 7, cashierName: null, orderTypeModel: { orderTypeId: 2 } }, { cashierId: 7 }],
  [{ cashierModel: { id: '7', firstName: 'Ana' } }, { cashierId: 7 }],
])('a colleague who only leaves neither takes over the sale nor undoes what %j says', async (held, kept) => {
  const { actions, look, saves, service } = await openTicketWithOrder();
  service.script[ORDER] = { id: 44, totalAmount: 10.8, ...held };
  actions.onCheckoutFieldChange('Buzzer', '3');
  actions.onTipChange(10);
  setActiveCashierSession({ cashierId: 8, cashierName: 'Ben' });
  await look(false);
  expect(saves()).toMatchObject([{ tips: 1, totalAmount: 11.8, orderDetailsModelList: [{ productName: 'Taco' }] }]);
  const { cashierId, cashierName, orderTypeModel, orderCheckoutDataList } = asRecord(saves()[0]);
  expect(withoutAbsent({ cashierId, cashierName, orderTypeModel, orderCheckoutDataList })).toEqual(kept);
});

test.each([
  ['is older by then', {}, OLDER],
  ['was given the same tip there', { totalAmount: 12.8, tips: 2 }, []],
  ['has been paid', { paid: true }, []],
])(
  'who takes money under Orders hears of a tip that the guest chooses meanwhile if the order %s',
  async (_, held, told) => {
    const { actions, look, saves, service } = await openTicketWithOrder();
    await look(false);
    service.script[ORDER] = { ...TACO_ORDER, ...held };
    for (const percent of [20, 20, 0]) {
      actions.onTipChange(percent, { amount: null });
      await settle();
    }
    expect([saves(), warn.mock.calls]).toEqual([[], told]);
  },
);

test('who takes money under Orders hears of a tip that the guest takes back while it is being written', async () => {
  const { actions, look, service } = await openTicketWithOrder();
  const slow = heldReply();
  service.script[SAVE_ORDER] = slow.reply;
  service.script[ORDER] = TACO_ORDER;
  actions.onTipChange(10);
  await look(false);
  actions.onTipChange(0, { amount: null });
  await settle();
  service.script[ORDER] = { ...TACO_ORDER, totalAmount: 11.8, tips: 1 };
  await slow.release({ id: 44 });
  expect(warn.mock.calls).toEqual(OLDER);
});

test('a payment that begins while a tip is still being looked into waits for one answer, not for two', async () => {
  const { actions, look, saves, service } = await openTicketWithOrder();
  await look(false);
  const slow = heldReply();
  service.script[ORDER] = slow.reply;
  actions.onTipChange(20, { amount: null });
  await settle();
  await look(true);
  void actions.onPrepareCashCheckout();
  await settle();
  await slow.release(TACO_ORDER);
  expect(saves()).toMatchObject([{ id: 44, tips: 2 }]);
});

test('nobody is told to update an order that was paid meanwhile, and it is left alone', async () => {
  const { actions, look, saves, service } = await openTicketWithOrder();
  service.script[ORDER] = { id: 44, paid: true };
  actions.onTipChange(10);
  await look(false);
  expect([saves(), warn.mock.calls]).toEqual([[], []]);
});

test('a ticket without an order gets none', async () => {
  const { core, service } = await openSale();
  const before = service.sent().length;
  core.setState({ isFocused: false });
  await settle();
  expect(service.sent().length).toBe(before);
});

const appliedPromo = { code: 'SAVE2', amount: 2 };

test.each<[string, Parameters<typeof openSale>[0], number, typeof OLDER]>([
  ['of a dispensary', { businessType: 'cannabis' }, 0, OLDER],
  ['with a coupon', { ticket: { appliedPromo, appliedPromoOrderId: 44 } }, 0, WITH_COUPON],
  // Until the next charge or save, as after any change of the goods.
  ['whose coupon waits to be renewed', { ticket: { appliedPromo } }, 0, WITH_COUPON],
  ['whose save is refused', { script: { [SAVE_ORDER]: failure(403) } }, 1, OLDER],
  ['without a connection', {}, 0, OLDER],
])(
  'who leaves a ticket %s is told that its order lags, and nothing is sent later',
  async (name, setup, saves, told) => {
    const { core, bodiesOf } = await openSale({ ...setup, ticket: { latestOrderId: 44, ...setup?.ticket } });
    connectivityStore.setNetworkConnected(name !== 'without a connection');
    core.setState({ isFocused: false });
    await settle();
    connectivityStore.setNetworkConnected(true);
    connectivityStore.recordSuccess();
    await settle();
    expect(warn.mock.calls).toEqual(told);
    expect(bodiesOf(SAVE_ORDER)).toHaveLength(saves);
  },
);

test('an order whose creation got no answer follows too', async () => {
  const { actions, core, bodiesOf, service, ticket } = await openSale({ script: { [CREATE_ORDER]: failure(408) } });
  await actions.onPrepareCashCheckout();
  expect(ticket().latestOrderId).toBeNull();
  service.script['GET kds/orders/sync'] = { found: true, orderId: 44 };
  actions.onTipChange(10);
  core.setState({ isFocused: false });
  await settle();
  expect(bodiesOf(SAVE_ORDER)).toMatchObject([{ id: 44, tips: 1 }]);
});

test('a coupon that a send of the kitchen has taken off the order is told too', async () => {
  const saved: Record<string, unknown> = { id: 44 };
  const { actions, core } = await openSale({
    ticket: { selectedOrderTypeId: 1 },
    script: {
      'GET configuration/getByParameter/sendToKDS': { value: '1' },
      'GET promo-code/cashier/3/SAVE2': { id: 6, active: true, discountType: 'fixed', couponValue: 2 },
      [ORDER]: () => ({ ...saved }),
      [SAVE_ORDER]: ({ body }) => Object.assign(saved, body, { id: 44 }),
      'PATCH order/44/coupon/6/2': () => Object.assign(saved, { discount: 2, totalAmount: 8.8 }),
    },
  });
  const leave = async () => {
    for (const isFocused of [false, true]) {
      core.setState({ isFocused });
      await settle();
    }
    return warn.mock.calls.length;
  };
  await actions.onApplyCouponCode('SAVE2');
  expect(await leave()).toBe(0);
  await actions.onIncreaseLine('a');
  await settle();
  expect([saved.discount, await leave()]).toEqual([0, 1]);
});

test('an order that was read too slowly is left alone, since its money may be counted by then', async () => {
  vi.useFakeTimers();
  const { actions, look, saves, service } = await openTicketWithOrder();
  const held = heldReply();
  service.script[ORDER] = held.reply;
  actions.onTipChange(10);
  await look(false);
  await vi.advanceTimersByTimeAsync(4000);
  await held.release({ id: 44, totalAmount: 10.8 });
  expect([warn.mock.calls, saves()]).toEqual([OLDER, []]);
});

test('a dish that is rung up during a kitchen send goes along, and none is sent while the cashier is away', async () => {
  const held = heldReply();
  const { core, bodiesOf, keepOrder, service } = await openSale({
    ticket: { cart: [], selectedOrderTypeId: 1 },
    script: { 'GET configuration/getByParameter/sendToKDS': { value: '1' }, [SAVE_ORDER]: held.reply },
  });
  const ring = async (quantity: number) => {
    core.changeTicket({ cart: [cartLine({ quantity })] });
    await settle();
  };
  await ring(1);
  await ring(2);
  core.setState({ isFocused: false });
  await settle();
  service.script[SAVE_ORDER] = keepOrder;
  await held.release({ id: 44 });
  expect(bodiesOf(SAVE_ORDER)).toMatchObject([{ totalAmount: 10.8 }, { id: 44, totalAmount: 21.6 }]);
  await ring(3);
  expect(bodiesOf(SAVE_ORDER)).toHaveLength(2);
  core.setState({ isFocused: true });
  await settle();
  expect(bodiesOf(SAVE_ORDER)).toHaveLength(3);
});
