/*
 * Checks a coupon draft from its raw fields to what the shop reads: schedule label, headline,
 * summary, saved name and code, sample prices and the message that blocks saving. The cases build
 * on a few shared drafts by spreading fields over them, so a later field replaces an earlier one.
 * Random numbers and server capabilities are passed in, which makes generated codes and refusals
 * repeatable.
 */
import { expect, test } from 'vitest';
import {
  couponSamplePreview,
  couponSaveCode,
  couponSaveName,
  couponScheduleLabel,
  couponSetupHeadline,
  couponSetupSummary,
  couponValidationError,
  type CouponFields,
} from '..';

/**
 * The code has spaces and small letters on purpose: the cases below expect it back as SAVE.
 */
const draft = { discountType: 'percentage', couponValue: '15', couponCode: ' save ' };
/**
 * The empty code matters when this is spread over another draft, because it wipes that draft's
 * code.
 */
const automatic = { couponCode: '', activeWeekdays: [1], autoApply: true };
const freeItem = { discountType: 'fixed_price_item', couponValue: 0, productIds: [1] };
/**
 * A gram limit of 0 stands for no limit, so it passes although it is below 3.5.
 */
const eighth = { discountType: 'fixed_price_weight', couponValue: 25, quantityGrams: 3.5, maximumEligibleGrams: 0 };

test('the days are cleaned, sorted and joined for reading', () => {
  // 9 is out of range and '2' is a string, so both drop out; the second 3 goes as a duplicate, and
  // sorting leaves 1 and 3.
  expect(couponScheduleLabel({ activeWeekdays: [3, 1, 3, 9, '2'] })).toBe('Every Monday and Wednesday');
  expect(couponScheduleLabel({ activeWeekdays: [7] }, 'short')).toBe('Every Sun');
  expect(couponScheduleLabel({})).toBe('Any day');
  expect(couponSetupHeadline({ ...draft, activeWeekdays: [5, 3, 1] })).toBe(
    '15% off every Monday, Wednesday, and Friday',
  );
  // A special price of 0 is a usable value, but a blank one is not, and then the headline falls
  // back to its placeholder.
  expect(couponSetupHeadline({ ...freeItem, couponValue: ' ' })).toBe('Your offer');
});

// The second row shows that autoApply counts for nothing without days: the mode stays any-day and
// customers still type the code.
test.each<[CouponFields, string]>([
  [automatic, 'Applies automatically every Monday at checkout. No code needed.'],
  [{ ...draft, autoApply: true }, 'Customers enter SAVE at checkout on any day.'],
  [{}, 'Customers will enter a code at checkout on any day.'],
  [{ ...draft, activeWeekdays: [2] }, 'Code SAVE works only every Tuesday at checkout.'],
  [{ activeWeekdays: [2] }, 'Add a code that works only every Tuesday at checkout.'],
])('the summary of %j', (fields, summary) => expect(couponSetupSummary(fields)).toBe(summary));

test('a blank name and a blank code are filled in', () => {
  const drafts = [{ ...draft, name: ' Spring ' }, draft, { ...draft, couponValue: 0 }, {}];
  // The name falls back step by step: typed name, headline, code, then a fixed word. The third
  // draft has no usable offer text, so its code is used.
  expect(drafts.map(couponSaveName)).toEqual(['Spring', '15% off', 'SAVE', 'Offer']);
  expect(couponSaveCode(draft)).toBe('SAVE');
  // Half of 36 ** 4 is 839808, which is 18 * 36 ** 3 and so reads I000 in base 36.
  expect(couponSaveCode({ ...draft, ...automatic }, () => 0.5)).toBe('AUTO-MON-15PCT-I000');
  expect(couponSaveCode(freeItem, () => 0)).toBe('AUTO-ANY-OFFERITEM-0000');
  // A random value of 1 is clamped to 0.999999, giving 1679614 or ZZZY, still four characters. Two
  // days become WEEK, and 0.75 loses its point.
  expect(couponSaveCode({ couponValue: 0.75, activeWeekdays: [1, 2] }, () => 1)).toBe('AUTO-WEEK-075OFF-ZZZY');
});

// Amounts are before, discount and after, at 10 a unit. A fixed 25 off 20 stops at 20, a free item
// still costs a cent, and 7 g makes two weights at 25 each. A minimum that is not reached, a blank
// value or a special price above 10 gives no sample.
test.each<[CouponFields, number, number[] | null]>([
  [{ discountType: 'fixed', couponValue: 25, categoryIds: [4], activeWeekdays: [1] }, 2, [20, 20, 0]],
  [{ ...freeItem, allowedVariants: { 501: 40 } }, 1, [10, 9.99, 0.01]],
  [eighth, 7, [70, 20, 50]],
  [{ ...draft, minimumAmount: 25 }, 2, null],
  [{ ...freeItem, couponValue: '' }, 1, null],
  [{ ...freeItem, couponValue: 12 }, 1, null],
])('the sample of %j', (fields, quantity, expected) => {
  const sample = couponSamplePreview(fields, 10, quantity);
  expect(sample && [sample.before, sample.discount, sample.after]).toEqual(expected);
});

// Each row is laid over the 15 percent draft with code SAVE, so a row such as couponValue 101 is
// judged as a percentage. With both usage limits at 0, the total is reported because it is checked
// first.
test.each<[CouponFields, string | null]>([
  [automatic, null],
  [freeItem, null],
  [eighth, null],
  [
    { ...automatic, autoApply: false },
    'Enter a coupon code, or choose “Certain days, automatically” so customers need no code.',
  ],
  [{ couponValue: 101 }, 'Enter a percent from 0 to 100.'],
  [{ discountType: 'fixed', couponValue: 0 }, 'Enter a valid discount amount.'],
  [{ ...freeItem, couponValue: ' ' }, 'Enter a valid discount amount.'],
  [{ ...freeItem, productIds: [] }, 'Choose the products or categories that get the special price.'],
  [{ discountType: 'buy_one_get_percent' }, 'Choose the products or categories for the buy-one-get-one offer.'],
  [{ ...eighth, quantityGrams: null }, 'Enter the qualifying weight in grams.'],
  [{ ...eighth, maximumEligibleGrams: 3 }, 'The per-order gram limit must be at least the qualifying weight.'],
  [{ ...freeItem, maxDiscountedItems: 1.5 }, 'Items discounted per order must be a whole number of 1 or more.'],
  [{ maximumUsages: 0, perUserUsages: 0 }, 'Total uses must be a whole number of 1 or more.'],
  [{ perUserUsages: 'x' }, 'Uses per customer must be a whole number of 1 or more.'],
  [{ minimumAmount: -1 }, 'Minimum order must be zero or more.'],
  [{ maximumDiscountAmount: 'x' }, 'Maximum discount must be zero or more.'],
  [{ startDate: 5, expirationDate: 5 }, 'The expiry date must be after the start date.'],
  [{ startDate: 5, expirationDate: null }, null],
])('saving %j', (fields, error) => {
  expect(couponValidationError({ ...draft, ...fields }, { weekly: true, automatic: true })).toBe(error);
});

// The unscheduled draft passes even when the server supports neither feature.
test('a schedule needs a server that knows it', () => {
  const weekly = { ...draft, ...automatic };
  expect(couponValidationError(weekly, { weekly: false, automatic: false })).toMatch(/^Weekly offers/);
  expect(couponValidationError(weekly, { weekly: true, automatic: false })).toMatch(/^Automatic weekly offers/);
  expect(couponValidationError(draft, { weekly: false, automatic: false })).toBeNull();
});
