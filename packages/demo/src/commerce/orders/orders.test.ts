/*
 * Exercises saving, paying, changing and kitchen sends of demo orders, mostly through the same
 * request paths that a client would use. Each test builds its own demo business, so changes don't
 * carry over from one to the next. Many expected amounts start from the open order: a subtotal of
 * 16.00, plus 1.19 tax and 2.16 tip, less a discount of 1.60, makes 17.75. Tests often send
 * several requests in a row, and there the order matters, since each one works on what the last
 * one left.
 */
import { describe, expect, test } from 'vitest';
import { demoBusiness, OPEN_LINE, OPEN_ORDER } from '../../testing/demo-business';
import { createOrder } from './save-order';

/**
 * Cash, a card and the PATCH that marks an order paid are all expected to refuse with this same
 * text.
 */
const SHORT = 'Payment does not cover the order balance.';

describe('saving', () => {
  test('a new order takes its id after its lines, is filled from the catalog and cannot pay itself', () => {
    const { state } = demoBusiness('restaurant');
    // The zero id means a new order, and the zero quantity becomes 1. The body also claims to be
    // paid in cash, which the save must ignore.
    const body = {
      id: 0,
      paid: true,
      paymentType: 'cash',
      customerId: 101,
      orderDetails: [{ productId: 2, quantity: 0 }],
    };
    const order = createOrder(state, body);
    // The very object that was returned has to be in the state, at the front of the list.
    expect(state.orders[0]).toBe(order);
    // The line takes id 1269 before the order takes 1270, because lines are completed first. The
    // price and category come from product 2, as the line names neither.
    expect(order).toMatchObject({
      id: 1270,
      paid: false,
      paymentType: '',
      subtotal: 11.5,
      totalAmount: 11.5,
      customer: { id: 101 },
      orderPayments: [],
      orderDetailsModelList: [{ id: 1269, basePrice: 11.5, quantity: 1, categoryId: 1 }],
    });
  });

  test('a later save keeps place, lines and unsent amounts; a zero counts for money but not for a date', () => {
    const { record, ids } = demoBusiness('restaurant');
    // The ids are noted before the save, to show at the end that the order was replaced in its
    // place and not moved to the front.
    const listed = ids('GET order/getAll');
    const { orderDate } = record(`GET order/admin/${OPEN_ORDER}`);
    // The tax of 0 is taken as sent, while the date of 0 falls back to the stored one. The total
    // stays 17.75, because a save keeps the stored total when none is sent and doesn't derive it
    // from the new tax.
    expect(record('POST order/kiosk/save', { existingOrderId: OPEN_ORDER, tax: 0, orderDate: 0 })).toMatchObject({
      id: OPEN_ORDER,
      orderDate,
      subtotal: 16,
      tax: 0,
      tips: 2.16,
      totalAmount: 17.75,
      orderDetails: [{ id: OPEN_LINE }],
    });
    expect(ids('GET order/getAll')).toEqual(listed);
  });

  test('an order is of the type that the ticket had, and a save without one keeps it', () => {
    const { record } = demoBusiness('restaurant');
    const toGo = { orderTypeId: 2, orderTypeModel: { id: 2, type: 'To Go', kind: 'TO_GO' } };
    // No orderTypeId is sent, so the id must come from the nested model. The kind isn't sent
    // either and has to be filled in from the order type.
    const { id } = record('POST order/kiosk/save', { orderTypeModel: { id: 2, type: 'To Go' } });
    expect(record(`GET order/admin/${String(id)}`)).toMatchObject(toGo);
    // Only the id is sent here. The stored type 2 must win over the default type 1.
    expect(record('POST order/kiosk/save', { id })).toMatchObject(toGo);
  });
});

describe('paying', () => {
  test('cash counts without its change, and a second request adds no payment', () => {
    const { ask } = demoBusiness('restaurant');
    // 20 handed over less 2.25 change counts as 17.75, which is exactly the total.
    const payment = { amount: 17.75, tenderedAmount: 20, changeAmount: 2.25, paymentType: 'cash' };
    // The second round must find one payment still. Arrays in toMatchObject have to be of equal
    // length, so an added payment would fail the test.
    for (let attempt = 0; attempt < 2; attempt += 1) {
      expect(ask(`POST order/paid/cash/${OPEN_ORDER}`, { amount: 20, change: 2.25 })).toMatchObject({
        paid: true,
        kdsTicketState: 'COMMITTED',
        pendingAmount: 0,
        orderPaymentModelList: [payment],
      });
    }
  });

  test('the change of a saved order’s cash is not taken off its balance again', () => {
    const { ask } = demoBusiness('restaurant');
    // With cashTendered present, the amount is already without the change. Taking off 2.25 once
    // more would leave 15.50, too little for 17.75.
    expect(ask(`POST order/paid/cash/${OPEN_ORDER}`, { amount: 17.75, cashTendered: 20, change: 2.25 })).toMatchObject({
      paid: true,
      orderPaymentModelList: [{ amount: 17.75, tenderedAmount: 20 }],
    });
  });

  // One missing cent is forgiven and two are not. The small row guards the rounding: in floating
  // point 0.07 - 0.06 comes out slightly above 0.01, so a plain comparison of the difference with
  // 0.01 would refuse it.
  test.each([
    [10, 9.99, 9.98],
    [0.07, 0.06, 0.05],
    [17.75, 17.74, 17.73],
  ])('an order of %d is covered by %d but not by %d, and a refusal leaves no payment', (totalAmount, enough, short) => {
    const { ask } = demoBusiness('restaurant');
    ask('PUT order/update/status', { id: OPEN_ORDER, totalAmount });
    expect(() => ask(`POST order/paid/cash/${OPEN_ORDER}`, { amount: short })).toThrow(SHORT);
    expect(() => ask(`POST order/payment/paid/manual-card/${OPEN_ORDER}`, { amount: short })).toThrow(SHORT);
    // Both refusals must leave the list empty. A payment kept from either would lower the balance
    // and make the last step meaningless.
    expect(ask(`GET order/payment/${OPEN_ORDER}`)).toEqual([]);
    expect(ask(`POST order/paid/cash/${OPEN_ORDER}`, { amount: enough })).toMatchObject({ paid: true });
  });

  test('partial payments survive a save and leave the order open until it is marked paid', () => {
    const { ask } = demoBusiness('restaurant');
    const part = (method: string, amount: number) =>
      ask(`POST order/payment/partial-pay/${method}/${OPEN_ORDER}`, { amount });
    // 17.75 less 5 leaves 12.75 open, so marking the order paid is still refused in the next step.
    expect(part('cash', 5)).toMatchObject({ paid: false, pendingAmount: 12.75 });
    expect(() => ask(`PATCH order/paid/${OPEN_ORDER}`)).toThrow(SHORT);
    // The empty list in the body must not wipe the 5 already paid. If it did, the next 12.75 would
    // not bring the balance to zero.
    ask('POST order', { id: OPEN_ORDER, orderPayments: [] });
    // Nothing is left to pay, yet the order stays open, since partial payments never mark it paid.
    expect(part('manual-card', 12.75)).toMatchObject({ paid: false, pendingAmount: 0 });
    expect(ask(`PATCH order/paid/${OPEN_ORDER}`)).toMatchObject({ paid: true, paymentType: 'card' });
  });

  test('the card reader gets its own answer, and a card gives no change', () => {
    const { ask } = demoBusiness('restaurant');
    // The card payment keeps the full 20 and its change is 0, though the body names 2.25. The
    // recorded amount is the order's total, and the payment intent id is built from the order's
    // id, not from "pi_1".
    expect(ask(`POST order/payment/paid/card-reader/${OPEN_ORDER}/pi_1`, { amount: 20, change: 2.25 })).toMatchObject({
      paid: true,
      paymentIntentId: `demo_manual_card_${OPEN_ORDER}`,
      recordedAmount: 17.75,
      order: { orderPayments: [{ amount: 20, changeAmount: 0, cardLast4: '4242' }] },
    });
  });
});

describe('changing', () => {
  // The coupon of 100 is capped at the subtotal of 16: 17.75 + 1.60 - 16 is 3.35, with the tax
  // untouched. The tip of 3.456 is rounded to 3.46. "50%" is no valid escape sequence and must
  // come through unchanged.
  test.each([
    ['tip/3.456', { tips: 3.46, totalAmount: 19.05 }],
    ['tableNumber/7', { tableNumber: 7 }],
    ['tableNumber/Patio%201', { tableNumber: 'Patio 1' }],
    ['tableNumber/50%', { tableNumber: '50%' }],
    ['orderType/2', { orderTypeId: 2, orderTypeModel: { id: 2, type: 'To Go', kind: 'TO_GO' } }],
    ['customer/101', { customerId: 101, customerName: 'Elena Montoya' }],
    ['coupon/7/100', { discount: 16, totalAmount: 3.35, tax: 1.19 }],
    ['remove-coupon', { discount: 0, totalAmount: 19.35 }],
    ['hide-from-deleted-reports', { excludeFromDashboardReports: true }],
  ])('%s', (change, expected) => {
    const { ask } = demoBusiness('restaurant');
    ask(`PATCH order/${OPEN_ORDER}/${change}`);
    // Reads the order back with a second request, so that the test sees the stored order and not
    // just the answer to the PATCH.
    expect(ask(`GET order/admin/${OPEN_ORDER}`)).toMatchObject(expected);
  });

  test('an unknown order or guest is refused', () => {
    const { ask } = demoBusiness('restaurant');
    expect(() => ask('PATCH order/5/restore')).toThrow('Demo order was not found.');
    expect(() => ask(`PATCH order/${OPEN_ORDER}/customer/5`)).toThrow('Demo guest was not found.');
  });

  test('a deleted order moves between the lists and comes back', () => {
    const { ask, ids, record } = demoBusiness('restaurant');
    const at = Number(record(`GET order/admin/${OPEN_ORDER}`).orderDate);
    // Both ends of the range are the order's own date, which shows that the limits are inclusive.
    expect(ids(`GET order/cashier/order-range?from=${at}&to=${at}`)).toContain(OPEN_ORDER);
    expect(ask(`DELETE order/${OPEN_ORDER}`)).toBeNull();
    // An end of 0 sets no limit, so all orders but the deleted one are counted.
    expect(ids('GET order/cashier/order-range/summary?from=0&to=0')).toHaveLength(89);
    expect(ids('GET order/paid/false')).toEqual([]);
    expect(ids('GET order/cashier/order-range/deleted')).toEqual([OPEN_ORDER]);
    // The lookup by mobile number still shows the deleted order, unlike the range and the unpaid
    // list.
    expect(ids('GET order/mobileNumber/5755550103/summary')).toContain(OPEN_ORDER);
    ask(`PATCH order/${OPEN_ORDER}/restore`);
    expect(ids('GET order/paid/false/summary')).toEqual([OPEN_ORDER]);
  });

  test('a discount shrinks with the lines, so that no total is negative', () => {
    const { ask } = demoBusiness('restaurant');
    ask(`PUT order-details/${OPEN_ORDER}/add`, { id: 5, productId: 5 });
    ask(`PATCH order/${OPEN_ORDER}/coupon/1/10`);
    // The discount of 10 fits while the subtotal is 19.50. Without the line of 16.00 only 3.50
    // remains, and the discount is cut down to that.
    expect(ask(`DELETE order-details/${OPEN_ORDER}/${OPEN_LINE}`)).toMatchObject({ subtotal: 3.5, discount: 3.5 });
  });

  test('priced options count in the subtotal, when an order is saved and when it is edited', () => {
    const { record } = demoBusiness('restaurant');
    const options = {
      orderDetailsVariantModels: [{ variantPrice: 2.5 }],
      orderDetailsAddOnModelList: [{ addonPrice: 1 }],
    };
    // 9.50 + 2.50 + 1 makes 13, and the tax of 1.30 is a tenth of it. The line of 4 added later
    // raises the subtotal to 17 and the tax to 1.70.
    const sale = { tax: 1.3, totalAmount: 14.3, orderDetails: [{ basePrice: 9.5, quantity: 1, ...options }] };
    const { id, subtotal } = record('POST order', sale);
    expect(subtotal).toBe(13);
    expect(record(`PUT order-details/${String(id)}/add`, { basePrice: 4, quantity: 1 })).toMatchObject({
      subtotal: 17,
      tax: 1.7,
      totalAmount: 18.7,
    });
  });

  test('an order that was emptied and filled again is taxed as before', () => {
    const { ask } = demoBusiness('restaurant');
    // Only the tip of 2.16 is left in the total. With subtotal and tax both zero, these two
    // amounts no longer tell the tax rate.
    const emptied = { subtotal: 0, tax: 0, totalAmount: 2.16 };
    expect(ask(`DELETE order-details/${OPEN_ORDER}/${OPEN_LINE}`)).toMatchObject(emptied);
    // Twice the first subtotal of 16 has to give twice the first tax of 1.19, so the rate must
    // outlive the empty order.
    const filled = { subtotal: 32, tax: 2.38 };
    expect(ask(`PUT order-details/${OPEN_ORDER}/add`, { basePrice: 32, quantity: 1 })).toMatchObject(filled);
  });

  // 25 / 3.5 is rounded to 7.14 unless unit prices are kept. 7.14 times 3.5 would be only 24.99,
  // but the subtotal must be 25 in both cases.
  test.each([
    [undefined, 7.14],
    [true, 25 / 3.5],
  ])('a service that keeps unit prices (%s) has 25.00 for 3.5 g at %d', (keepsUnitPrices, basePrice) => {
    const { state } = demoBusiness('cannabis');
    state.keepsUnitPrices = keepsUnitPrices;
    const sale = { totalAmount: 25, orderDetails: [{ basePrice: 25 / 3.5, quantity: 3.5 }] };
    expect(createOrder(state, sale)).toMatchObject({ subtotal: 25, orderDetails: [{ basePrice }] });
  });

  test('line edits carry the tax along and keep new choices', () => {
    const { ask } = demoBusiness('restaurant');
    const lines = `order-details/${OPEN_ORDER}`;
    const spicy = { orderDetailsVariantModels: [{ id: 2 }] };
    // Going from 2 to 4 pieces doubles the subtotal and the tax. The tip and discount stay: 32 +
    // 2.38 + 2.16 - 1.60 is 34.94.
    expect(ask(`PUT ${lines}/update`, { id: OPEN_LINE, quantity: 4, ...spicy })).toMatchObject({
      subtotal: 32,
      tax: 2.38,
      totalAmount: 34.94,
      orderDetails: [spicy],
    });
    expect(ask(`PUT ${lines}/add`, { id: 5, productId: 5 })).toMatchObject({ subtotal: 35.5, tax: 2.64 });
    expect(ask(`PUT ${lines}/reorder`, { orderDetailIds: [5, OPEN_LINE] })).toMatchObject({
      orderDetails: [{ id: 5 }, { id: OPEN_LINE }],
    });
    expect(ask(`DELETE ${lines}/${OPEN_LINE}`)).toMatchObject({ subtotal: 3.5, orderDetails: [{ id: 5 }] });
  });
});

describe('kitchen', () => {
  const preview = `GET order/${OPEN_ORDER}/kitchen-send-preview`;
  const commit = `POST order/${OPEN_ORDER}/kitchen-send-commit`;

  test("the register's commit covers every change, so that only later ones print again", () => {
    const { ask } = demoBusiness('restaurant');
    ask(`PUT order-details/${OPEN_ORDER}/add`, { id: 5, productId: 5 });
    // Nothing was sent before, so the open line and the added one both count as new.
    expect(ask(preview)).toMatchObject({ hasPriorSend: false, summary: { text: '2 new, 0 updated, 0 removed' } });
    expect(ask(commit, { printed: true })).toMatchObject({ markedCount: 2 });

    ask(`PUT order-details/${OPEN_ORDER}/update`, { id: 5, quantity: 3 });
    ask(`DELETE order-details/${OPEN_ORDER}/${OPEN_LINE}`);
    // One piece was sent and three are wanted, so two more are printed. The removed line reports
    // the 2 pieces that the kitchen already had, and the full list shows only the line still on
    // the order.
    expect(ask(preview)).toMatchObject({
      newItems: [],
      updatedItems: [{ action: 'INCREASE', previousSentQuantity: 1, sendQuantity: 2 }],
      removedItems: [{ orderDetailId: OPEN_LINE, currentQuantity: 0, sendQuantity: 2 }],
      fullOrderItems: [{ action: 'FULL', previousSentQuantity: 1, sendQuantity: 3 }],
    });
    ask(commit, { printed: true });
    expect(ask(preview)).toMatchObject({ hasPriorSend: true, summary: { text: '0 new, 0 updated, 0 removed' } });
  });

  test('selected items are marked only after a print that succeeded', () => {
    const { ask } = demoBusiness('restaurant');
    // The same line is selected twice, and must be marked and counted once.
    const selectedItems = Array(2).fill({ lineSignature: `demo-kitchen-${OPEN_ORDER}-${OPEN_LINE}` });
    // The text 'true' is not the boolean, so nothing may be marked.
    expect(ask(commit, { printSucceeded: 'true', selectedItems })).toMatchObject({ markedCount: 0 });
    expect(ask(commit, { printSucceeded: true, selectedItems })).toMatchObject({ markedCount: 1 });
    expect(ask(`GET order/admin/${OPEN_ORDER}`)).toMatchObject({ orderDetails: [{ kitchenSentQuantity: 2 }] });
  });
});
