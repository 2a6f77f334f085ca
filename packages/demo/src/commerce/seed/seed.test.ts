/*
 * Checks the complete seeded states from outside: counts, ids, totals, times, taxes and the
 * state's cannabis rules, and also the reset and the rounding of money. The expected numbers
 * follow from the row tables, the rotation of products and guests and the order in which ids are
 * taken, so a change to any of these is likely to show here.
 */
import { validateCannabisPurchase } from '@brivel/cannabis';
import { afterEach, expect, test, vi } from 'vitest';
import { getLocalDemoState, resetLocalDemoData } from '../businesses';
import { demoMoney } from '../state';
import { createLocalDemoState } from './seed';

// Restores the real clock even when the test that fakes it fails.
afterEach(() => vi.useRealTimers());

// The totals belong to the open order, two of product 3. In the dispensary that is 20.00 less
// 2.00, with 1.49 tax and 2.16 excise tax on the 18.00 left, together 21.65.
test.each([
  ['restaurant', 5, 3, { subtotal: 16, discount: 1.6, tax: 1.19, tips: 2.16, totalAmount: 17.75, tableNumber: '3' }],
  ['cannabis', 16, 6, { subtotal: 20, discount: 2, tax: 1.49, exciseTax: 2.16, tips: 0, totalAmount: 21.65 }],
] as const)('the %s has a month of paid sales and one open order', (businessType, products, categories, totals) => {
  const state = createLocalDemoState(businessType);
  expect([state.products.length, state.categories.length, state.orders.length]).toEqual([products, categories, 90]);
  // Ids start at 1000. A paid order takes three, for its line, itself and its payment, and the
  // open one takes two: 89 × 3 + 2 = 269.
  expect(state.nextId).toBe(1269);
  expect(state.orders.filter((order) => !order.paid)).toMatchObject([
    { ...totals, customerId: 103, orderDetails: [{ productId: 3, quantity: 2 }], orderPayments: [] },
  ]);
  // The first order created stands last in the list, so newer ones are put in front.
  expect(state.orders.at(-1)).toMatchObject({ id: 1001, orderDetails: [{ id: 1000 }], orderPayments: [{ id: 1002 }] });
  for (const order of state.orders.filter(({ paid }) => paid)) {
    expect(order).toMatchObject({ orderStatusId: 4, orderPayments: [{ amount: order.totalAmount }] });
  }
});

test("today's sales lie between midnight and now, even just after midnight", () => {
  const midnight = new Date(2026, 2, 3).getTime();
  vi.useFakeTimers({ now: midnight + 10_000 });
  const today = createLocalDemoState('restaurant').orders.filter((order) => order.orderDate >= midnight);
  // The latest comes first, because today's slots are created in rising order and each goes to the
  // front.
  expect(today.map((order) => order.orderDate - midnight)).toEqual([5800, 4400, 3000]);
});

test('the patient pays no excise tax, and everyone else does', () => {
  for (const { customerId, exciseTax, cannabisSaleMode } of createLocalDemoState('cannabis').orders) {
    // Guest 102 is the dispensary's patient. The check also needs every other sale to have a price
    // above 0, which holds only while pending products are left out.
    expect([exciseTax > 0, cannabisSaleMode]).toEqual(customerId === 102 ? [false, 'MEDICAL'] : [true, 'ADULT_USE']);
  }
});

test('every product that is set up passes the state rules; the other five wait, inactive and unpriced', () => {
  const { products, pendingInventory } = createLocalDemoState('cannabis');
  expect([...pendingInventory]).toEqual([12, 13, 14, 15, 16]);
  expect(products.slice(11)).toMatchObject(Array(5).fill({ active: false, basePrice: 0, categoryId: 6 }));

  // The first eleven products are the regulated rows, one unit of each.
  const lines = products.slice(0, 11).map(({ name, basePrice, productCannabisModel }) => ({
    name,
    qty: 1,
    adultUseUnitPrice: basePrice,
    productCannabisModel,
  }));
  const { violations, totals } = validateCannabisPurchase(lines, { mode: 'ADULT_USE', customerAgeYears: 30 });
  expect(violations).toEqual([]);
  // Two vaporizers of 2 grams each.
  expect(totals.adultConcentrateGrams).toBe(4);
  // Seven packages of 1 gram, the infused pre-roll at 1.21 and 1 gram of the loose flower. The
  // comparison is approximate because the pre-roll counts 1.210000038.
  expect(totals.adultFlowerGrams).toBeCloseTo(9.21);
});

// States are compared by identity: the same object means it was kept, another means it was seeded
// anew. A reset without a name also drops the restaurant's.
test('a reset forgets only the business that it names', () => {
  const [restaurant, cannabis] = [getLocalDemoState('restaurant'), getLocalDemoState('cannabis')];
  resetLocalDemoData('cannabis');
  expect(getLocalDemoState('restaurant')).toBe(restaurant);
  expect(getLocalDemoState('cannabis')).not.toBe(cannabis);
  resetLocalDemoData();
  expect(getLocalDemoState('restaurant')).not.toBe(restaurant);
});

test('money is rounded without any correction', () => {
  // 0.125 is exact in binary and rounds up, whereas 1.005 and 1.255 are stored slightly below the
  // half cent and round down. Text that holds a number is converted, and other text counts as 0.
  expect(['abc', 0.125, 1.005, 1.255, '12.345'].map(demoMoney)).toEqual([0, 0.13, 1, 1.25, 12.35]);
});
