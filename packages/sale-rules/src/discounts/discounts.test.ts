/*
 * Checks discount arithmetic from both ends: an amount taken off a ticket, and a typed total from
 * which the amount off is solved backwards. Most drafts come out of `calculateCheckoutTotals`, so
 * the tax settings that the solver reads are those of a real checkout. A typed total takes two
 * steps, first `createTaxInclusiveDiscount` and then `applyPosDiscountToCheckout`, which solves it
 * again and compares the basis key. Fixed rows pin the roundings, and random sales and weights
 * check that no cent is lost.
 */
import type { CartDiscount } from '@brivel/records';
import fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import { calculateCheckoutTotals, type CheckoutTotalsInput } from '../checkout';
import { centsOf } from '../testing/cart-lines';
import {
  allocateCurrencyByWeight,
  applyPosDiscountToCheckout,
  buildSavedOrderTaxInclusiveDraft,
  cannabisPennySubtotalFloor,
  createTaxInclusiveDiscount,
  discountAmountForSubtotal,
  isOrderLevelDiscountLabel,
} from '.';

const draftOf = (subtotal: number, options: Partial<CheckoutTotalsInput> = {}) =>
  calculateCheckoutTotals({ subtotal, salesTaxRate: 0.08, tipPercent: 0, ...options });
const amountOff = (value: number): CartDiscount => ({ label: 'Custom Amount', mode: 'fixed', value });
/**
 * The tip is itself taxed at 10%, so it takes 5.50 of a total before anything is left for the
 * goods.
 */
const taxedTip = { salesTaxRate: 0.1, salesTaxMode: 'subtotal_plus_tip', tip: { mode: 'fixed', dollars: 5 } } as const;

describe("a ticket's discount", () => {
  // Percentages are held to 0 to 100 and fixed amounts to 0 up to the subtotal, so 150% takes the
  // whole 40.00 and no more.
  test.each([
    ['percent', 150, 40],
    ['percent', 12.5, 5],
    ['fixed', 50, 40],
    ['fixed', -5, 0],
    ['fixed', NaN, 0],
  ] as const)('%s %d takes %d off 40.00', (mode, value, amount) => {
    expect(discountAmountForSubtotal(40, { mode, value })).toBe(amount);
  });

  // The quantities 5, 1 and 0.5 count for one cent each and the zero line for none, so the floor
  // is 0.03 and a subtotal of 3.00 has room for 2.97 off.
  const minimumNetSubtotal = cannabisPennySubtotalFloor([{ quantity: 5 }, { qty: 1 }, { qty: 0.5 }, { quantity: 0 }]);
  const floored = { minimumNetSubtotal, recalculateTaxesWhenFloored: true };

  // Five dollars off is cut to 2.97 by the floor. With the tax left alone, 3.24 less 2.97 is 0.27;
  // worked out again, 8% of 0.03 rounds to nothing and 0.03 is due.
  test.each([
    ['above the floor it leaves the tax alone', amountOff(1), floored, { cartDiscount: 1, tax: 0.24, total: 2.24 }],
    ['the floor stops it', amountOff(5), { minimumNetSubtotal }, { cartDiscount: 2.97, tax: 0.24, total: 0.27 }],
    [
      'at the floor the tax is worked out again',
      amountOff(5),
      floored,
      { subtotal: 3, cartDiscount: 2.97, tax: 0, total: 0.03, taxInclusiveNetSubtotal: 0.03 },
    ],
    ['none', null, floored, { cartDiscount: 0, total: 3.24 }],
  ])('%s', (_, discount, options, expected) => {
    expect(applyPosDiscountToCheckout(draftOf(3), discount, options)).toMatchObject(expected);
  });

  test('order-level labels', () => {
    const labels = ['Half Order', ' Total including tax $5.00', 'Military discount 10%', 'Free taco', null];
    expect(labels.map(isOrderLevelDiscountLabel)).toEqual([true, true, true, false, false]);
  });
});

describe('a total including tax', () => {
  // In the first row 97.20 / 1.08 gives a net of 90.00. With the taxed tip of 5, (20 - 5.50) /
  // 1.10 gives 13.18. The last row types the undiscounted total: solved backwards, its tip would
  // round to 4.50 instead of 4.51, pushing the net to 25.04, above the subtotal, and the total
  // would be refused. The draft's own parts are therefore used as they are.
  test.each([
    [draftOf(100), 97.2, [90, 0, 7.2, 0, 10]],
    [draftOf(50, { exciseRate: 0.12, exciseTaxableSubtotal: 50 }), 50, [41.67, 0, 3.33, 5, 8.33]],
    [draftOf(40, { tipPercent: 18, salesTaxMode: 'subtotal_plus_tip' }), 45, [35.31, 6.36, 3.33, 0, 4.69]],
    [draftOf(20, taxedTip), 20, [13.18, 5, 1.82, 0, 6.82]],
    [draftOf(10), 10.8, [10, 0, 0.8, 0, 0]],
    [
      draftOf(25.03, { salesTaxRate: 0.0825, tipPercent: 18, exciseRate: 0.12, exciseTaxableSubtotal: 25.03 }),
      34.6,
      [25.03, 4.51, 2.06, 3, 0],
    ],
  ])('is solved backwards (%#)', (draft, total, expected) => {
    const paid = applyPosDiscountToCheckout(draft, createTaxInclusiveDiscount(draft, total));
    expect([paid.taxInclusiveNetSubtotal, paid.tip, paid.tax, paid.exciseTax, paid.cartDiscount]).toEqual(expected);
    expect(paid.total).toBe(total);
  });

  // The last row is one cent over the full 10.80: its tax still rounds to 0.80, which would need a
  // net of 10.01 from a subtotal of 10.00.
  test.each([
    [{ ...draftOf(10), taxInclusiveContext: undefined }, 5, 'Tax configuration is unavailable'],
    [draftOf(10), 10.005, 'no more than two decimal places'],
    [draftOf(10), 0, 'greater than $0.00'],
    [draftOf(0), 5, 'Add items'],
    [draftOf(20, taxedTip), 5, 'must cover the selected tip'],
    [draftOf(10), 10.81, 'cannot exceed'],
  ])('is refused (%#)', (draft, total, words) => {
    expect(() => createTaxInclusiveDiscount(draft, total)).toThrow(words);
  });

  // Creating the discount knows nothing of the floor, so a total of 0.01 is refused only on
  // applying it: 19.99 off exceeds the room of 19.98.
  test('may leave two lines two cents, but not one', () => {
    const typed = (total: number) => {
      const draft = draftOf(20);
      const floor = { minimumNetSubtotal: 0.02, recalculateTaxesWhenFloored: true };
      return applyPosDiscountToCheckout(draft, createTaxInclusiveDiscount(draft, total), floor);
    };
    expect(typed(0.02)).toMatchObject({ total: 0.02 });
    expect(typed(0.01).taxInclusiveError).toBe('Each item must cost at least $0.01. Enter a higher total.');
  });

  test('lapses when the cart or the tax changes', () => {
    const discount = createTaxInclusiveDiscount(draftOf(100), 97.2);
    // The key is pinned as text because stored tickets carry it; reordering its members would make
    // their discounts lapse.
    expect(discount).toMatchObject({
      label: 'Total including tax $97.20',
      taxInclusiveBasisKey:
        '[10000,{"salesRate":0.08,"exciseRate":0,"exciseShare":0,"tipRate":0,"fixedTip":0,"taxTip":false}]',
    });
    for (const changed of [draftOf(100.01), draftOf(100, { taxExempt: true })]) {
      expect(applyPosDiscountToCheckout(changed, discount)).toMatchObject({
        cartDiscount: 0,
        total: changed.total,
        taxInclusiveError: 'Cart or taxes changed. Reapply the total including tax before checkout.',
      });
    }
  });

  test('is what the guest pays, and what its parts add up to', () => {
    const sale = fc.record({
      cents: fc.integer({ min: 500, max: 500_000 }),
      salesBps: fc.integer({ min: 0, max: 1200 }),
      exciseShare: fc.constantFrom(0, 0.37, 1),
      tipPercent: fc.integer({ min: 0, max: 25 }),
      salesTaxMode: fc.constantFrom('subtotal', 'subtotal_plus_tip'),
      percentPaid: fc.integer({ min: 5, max: 98 }),
    });
    const addsUp = fc.property(sale, ({ cents, salesBps, exciseShare, percentPaid, ...options }) => {
      const excise = { exciseRate: 0.13, exciseTaxableSubtotal: (cents / 100) * exciseShare };
      const draft = draftOf(cents / 100, { ...options, ...excise, salesTaxRate: salesBps / 10_000 });
      // Dollars times a percentage are already cents: 108.00 at 90 gives 9720, hence 97.20.
      // Stopping at 98 percent keeps the roundings from lifting the net above the subtotal.
      const total = Math.round(draft.total * percentPaid) / 100;
      const paid = applyPosDiscountToCheckout(draft, createTaxInclusiveDiscount(draft, total));
      expect(paid.total).toBe(total);
      expect(centsOf(paid.subtotal, -paid.cartDiscount, paid.tax, paid.exciseTax, paid.tip)).toBe(centsOf(total));
    });
    fc.assert(addsUp, { numRuns: 500 });
  });

  // Excise of 1.20 against 20 x 0.12 = 2.40 gives a share of one half. The tip counts as taxed
  // unless `taxTip` is false.
  test.each([
    [{ exciseTax: 1.2 }, { exciseShare: 0.5, salesRate: 0.08, fixedTip: 3, taxTip: true }],
    [{ exciseTax: 0 }, { exciseShare: 1 }],
    [
      { taxIncluded: true, taxTip: false },
      { exciseShare: 0, exciseRate: 0, salesRate: 0, taxTip: false },
    ],
  ])("a saved order's rates with %o", (fields, context) => {
    const order = { subtotal: 20, tax: 1.6, tip: 3, salesRate: 0.08, exciseRate: 0.12, ...fields };
    expect(buildSavedOrderTaxInclusiveDraft(order).taxInclusiveContext).toMatchObject(context);
  });
});

describe('spreading an amount', () => {
  // In the third row the exact shares are 10.67, 6.67 and 2.67 cents; their remainders tie, so the
  // two odd cents go to the first two entries. Weights that are all unusable share equally.
  test.each([
    [[10, 20, 30], 50, [], [8.33, 16.67, 25]],
    [[1, 1, 1], 1, [], [0.34, 0.33, 0.33]],
    [[12, 7.5, 3], 0.2, [], [0.11, 0.07, 0.02]],
    [[0, -1, NaN], 0.1, [], [0.04, 0.03, 0.03]],
    [[1, 99], 0, [0.01, 0.01], [0.01, 0.01]],
    [[], 5, [], []],
  ])('%j shares %d', (weights, amount, minimums, parts) => {
    expect(allocateCurrencyByWeight(weights, amount, minimums)).toEqual(parts);
  });

  test('loses no cent, keeps every minimum, and stays within a cent of the fair share', () => {
    const entry = fc.record({ weight: fc.nat(100_000).map((cents) => cents / 100), minimum: fc.constantFrom(0, 0.01) });
    const fair = fc.property(fc.array(entry, { minLength: 1, maxLength: 40 }), fc.nat(1_000_000), (entries, cents) => {
      const weights = entries.map(({ weight }) => weight);
      const minimums = entries.map(({ minimum }) => minimum);
      const parts = allocateCurrencyByWeight(weights, cents / 100, minimums);
      expect(centsOf(...parts)).toBe(Math.max(cents, centsOf(...minimums)));

      const rest = Math.max(0, cents - centsOf(...minimums));
      const totalWeight = centsOf(...weights);
      entries.forEach(({ weight, minimum }, index) => {
        const share = centsOf(parts[index] ?? NaN, -minimum);
        const exact = rest * (totalWeight ? centsOf(weight) / totalWeight : 1 / entries.length);
        expect(share).toBeGreaterThanOrEqual(0);
        // A share is rounded down and gains at most one odd cent, so it stays less than a cent
        // from the exact one.
        expect(Math.abs(share - exact)).toBeLessThan(1);
      });
    });
    fc.assert(fair, { numRuns: 500 });
  });
});
