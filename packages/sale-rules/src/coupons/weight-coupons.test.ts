/*
 * Covers how many grams a product counts for a coupon, and how a fixed price per qualifying weight
 * is turned into a saving for each row. Fixed examples pin the grouping and the rounding, and a
 * property test then cuts the same goods into random lines to show that the total saving stays
 * put.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { centsOf } from '../testing/cart-lines';
import { cannabisCouponWeight, cannabisSaleQuantityPerUnit } from './sale-weight';
import { fixedWeightSavings, largestProductWeight } from './weight-savings';

const packaged = { rldInventoryId: 7, rldSaleUnit: 'pkg', rldPackageContentQuantity: 3.5, rldPackageContentUnit: 'g' };
const row = (grams: number, amount: number, productId = 1) => ({ productId, grams, amount });

// The columns after the model are the weight on the line, the expected content and the expected
// grams. Goods sold by the gram count 1 whatever the line says, while for the store's own record a
// 0 on the line overrides its weight of 7.
test.each([
  ['sold by the gram', { ...packaged, rldSaleUnit: ' G' }, 7, 1, 1],
  ['a package of flower', { ...packaged, cannabisQuantity: 0 }, 0, 3.5, 3.5],
  ['a package counted in mg', { ...packaged, rldPackageContentUnit: 'mg' }, 5, 3.5, 0],
  ["the store's own record", { uom: 'Grams', weight: '7' }, undefined, '7', 7],
  ["the store's own record, with 0 on the line", { uom: 'g', weight: 7 }, 0, 7, 0],
  ['no record, but a weight on the line', null, 3.5, undefined, 3.5],
  ['no unit', { weight: 7 }, undefined, 7, 0],
])('content and coupon weight of %s', (_, model, onLine, content, grams) => {
  expect([cannabisSaleQuantityPerUnit(model), cannabisCouponWeight(model, onLine)]).toEqual([content, grams]);
});

// In the first case 3.5 g at 30 is cheapest per gram and saves 5 alone. The other rows form a
// second weight worth 37, and its saving of 12 is split 12 to 25, giving 3.89 and 8.11.
test.each([
  ['rows combine, cheapest first', [row(3.5, 30), row(1, 12), row(2.5, 25)], 25, 0, [5, 3.89, 8.11]],
  ['the dearest grams are left over', [row(2, 40), row(7, 70)], 25, 0, [0, 20]],
  ['products never combine', [row(2, 30), row(2, 30, 2), row(3.5, 30, 3)], 25, 0, [0, 0, 5]],
  ['a price above the value saves nothing', [row(3.5, 20)], 25, 0, [0]],
  ['a free weight leaves the minimum', [row(3.5, 30)], 0, 0.01, [29.99]],
  ['a negative price is no coupon', [row(3.5, 30)], -1, 0, [0]],
])('3.5 g for a fixed price: %s', (_, rows, price, minimum, savings) => {
  expect(fixedWeightSavings(rows, 3.5, price, minimum)).toEqual(savings);
});

test('the largest weight is that of one product', () => {
  // Product 1 has 2 + 2 = 4 g against 3 g of product 2; the NaN row adds nothing.
  expect(largestProductWeight([row(2, 0), row(3, 0, 2), row(2, 0), row(NaN, 0)])).toBe(4);
  expect(largestProductWeight([])).toBe(0);
});

test('the saving is the same however the weight is cut into lines, and no line goes below a cent', () => {
  const tenths = fc.array(fc.integer({ min: 1, max: 80 }), { minLength: 1, maxLength: 10 });
  const sameSaving = fc.property(tenths, fc.integer({ min: 500, max: 3400 }), (cuts, priceCents) => {
    // Every tenth of a gram costs 1, so 3.5 g is worth 35 however it is cut, and it makes no
    // difference to the total which grams are picked.
    const rows = cuts.map((cut) => row(cut / 10, cut));
    // The price is at least 5, so a row gives up at most 30/35 of its amount and the one-cent
    // minimum never trims the total.
    const savings = fixedWeightSavings(rows, 3.5, priceCents / 100, 0.01);
    // Whole tenths are added here, so the expected count has no floating-point error.
    const weights = Math.floor(cuts.reduce((sum, cut) => sum + cut) / 35);
    expect(centsOf(...savings)).toBe(weights * (3500 - priceCents));
    rows.forEach(({ amount }, index) => expect(savings[index]).toBeLessThan(amount));
  });
  fc.assert(sameSaving, { numRuns: 500 });
});
