import { expect, test } from 'vitest';
import { plainCents, sumOf } from '../money';
import {
  allocateBySubtotal,
  buildOrderReceiptForSubOrder,
  buildSplitCheckPayloadFromSubOrder,
  buildSplitItemSubOrdersFromSummary,
  computeOrderChecks,
  moveQuantity,
  readSplitPaymentSummary,
} from '.';

const ORDER = {
  totalAmount: 36.01,
  tax: 3.01,
  tips: 4,
  discount: 2,
  orderDetailsModelList: [
    { id: 1, productId: 5, productName: 'Tacos', basePrice: 9, quantity: 3, orderDetailsAddOns: [{ addonPrice: 1 }] },
    { id: 2, productId: 6, productName: 'Mint', basePrice: 1, quantity: 0 },
  ],
  orderPaymentModelList: [{ splitCheckId: '11', tipAmount: 5, refundedTipAmount: 1 }, { splitCheckId: 12 }],
};
const ONE_TACO = {
  id: 11,
  splitMode: 'item',
  items: [
    { orderDetailId: 1, quantity: 1 },
    { orderDetailId: 99, quantity: 1 },
  ],
  subtotalAmount: 10,
  taxAmount: 0.97,
  tipAmount: 1.29,
  discountAmount: 0.65,
  totalAmount: '11.61',
};

const checksOf = (splitChecks: object[], order: Record<string, unknown> = ORDER) =>
  buildSplitItemSubOrdersFromSummary(order, readSplitPaymentSummary({ splitChecks }));

test.each([
  [[10, 20, 30], 1, [0.17, 0.33, 0.5]],
  [[0, 0, 0], 0.1, [0.03, 0.03, 0.04]],
  [[1, 1, 1, 1], 0.02, [0.01, 0.01, 0.01, -0.01]],
  [[1, 2], 0.004, [0, 0]],
  [[], 1, []],
])('%j share %d', (weights, amount, shares) => expect(allocateBySubtotal(weights, amount)).toEqual(shares));

test("only an empty answer is an order without checks, and an error's text isn't", () => {
  expect(readSplitPaymentSummary(undefined)).toEqual({ remainingAmount: null, splitChecks: [] });
  for (const reply of [[], { message: 'Session expired' }]) {
    expect(() => readSplitPaymentSummary(reply)).toThrow('did not send the split checks');
  }
});

test('an order without item checks opens as one, whose lines add up to it', () => {
  const checks = checksOf([{ ...ONE_TACO, splitMode: 'AMOUNT' }]);
  expect(checks).toMatchObject([{ id: null, label: 'Check 1', subtotal: 31, totalAmount: 36.01 }]);
  const items = checks.flatMap((check) => buildSplitCheckPayloadFromSubOrder(check).items);
  expect(items).toMatchObject([
    { orderDetailId: 1, quantity: 3 },
    { orderDetailId: 2, quantity: 1 },
  ]);
  expect(plainCents(sumOf(items, (item) => item.allocatedTotal))).toBe(3601);
});

test('the rest of the order shows only once every saved check is paid, and completes its total', () => {
  expect(checksOf([ONE_TACO])).toMatchObject([{ id: 11, paid: false, itemList: [{ quantity: 1 }] }]);
  for (const paid of [{ status: 'paid' }, { payments: [{}], remainingAmount: '0.004' }]) {
    expect(checksOf([{ ...ONE_TACO, ...paid }])).toMatchObject([
      { paid: true, totalAmount: 11.61 },
      { label: 'Check 2', totalAmount: 24.4, itemList: [{ quantity: 2 }, { quantity: 1 }] },
    ]);
  }
});

test.each<[string, object, number, object?]>([
  ['an item discount', { basePrice: 10, quantity: 2, priceAfterCoupon: 8 }, 16],
  ['the odd cent of a deal', { basePrice: 3.33, quantity: 3, allocatedUnitPrice: 10 / 3 }, 10],
  ['a deal’s unit price that was rounded', { basePrice: 3.33, quantity: 5, allocatedUnitPrice: 3.334 }, 16.67],
  [
    'priced options beside a deal',
    { basePrice: 3.33, quantity: 3, allocatedUnitPrice: 10 / 3, orderDetailsAddOns: [{ addonPrice: 1 }] },
    13,
  ],
  ['a tax that is kept as its rate', { basePrice: 12, quantity: 1 }, 12.99, { tax: 8.25 }],
  ['a coupon', { basePrice: 10, quantity: 2 }, 14, { tips: 2, discount: 1, couponModel: { couponCode: 'SPRING' } }],
])('a split charges what the order does, with %s', (_, line, totalAmount, order = {}) => {
  const split = { ...order, totalAmount, orderDetailsModelList: [{ id: 1, ...line }] };
  expect(checksOf([], split)).toMatchObject([{ totalAmount }]);
});

test('a check’s receipt holds its own lines and payment, and the tip that was kept', () => {
  const receipts = checksOf([{ ...ONE_TACO, status: 'PAID' }]).map((check) =>
    buildOrderReceiptForSubOrder(ORDER, check),
  );
  expect(receipts).toMatchObject([
    { paid: true, tips: 4, totalAmount: 11.61, orderDetailsModelList: [{ id: 1, quantity: 1 }] },
    { paid: false, tips: 2.71, orderPaymentModelList: [] },
  ]);
});

test('a check’s receipt discounts only the units that are on the check', () => {
  const line = { id: 1, basePrice: 10, quantity: 3, priceAfterCoupon: 8, discountAmount: 6 };
  const order = { totalAmount: 24, orderDetailsModelList: [line] };
  const checks = computeOrderChecks(moveQuantity(checksOf([], order), { check: 0, line: 0 }, 1), order);
  const receipts = checks.map((check) => buildOrderReceiptForSubOrder(order, check).orderDetailsModelList);
  expect(receipts).toMatchObject([[{ quantity: 2, discountAmount: 4 }], [{ quantity: 1, discountAmount: 2 }]]);
});

test('a check’s receipt says what was paid, odd cents and all', () => {
  const order = { totalAmount: 20, orderDetailsModelList: [{ id: 1, basePrice: 1.67, quantity: 12 }] };
  const last = { id: 9, splitMode: 'ITEM', status: 'PAID', items: [{ orderDetailId: 1, quantity: 1 }] };
  const [paid] = checksOf([{ ...last, subtotalAmount: 1.63, totalAmount: 1.63 }], order);
  expect(paid && buildOrderReceiptForSubOrder(order, paid)).toMatchObject({
    totalAmount: 1.63,
    orderDetailsModelList: [{ basePrice: 1.63, quantity: 1 }],
  });
});
