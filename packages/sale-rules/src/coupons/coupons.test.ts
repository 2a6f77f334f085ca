/*
 * Checks when a coupon can be used, how its offer is worded, which code a scan yields and how a
 * coupon for a free product narrows that product. Availability and product opening get a fixed
 * instant instead of the real clock, so their results don't depend on the day of the run. The
 * narrowed product is read back through parseProductDetail, which proves that the result still
 * suits the product's reader.
 */
import { expect, test } from 'vitest';
import { parseProductDetail } from '../products';
import {
  couponAvailabilityReason,
  couponCodeFromScan,
  couponDateInput,
  couponOfferLabel,
  couponOpensProduct,
  couponProductForSelection,
  isExplicitCouponScan,
  type CouponFields,
} from '.';

// Monday in UTC, still Sunday in Denver.
const now = Date.parse('2024-01-01T03:00:00Z');
/**
 * At the fixed instant it is Sunday evening, day 7, in this zone, while UTC already has day 1. A
 * weekday taken from UTC would fail the first two rows.
 */
const denver = { scheduleTimezone: 'America/Denver' };

// Both bounds are tried at the exact instant: a start equal to now has begun, and an expiration
// equal to now has passed. Absent or unreadable dates and limits become NaN, so their comparisons
// are false and they block nothing. A broken weekday list or zone does block. The names in the
// reason keep the order of the list, hence Fri before Mon.
test.each<[CouponFields, string | null]>([
  [{ ...denver, activeWeekdays: [7] }, null],
  [{ ...denver, activeWeekdays: [5, 1] }, 'Available Fri, Mon'],
  [{ ...denver, activeWeekdays: ['7'] }, 'Invalid weekly schedule'],
  [{ ...denver, activeWeekdays: 7 }, 'Invalid weekly schedule'],
  [{ activeWeekdays: [7] }, 'Store timezone unavailable'],
  [{ activeWeekdays: [7], scheduleTimezone: 'Mars/Olympus' }, 'Store timezone unavailable'],
  [{ activeWeekdays: [], startDate: now, expirationDate: null, maximumUsages: null }, null],
  [{ startDate: String(now + 1) }, 'Not started yet'],
  [{ expirationDate: now }, 'Expired'],
  [{ expirationDate: '2024-01-01' }, 'Expired'],
  [{ startDate: 'soon', expirationDate: 'never' }, null],
  [{ maximumUsages: 2, couponUsedCount: '2' }, 'Maximum uses reached'],
])('availability of %j', (coupon, reason) => expect(couponAvailabilityReason(coupon, now)).toBe(reason));

// A per-order limit of 0 is left out of the label, and a null value gives the plain word instead
// of a free item.
test.each<[string, CouponFields]>([
  ['Free item · up to 2 per order', { discountType: 'fixed_price_item', couponValue: 0, maxDiscountedItems: 2 }],
  ['$4.50 per item', { discountType: 'fixed_price_item', couponValue: '4.5', maxDiscountedItems: 0 }],
  ['Buy 1, get 1 50% off', { discountType: 'buy_one_get_percent', couponValue: 50 }],
  [
    '$25.00 per 3.5g · max 14g per order',
    { discountType: 'fixed_price_weight', couponValue: 25, quantityGrams: 3.5, maximumEligibleGrams: 14 },
  ],
  ['$25.00 per qualifying weight', { discountType: 'fixed_price_weight', couponValue: 25 }],
  ['12.5% off', { discountType: 'percent', couponValue: '12.50' }],
  ['$5.00 off', { discountType: 'fixed', couponValue: 5 }],
  ['Coupon', { discountType: 'fixed_price_item', couponValue: null }],
])('the label %s', (label, coupon) => expect(couponOfferLabel(coupon)).toBe(label));

test("a date field shows the device's day", () => {
  // The first date is built from local parts and the second has no offset, so both name 7 March in
  // whichever zone the tests run.
  const dates = [new Date(2025, 2, 7, 23, 59).getTime(), '2025-03-07T00:10:00', null, '', 'never'];
  expect(dates.map(couponDateInput)).toEqual(['2025-03-07', '2025-03-07', '', '', '']);
});

// A link can yield a code without being explicit, as the promos row shows. The first promoCode
// wins over code. An empty couponCode, a malformed escape in another parameter or a query after
// the hash gives no code at all.
test.each([
  [' brivel-coupon: save10 ', 'SAVE10', true],
  [' save10 ', 'SAVE10', false],
  ['BRIVEL-COUPON:https://shop.example/?code=abc', 'ABC', true],
  ['HTTPS://shop.example/Redeem?code=abc#top', 'ABC', true],
  ['https://shop.example/promos?code=abc', 'ABC', false],
  ['https://shop.example?code=x&flag&promoCode=a+b%2B=&promoCode=y', 'A B+=', true],
  ['https://shop.example/coupon?couponCode=&code=abc', null, false],
  ['https://shop.example/coupon?code=abc&x=%E0%A4', null, false],
  ['https://shop.example/coupon?code=abc&%zz', null, false],
  ['https://shop.example/coupon#?code=abc', null, false],
  ['BRIVEL-COUPON:a\nb', null, false],
  ['a\tb', null, false],
  ['a'.repeat(129), null, false],
  ['  ', null, false],
])('the scan %j', (scan, code, explicit) => {
  expect([couponCodeFromScan(scan), isExplicitCouponScan(scan)]).toEqual([code, explicit]);
});

test('only an available coupon for one free product opens it', () => {
  const free = { discountType: 'fixed_price_item', couponValue: '0', productIds: [3] };
  expect(couponOpensProduct(free, now)).toBe(true);
  // Each change breaks one condition. The null value matters most: it reads as NaN, not 0, so a
  // coupon without a price never counts as free.
  for (const change of [{ productIds: [3, 4] }, { couponValue: 1 }, { couponValue: null }, { startDate: now + 1 }]) {
    expect(couponOpensProduct({ ...free, ...change }, now)).toBe(false);
  }
});

test("a product is narrowed to one of the coupon's variants, in the groups that it names", () => {
  // The ids sit in different places on purpose. The nested variantModel id goes before the entry's
  // own id, so the third entry is 503 and drops out of group 40 although its own id is 501.
  const productVariants = [{ id: 1, variantModel: { id: 501 } }, { id: 502 }, { id: 501, variantModel: { id: 503 } }];
  const groups = [40, 41].map((id) => ({ id, name: 'Meat', multiSelected: true, productVariants }));
  const product = { id: 3, name: 'Taco', productVariantGroups: groups };

  const narrowed = parseProductDetail(couponProductForSelection(product, { allowedVariants: { 501: 40, 502: 40 } }));
  const offered = narrowed?.variantGroups.map((group) => [
    group.multiSelected,
    group.productVariants.map((variant) => variant.variantModelId),
  ]);
  expect(offered).toEqual([
    [false, [501, 502]],
    [true, [501, 502, 503]],
  ]);
  expect(couponProductForSelection(product, {})).toEqual(product);
  expect(couponProductForSelection(null, {})).toBeNull();
});
