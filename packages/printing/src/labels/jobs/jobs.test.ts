/*
 * Checks the rules that fill in or refuse label content before any layout sees it: merging cart
 * lines, default weights and dates, shelf life and coupon codes. Each test passes small records
 * straight to the builders and compares the plain data that comes back, with no printer or drawing
 * involved.
 */
import { expect, test } from 'vitest';
import { applyCannabisLabelDateDefaults, applyCannabisLabelWeightDefault } from './cannabis-defaults';
import { buildCartLabelJobs, cartLabelExample } from './cart-labels';
import { buildRestaurantFoodPrepLabelContent } from './food-prep';
import { buildCouponLabelJob } from './label-jobs';

test('lines with the same label are counted together, in the order of the ticket', () => {
  const coffee = { productId: 1, name: 'Coffee' };
  // Lines a and c differ only in id and quantity, so they merge to 2.5; the add-on keeps b apart.
  // The last line has no usable quantity and must vanish.
  const lines = [
    { ...coffee, id: 'a', qty: 1 },
    { ...coffee, id: 'b', qty: 1 / 3, addonSelections: [{ name: 'Oat' }] },
    { ...coffee, id: 'c', qty: 1.5 },
    { id: 'd', productId: null, name: 'Custom', qty: 1.5 },
    { id: 'e', productId: null, name: 'Custom', qty: Number.NaN },
  ];
  expect(buildCartLabelJobs(lines, 'product').map(({ name }) => name)).toEqual([
    '2.5x Coffee',
    '0.333x Coffee',
    '1.5x Custom',
  ]);
  // Copies are rounded up after merging: 2.5 becomes 3, a third becomes 1 and 1.5 becomes 2. An
  // add-on without a quantity counts as 1.
  expect(buildCartLabelJobs(lines, 'individual')).toMatchObject([
    { name: 'Coffee', quantity: 3 },
    { quantity: 1, addons: [{ name: 'Oat', quantity: 1 }] },
    { quantity: 2 },
  ]);
  // Coffee and Custom tie at 1.5, and the earlier line wins. The slice leaves only the NaN line,
  // hence null.
  expect([cartLabelExample(lines), cartLabelExample(lines.slice(4))]).toEqual(['1.5x Coffee', null]);
});

// A usable weight of the record's own outranks the default, and a default replaces a 0. Only grams
// count as a measured amount. Once a record has a regulator identity, its 900 g of stock is
// ignored and only the package content is used.
test.each([
  [{ weight: '3.5g' }, '3.5g'],
  [{ weight: '0', defaultLabelWeight: 1 }, '1'],
  [{ weight: '2', defaultLabelWeight: 1 }, '2'],
  [{ uom: 'Grams', cannabisQuantity: '7' }, '7'],
  [{ uom: 'oz', cannabisQuantity: '7' }, undefined],
  [{ rldInventoryId: 4, uom: 'g', cannabisQuantity: 900 }, undefined],
  [{ rldBarCode: 'R', rldPackageContentUnit: ' g ', rldPackageContentQuantity: 3.5 }, '3.5'],
])('the weight of %j', (record, weight) => expect(applyCannabisLabelWeightDefault(record).weight).toBe(weight));

// Months in these dates count from 0, so the first row is 31 March 2024: a month earlier has no
// 31st and gives 29 February.
test.each([
  [new Date(2024, 2, 31), '2024-02-29', '2025-03-31'],
  [new Date(2024, 1, 29), '2024-01-29', '2025-02-28'],
  [new Date(2025, 0, 10), '2024-12-10', '2026-01-10'],
])('missing dates are filled in from %s', (printDate, harvestDate, expirationDate) => {
  // Blank dates count as missing. Without regulator data the catalog's cbd must survive.
  expect(applyCannabisLabelDateDefaults({ harvestDate: ' ', rldExpirationDate: ' ', cbd: 1 }, printDate)).toEqual({
    cannabis: { harvestDate, expirationDate, rldExpirationDate: ' ', cbd: 1 },
    generatedHarvestDate: true,
    generatedExpirationDate: true,
  });
});

test('the regulator’s figures replace the catalog’s', () => {
  const regulator = { rldTotalThcPercent: 22.1, rldExpirationDate: '2027-01-01', harvestDate: '2026-01-01' };
  // The frozen input proves that the result is a copy. thcA has to disappear, since the
  // regulator's total replaces the catalog's breakdown.
  expect(applyCannabisLabelDateDefaults(Object.freeze({ ...regulator, thc: 18, thcA: 1 }))).toEqual({
    cannabis: { ...regulator, thc: 22.1, expirationDate: '2027-01-01' },
    generatedHarvestDate: false,
    generatedExpirationDate: false,
  });
  expect(() => applyCannabisLabelDateDefaults({}, new Date('never'))).toThrow('A valid label print date is required.');
});

// Counted from Monday 8 June 2026: -3 becomes 0 days, 2.9 becomes 2, and NaN falls back to 7,
// which lands on the next Monday.
test.each([
  [-3, 8, 'M'],
  [2.9, 10, 'W'],
  [6, 14, 'SU'],
  [Number.NaN, 15, 'M'],
])('a shelf life of %d', (shelfLifeDays, day, dayCode) => {
  const made = { itemName: '', employeeName: '', preparedAt: new Date(2026, 5, 8, 15, 30), shelfLifeDays };
  expect(buildRestaurantFoodPrepLabelContent(made)).toMatchObject({ useByAt: new Date(2026, 5, day, 15, 30), dayCode });
});

// The blank code is empty after trimming, and 129 characters is one over the limit. The percent
// sign passes the first check and fails only because a barcode is wanted.
test.each([
  [' ', false, 'cannot be printed safely'],
  ['A\\B', false, 'cannot be printed safely'],
  ['A'.repeat(129), false, 'cannot be printed safely'],
  ['10 %', true, 'cannot use a scan barcode'],
])('the coupon code %j is refused', (couponCode, includeBarcode, message) => {
  const coupon = { businessName: '', name: '', offer: '', terms: [], couponCode, includeBarcode };
  expect(() => buildCouponLabelJob(coupon, '2x3')).toThrow(message);
});
