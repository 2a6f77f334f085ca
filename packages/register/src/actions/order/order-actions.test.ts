import { ordersRepository } from '@brivel/api';
import { failure, heldReply, inTurn, type Script, settle } from '@brivel/api/testing';
import { connectivityStore, lockNativeRegister, setActiveCashierSession } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { sentLines } from '@brivel/offline';
import { answeringDialogs } from '@brivel/offline/testing';
import { getStripeOfflineReconcileService, takenPayment } from '@brivel/payments';
import { cartLine } from '@brivel/payments/testing';
import { saveRoledPrinters } from '@brivel/printing';
import type { RestaurantPosTicket } from '@brivel/records';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { openSale, PAY_CASH, SAVE_ORDER } from '../../testing/selling';

const OFFLINE_CARD_ID = -1_000_000_001;

type Actions = Awaited<ReturnType<typeof openSale>>['actions'];

describe('clear', () => {
  test.each<[string, Partial<RestaurantPosTicket>, string[], Script?]>([
    ['a saved ticket deletes its order', { latestOrderId: 44 }, ['DELETE order/44']],
    ["a device's id is never sent", { latestOrderId: OFFLINE_CARD_ID }, []],
    [
      'an order that was merged into another is gone already',
      { latestOrderId: 44 },
      [],
      { 'GET order/admin/44': failure(404) },
    ],
  ])('%s', async (_, ticket, deletions, script) => {
    const { actions, service, state } = await openSale({ ticket, script });
    await answeringDialogs(actions.onClearCart(), 'Clear cart');
    expect(service.sent().filter((line) => line.startsWith('DELETE'))).toEqual(deletions);
    expect(state()).toMatchObject({ status: 'ready', message: 'Cart cleared.', ticket: { cart: [] } });
  });

  test('a refused deletion, no connection and a regulator lock each keep the cart', async () => {
    const script = { 'DELETE order/44': failure(409, 'Paid in part.') };
    const { actions, core, state, ticket } = await openSale({ ticket: { latestOrderId: 44 }, script });
    await answeringDialogs(actions.onClearCart(), 'Clear cart');
    expect(state().error).toContain('Paid in part.');
    await settle();
    connectivityStore.setNetworkConnected(false);
    await answeringDialogs(actions.onClearCart(), 'Clear cart');
    expect(state().error).toMatch(/^Reconnect to clear/);
    core.stampTicket({ rldCheckoutLockedOrderId: 44 });
    await answeringDialogs(actions.onClearCart());
    expect(state().error).toMatch(/^Order #44 is still being checked/);
    expect(ticket().cart).toHaveLength(1);
  });

  test('an order whose card is approved and not recorded yet is not deleted', async () => {
    const { actions, service, state } = await openSale({ ticket: { latestOrderId: 44 } });
    const queue = getStripeOfflineReconcileService();
    onTestFinished(queue.clear);
    const card = takenPayment({ mode: 'card_present', orderId: 44, storeId: 3, totalCents: 1080 }, 'pi_1');
    await queue.createPendingPaymentWriter()(card, true);
    await answeringDialogs(actions.onClearCart(), 'Clear cart');
    expect(state().error).toMatch(/^A card was already approved for order #44/);
    expect(service.sent()).not.toContain('DELETE order/44');

    // Deleted at another station, it must not keep its ticket on the register.
    service.script['GET order/admin/44'] = { id: 44, deleted: true };
    await answeringDialogs(actions.onClearCart(), 'Clear cart');
    expect(state()).toMatchObject({ message: 'Cart cleared.', ticket: { cart: [] } });
  });

  const taco = { productId: 1, productName: 'Taco', quantity: 1 };
  const withPayment = (payment: object) => ({ items: [taco], totalAmount: 10.8, orderPaymentModelList: [payment] });
  test.each<[string, string, object, number, number]>([
    ['was paid in part', 'Keep the order', withPayment({ amount: 5 }), 0, 0],
    ['was paid in part', 'Cancel', withPayment({ amount: 5 }), 0, 1],
    ['was changed', 'Keep the order', { items: [{ ...taco, quantity: 2 }], totalAmount: 21.6 }, 0, 0],
    ['was changed', 'Delete', { items: [{ ...taco, quantity: 2 }], totalAmount: 21.6 }, 1, 0],
    ['got its money back', '', withPayment({ amount: 5, refundAmount: 5 }), 1, 0],
  ])('an order that %s makes room for the next guest: %s', async (_, answer, order, deletions, lines) => {
    const { actions, service, ticket } = await openSale({ ticket: { latestOrderId: 44 } });
    await sentLines.note({ clientOrderKey: ticket().clientOrderKey, ...withPayment({}) });
    service.script['GET order/admin/44'] = { id: 44, ...order };
    await answeringDialogs(actions.onClearCart(), 'Clear cart', ...(answer ? [answer] : []));
    expect(service.sent().filter((sent) => sent === 'DELETE order/44')).toHaveLength(deletions);
    expect(ticket().cart).toHaveLength(lines);
  });

  test('a ticket whose sends had no answer takes the order along that they have made', async () => {
    const { actions, service, ticket } = await openSale();
    service.script['GET kds/orders/sync'] = { found: true, orderId: 44 };
    await sentLines.note({ clientOrderKey: ticket().clientOrderKey });
    await answeringDialogs(actions.onClearCart(), 'Clear cart');
    expect(service.sent()).toContain('DELETE order/44');
    expect(ticket().cart).toEqual([]);
  });

  test('an order is not paid while it is being deleted', async () => {
    const deletion = heldReply();
    const script = { 'DELETE order/44': deletion.reply };
    const { actions, service, state } = await openSale({ ticket: { latestOrderId: 44 }, script });
    const clearing = answeringDialogs(actions.onClearCart(), 'Clear cart');
    await vi.waitFor(() => expect(service.sent()).toContain('DELETE order/44'));
    // Tapped in the moment before the register was covered.
    await actions.onServiceModeChange('pickup');
    await actions.onPrepareCashCheckout();
    expect(service.sent()).not.toContain(PAY_CASH);
    await deletion.release({});
    await clearing;
    expect(state()).toMatchObject({ status: 'ready', message: 'Cart cleared.', ticket: { cart: [] } });
  });

  test('a cashier is asked for an admin PIN first', async () => {
    const { actions, register, ticket } = await openSale();
    setActiveCashierSession({ cashierId: 20, cashierRole: 'CASHIER', profileRole: 'CASHIER' });
    const clearing = actions.onClearCart();
    await settle();
    expect(testDevice.dialogs).toEqual([]);
    register.adminPinGate.cancel();
    await clearing;
    expect(ticket().cart).toHaveLength(1);
  });

  test('an admin PIN lets a cashier clear this saved ticket, and delete nothing else', async () => {
    const script = { 'POST authenticate': { userRole: 'ADMIN' } };
    const { actions, register, service, state } = await openSale({ ticket: { latestOrderId: 44 }, script });
    setActiveCashierSession({ cashierId: 20, cashierRole: 'CASHIER', profileRole: 'CASHIER' });
    const clearing = answeringDialogs(actions.onClearCart(), 'Clear cart');
    await register.adminPinGate.getState().prompt?.submit('1234');
    await clearing;
    expect(service.sent()).toContain('DELETE order/44');
    expect(state()).toMatchObject({ error: null, message: 'Cart cleared.', ticket: { cart: [] } });
    await expect(ordersRepository.deleteOrder(44)).rejects.toThrow('Only an active manager, owner, or admin');
  });

  test('an order that was paid while the question stood open is not deleted', async () => {
    const { actions, service } = await openSale();
    await answeringDialogs(actions.onClearCart(), () => actions.onPrepareCashCheckout().then(() => 'Clear cart'));
    expect(service.sent()).not.toContain('DELETE order/44');
  });
});

describe('save', () => {
  test('a failure after the order was made keeps its id, and the next try updates it', async () => {
    const script = { 'PATCH order/44/orderType/1': failure(409, 'Busy.') };
    const { actions, service, state, bodiesOf } = await openSale({ script });
    await actions.onSaveTicket();
    expect(state()).toMatchObject({ status: 'error', ticket: { latestOrderId: 44, checkoutStatus: 'error' } });

    service.script['PATCH order/44/orderType/1'] = {};
    await Promise.all([actions.onSaveTicket(), actions.onSaveTicket()]);
    expect(bodiesOf(SAVE_ORDER)).toMatchObject([{}, { id: 44 }]);
    expect(state()).toMatchObject({ status: 'ready', ticket: { cart: [], latestOrderId: null } });
  });

  test("a cart that was emptied during the kitchen's send is not saved", async () => {
    const send = heldReply();
    const script = { 'GET configuration/getByParameter/sendToKDS': failure(404), [SAVE_ORDER]: send.reply };
    const { actions, service, state, bodiesOf, keepOrder } = await openSale({ script });
    const saving = actions.onSaveTicket();
    expect(state().status).toBe('loading');
    actions.onRemoveLine('a');
    service.script[SAVE_ORDER] = keepOrder;
    await send.release({ id: 44 });
    await saving;
    expect([state().error, bodiesOf(SAVE_ORDER).length]).toEqual([expect.stringMatching(/^Add items and/), 1]);
  });

  test('the next ticket starts without what was searched for', async () => {
    const { actions, state } = await openSale();
    await actions.onCategorySelect(1);
    await actions.onSearchChange('burr');
    await actions.onSaveTicket();
    await settle();
    expect(state()).toMatchObject({
      ticket: { cart: [], searchQuery: '' },
      products: [{ name: 'Taco' }, { name: 'Burrito' }],
    });
  });

  test('offline it goes into the outbox', async () => {
    const { actions, state } = await openSale();
    connectivityStore.setNetworkConnected(false);
    await actions.onSaveTicket();
    expect(state().message).toMatch(/^Order saved offline as pending ticket #-\d+\.$/);
  });

  test('a ticket whose card may be on the reader is not saved as unpaid', async () => {
    const { actions, state, bodiesOf } = await openSale({ ticket: { latestOrderId: OFFLINE_CARD_ID } });
    await actions.onSaveTicket();
    expect([state().error, bodiesOf(SAVE_ORDER)]).toEqual([expect.stringMatching(/preserved for review/), []]);
  });
});

describe('coupon', () => {
  const LOOKUP = 'GET promo-code/cashier/3/SAVE2';
  const coupon = { id: 6, active: true, discountType: 'fixed', couponValue: 2 };

  test('an unsaved ticket is saved first, and then costs less', async () => {
    const { actions, service, state, register } = await openSale({ script: { [LOOKUP]: coupon } });
    await actions.onApplyCouponCode('SAVE2');
    expect(service.sent()).toContain('PATCH order/44/coupon/6/2');
    expect(state()).toMatchObject({ status: 'ready', ticket: { appliedPromo: { code: 'SAVE2', amount: 2 } } });
    expect(register.getState().checkout.total).toBe(8.8);
  });

  test.each<[string, object | null, string, RegExp]>([
    ['unknown', null, 'restaurant', /was not found/],
    ['limited for each customer', { ...coupon, perUserUsages: 1 }, 'restaurant', /^Select a customer/],
    ['below its minimum', { ...coupon, minimumAmount: 15 }, 'restaurant', /Add \$5.00 more/],
    ['at the cannabis floor', coupon, 'cannabis', /already at its \$0.01/],
  ])('a coupon that is %s makes no order', async (_, reply, businessType, refusal) => {
    const ticket = { cartDiscount: { mode: 'fixed', value: 9.99, label: 'Staff' } } as const;
    const { actions, state, bodiesOf } = await openSale({ businessType, ticket, script: { [LOOKUP]: reply } });
    await actions.onApplyCouponCode('SAVE2');
    expect([state().error, bodiesOf(SAVE_ORDER)]).toEqual([expect.stringMatching(refusal), []]);
  });

  test("a dispensary's coupon counts where the ticket's discount ended with a new item discount", async () => {
    const cartDiscount = { mode: 'fixed', value: 9.99, label: 'Staff' } as const;
    const { actions, register } = await openSale({
      businessType: 'cannabis',
      ticket: { cartDiscount },
      script: { [LOOKUP]: coupon },
    });
    actions.onUpdateLineDiscount('a', { mode: 'percent', value: 10, label: 'Staff' });
    await actions.onApplyCouponCode('SAVE2');
    expect(register.getState().checkout).toMatchObject({ subtotal: 9, cartDiscount: 0, promoDiscount: 2 });
    expect(register.getState().error).toBe('Item discounts changed. Apply the ticket discount again.');
  });

  test.each([
    ['10 % off', { discountType: 'percentage', couponValue: 10 }, null],
    ['2.00 off from 15.00', { minimumAmount: 15 }, null],
    ['2.00 off any order', {}, { amount: 2 }],
    ['12.00 off any order', { couponValue: 12 }, null],
  ])('%s, given to two tacos, when one of them goes', async (_, terms, kept) => {
    const { actions, ticket, register } = await openSale({
      ticket: { cart: [cartLine({ quantity: 2 })] },
      script: { [LOOKUP]: { ...coupon, ...terms } },
    });
    await actions.onApplyCouponCode('SAVE2');
    expect(ticket().appliedPromo).toBeTruthy();
    await actions.onDecreaseLine('a');
    expect(register.getState().appliedPromo).toEqual(kept && expect.objectContaining(kept));
  });

  test.each<[string, (actions: Actions) => Promise<unknown>]>([
    ['charged', (actions) => actions.onPreflightCharge()],
    ['saved', (actions) => actions.onSaveTicket()],
  ])('a coupon that came before the other items is counted again when the ticket is %s', async (_, end) => {
    const { actions, ticket, service } = await openSale({ script: { [LOOKUP]: { ...coupon, couponValue: 15 } } });
    await actions.onApplyCouponCode('SAVE2');
    actions.onAddCustomProduct(30);
    expect(ticket().checkoutError).toContain('Reapply the coupon');
    await end(actions);
    expect(service.sent().filter((line) => line.includes('/coupon/'))).toEqual([
      'PATCH order/44/coupon/6/10',
      'PATCH order/44/coupon/6/15',
    ]);
  });

  test('a coupon that takes the place of another says which one went, and what that took off', async () => {
    const { actions, state } = await openSale({
      script: { [LOOKUP]: { ...coupon, couponValue: 15 }, 'GET promo-code/cashier/3/SAVE1': { ...coupon, id: 7 } },
    });
    await actions.onApplyCouponCode('SAVE2');
    expect(state().message).toBe('Promo applied to order #44.');
    await actions.onApplyCouponCode('save2');
    expect(state().message).toBe('Promo applied to order #44.');
    actions.onAddCustomProduct(30);
    await actions.onPreflightCharge();
    expect(state().message).toBe('Promo applied to order #44.');
    await actions.onApplyCouponCode('SAVE1');
    expect(state().message).toBe('Promo applied to order #44. It took the place of SAVE2, which took off $15.00.');
  });

  test('a kill while it is counted again leaves its code on the ticket', async () => {
    const counting = heldReply();
    const { actions, ticket, service } = await openSale({ script: { [LOOKUP]: { ...coupon, couponValue: 15 } } });
    await actions.onApplyCouponCode('SAVE2');
    actions.onAddCustomProduct(30);
    service.script[LOOKUP] = counting.reply;
    const charging = actions.onPreflightCharge();
    await settle();
    expect(ticket().appliedPromo?.code).toBe('SAVE2');
    await counting.release(null);
    expect([await charging, ticket().appliedPromo]).toEqual([false, null]);
  });

  test('an order that the state may hold keeps its total', async () => {
    const appliedPromo = { code: 'SAVE2', amount: 2 };
    const ended = { latestOrderId: 44, rldCheckoutLockedOrderId: 44, appliedPromo, appliedPromoOrderId: null };
    const { actions, state, service } = await openSale({ ticket: ended, script: { [LOOKUP]: coupon } });
    expect(await actions.onPreflightCharge()).toBe(true);
    await actions.onApplyCouponCode('SAVE2');
    expect(state().error).toContain('still being checked with RLD');
    expect(service.sent().filter((line) => line.includes('/coupon/'))).toEqual([]);
  });

  test('one that takes nothing off any more is named once, and then the ticket is charged without it', async () => {
    const { actions, state, register } = await openSale({
      ticket: { cart: [cartLine({ quantity: 2 })] },
      script: { [LOOKUP]: { ...coupon, minimumAmount: 15 } },
    });
    await actions.onApplyCouponCode('SAVE2');
    await actions.onDecreaseLine('a');
    expect([await actions.onPreflightCharge(), state().error]).toEqual([
      false,
      'Coupon SAVE2 was taken off. Add $5.00 more to use',
    ]);
    expect([await actions.onPreflightCharge(), register.getState().checkout.total]).toEqual([true, 10.8]);
  });

  test("the order that the kitchen's send has just made is the coupon's, though the send failed after it", async () => {
    const sending = heldReply();
    const { actions, service, bodiesOf } = await openSale({
      ticket: { selectedOrderTypeId: 1 },
      script: {
        [LOOKUP]: coupon,
        [SAVE_ORDER]: inTurn(sending.reply(), { id: 45 }),
        'GET configuration/getByParameter/sendToKDS': { value: '1' },
        'GET kds/orders/sync': failure(400),
        'PATCH order/44/orderType/1': failure(400),
      },
    });
    const applying = actions.onApplyCouponCode('SAVE2');
    await settle();
    await sending.release({ id: 44 });
    await applying;
    expect(service.sent()).toContain('PATCH order/44/coupon/6/2');
    expect(bodiesOf(SAVE_ORDER)).toHaveLength(1);
  });

  test.each([
    ['paid', { paid: true }, /^Order #44 was already paid/],
    ['deleted', { deleted: true }, /^Order #44 was deleted or merged under Orders or at another station/],
  ])('an order that was %s at another station keeps its total', async (_, change, refusal) => {
    const { actions, service, state } = await openSale({ ticket: { latestOrderId: 44 }, script: { [LOOKUP]: coupon } });
    service.script['GET order/admin/44'] = { id: 44, ...change };
    await actions.onApplyCouponCode('SAVE2');
    expect(state()).toMatchObject({ error: expect.stringMatching(refusal), ticket: { cart: [expect.anything()] } });
    expect(service.sent().filter((line) => line.startsWith('PATCH'))).toEqual([]);
  });

  test('a ticket that another cashier has taken over meanwhile gets neither order nor coupon', async () => {
    const lookup = heldReply();
    const { actions, state, bodiesOf } = await openSale({ script: { [LOOKUP]: lookup.reply } });
    void actions.onApplyCouponCode('SAVE2');
    await settle();
    setActiveCashierSession({ cashierId: 20 });
    await lookup.release(coupon);
    expect([state().status, bodiesOf(SAVE_ORDER)]).toEqual(['ready', []]);
  });
});

test('the kitchen is asked only for a finished order, after a yes, by the same cashier', async () => {
  const REQUEST = 'POST order/44/kitchen-print-request';
  const { actions, service, state, bodiesOf } = await openSale({ script: { [REQUEST]: { message: 'Queued.' } } });
  await saveRoledPrinters([
    {
      id: 'tcp:10.0.0.1:9100',
      label: 'Grill',
      role: 'kitchen',
      transport: { kind: 'tcp', host: '10.0.0.1', port: 9100 },
    },
  ]);
  await actions.onSendToKitchen();
  expect(state().error).toMatch(/^Save the order/);

  await actions.onPrepareCashCheckout();
  await answeringDialogs(actions.onSendToKitchen(), 'Not now');
  await answeringDialogs(actions.onSendToKitchen(), async () => {
    setActiveCashierSession({ cashierId: 20 });
    return 'Send to kitchen';
  });
  expect([state().error, bodiesOf(REQUEST)]).toEqual([expect.stringMatching(/^The signed-in user/), []]);

  // The register may lock under the question, as it does when the connection is lost for a moment.
  await answeringDialogs(Promise.all([actions.onSendToKitchen(), actions.onSendToKitchen()]), async () => {
    lockNativeRegister();
    return 'Send to kitchen';
  });
  expect([state().error, state().message, bodiesOf(REQUEST)]).toEqual([null, 'Queued.', [{}]]);

  // The next guest's first dish takes the button away.
  service.script[REQUEST] = failure(409, 'The printer is busy.');
  await answeringDialogs(actions.onSendToKitchen(), 'Send to kitchen');
  expect(state().error).toBe(
    'Order #44 may not have reached the kitchen. Make sure the cook has it. The printer is busy.',
  );
});
