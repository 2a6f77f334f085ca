import { expect, test } from 'vitest';
import {
  addCheck,
  buildSplitItemSubOrdersFromSummary,
  computeGrandTotal,
  computeOrderChecks,
  moveLine,
  moveQuantity,
  removeCheck,
  removeLine,
  type SplitCheck,
  type SplitOrder,
} from '.';

/** The tacos are "3 for $10". */
const ORDER = {
  totalAmount: 50.84,
  tax: 3.71,
  exciseTax: 1.01,
  tips: 5.03,
  discount: 3.88,
  orderDetailsModelList: [
    { id: 1, productId: 1, productName: 'Taco', basePrice: 3.33, allocatedUnitPrice: 10 / 3, quantity: 3 },
    { id: 2, productId: 2, productName: 'Salad', basePrice: 9.99, quantity: 3.5 },
  ],
};
const whole = buildSplitItemSubOrdersFromSummary(ORDER, null);
const two = moveLine(whole, { check: 0, line: 1 });
const firstPaid = two.map((check, index) => ({ ...check, paid: index === 0 }));
const TOP = { check: 0, line: 0 };

const shown = (checks: readonly SplitCheck[]) =>
  checks.map((check) => check.itemList.map(({ quantity, name }) => `${quantity} ${name}`).join(', '));

test.each([
  ['a part of a line opens a check', moveQuantity(whole, { check: 0, line: 1 }, 2), ['3 Taco, 1.5 Salad', '2 Salad']],
  ['a check goes with its last line', moveLine(two, TOP), ['3.5 Salad, 3 Taco']],
  ['the only check stays', removeLine(removeLine(whole, TOP), TOP), ['']],
  ['a removed check hands its lines on', removeCheck(two, 1), ['3 Taco, 3.5 Salad']],
  ['a paid check takes no line', moveQuantity(firstPaid, { check: 1, line: 0 }, 1), ['3 Taco', '2.5 Salad', '1 Salad']],
])('%s', (_, checks, lines) => expect(shown(checks)).toEqual(lines));

test('a paid check, the last open one and a whole quantity are left alone', () => {
  for (const edited of [
    moveLine(firstPaid, TOP),
    removeLine(firstPaid, TOP),
    removeCheck(firstPaid, 1),
    moveQuantity(firstPaid, { check: 1, line: 0 }, 3.5),
  ]) {
    expect(edited).toBe(firstPaid);
  }
});

const line = (id: number, quantity: number, basePrice: number) => ({ id, productId: id, quantity, basePrice });
const weighed = (id: number, quantity: number, basePrice: number) => ({
  ...line(id, quantity, basePrice),
  productCannabisModel: { rldSaleUnit: 'g' },
});

test.each<[string, SplitOrder]>([
  ['a deal’s prices rounded to cents, with taxes, tip and discount', ORDER],
  ['a deal’s prices kept as they were sent', { totalAmount: 10, orderDetailsModelList: [line(1, 3, 10 / 3)] }],
  ['more on the checks than on the order', { totalAmount: 20, orderDetailsModelList: [line(1, 12, 20 / 12)] }],
  ['weights, rounded', { totalAmount: 85, orderDetailsModelList: [weighed(1, 7, 8.57), weighed(2, 3.5, 7.14)] }],
  ['weights, as sent', { totalAmount: 85, orderDetailsModelList: [weighed(1, 7, 60 / 7), weighed(2, 3.5, 25 / 3.5)] }],
  ['units that cost less than a cent', { totalAmount: 0.06, orderDetailsModelList: [line(1, 12, 0.005)] }],
])('however the lines are dealt out and paid, the checks add up to the order: %s', (_, order) => {
  let seed = 7;
  const below = (limit: number) => (seed = (seed * 48_271) % 2_147_483_647) % limit;
  for (let run = 0; run < 150; run++) {
    let checks: readonly SplitCheck[] = buildSplitItemSubOrdersFromSummary(order, null);
    for (let step = 0; step < 12; step++) {
      const place = { check: below(checks.length), line: below(2) };
      const paid = checks.map((check, index) => (index === place.check ? { ...check, paid: true } : check));
      const edits = [
        moveQuantity(checks, place, 1),
        moveLine(checks, place),
        addCheck(checks),
        removeCheck(checks, place.check),
        paid,
      ];
      checks = computeOrderChecks(edits[below(8)] ?? moveQuantity(checks, place, 1), order);
      expect(computeGrandTotal(checks)).toBe(order.totalAmount);
      expect(checks.filter(({ subtotal }) => subtotal < 0)).toEqual([]);
    }
  }
});
