/*
 * Checks what the register shows at fixed instants, how linked specials replace products, and
 * which group a product is listed under. The schedule builders below serve the first three tests;
 * the last needs no clock.
 */
import { expect, test } from 'vitest';
import { filterProductsForPos, isProductPosVisible, resolveGroupCategoryIdForAllView, type ListedProduct } from '.';

/** The 3rd of July 2026 is a Friday. */
const denver = (time: string, day = '03') => Date.parse(`2026-07-${day}T${time}-06:00`);
const open = (openingHour: string, closingHour: string, day = 'Friday', offHours = false) => ({
  workingDayModels: [{ day, workingHoursModel: { openingHour, closingHour, offHours } }],
});
const lunch = open('9:00 AM', '5:00 PM');

// Each row ends with the result for a special, then for a regular product: a special must be
// within its hours, a regular one only needs an open day. Hours past midnight belong to the named
// day, so Friday's 8 PM to 2 AM covers Friday at 01:00 but not Saturday at 01:00. "13:00 PM" comes
// to hour 25 and is unreadable.
test.each([
  ['at opening', lunch, denver('09:00'), true, true],
  ['at closing', lunch, denver('17:00'), false, true],
  ['on another day', lunch, denver('12:00', '04'), false, false],
  ['late, across midnight', open('8:00pm', '2:00 AM'), denver('23:00'), true, true],
  ['early, across midnight', open('8:00pm', '2:00 AM'), denver('01:00'), true, true],
  ['the morning after', open('8:00pm', '2:00 AM'), denver('01:00', '04'), false, false],
  ['from midnight to noon', open('12:00 AM', '12:30 PM'), denver('00:10'), true, true],
  ['around the clock', open('9:00 AM', '9:00 AM'), denver('03:00'), true, true],
  ['with unreadable hours', open('9:00 AM', '13:00 PM'), denver('12:00'), false, true],
  ['with the day in lower case', open('9:00 AM', '5:00 PM', 'friday'), denver('12:00'), false, true],
  ['on a day off', open('9:00 AM', '5:00 PM', 'Friday', true), denver('12:00'), false, false],
  ['without any hours', { workingDayModels: [{ day: 'Monday' }] }, denver('12:00'), true, true],
])('a special and a regular product %s', (_, schedule, now, special, regular) => {
  const visible = [true, false].map((flag) => isProductPosVisible({ ...schedule, special: flag }, [], { now }));
  expect(visible).toEqual([special, regular]);
});

test.each<[string, ListedProduct, boolean]>([
  ['an ordinary product', { categoryId: 2 }, true],
  ['in a closed category', { categoryId: 1 }, false],
  ['in an inactive category', { categoryModel: { id: 2, active: false } }, false],
  ['dine-in only', { dineInOnly: true }, false],
  ['stocked here', { productCannabis: { locationId: ' 5' } }, true],
  ['stocked elsewhere', { productCannabis: { locationId: 6 } }, false],
])('%s', (_, product, visible) => {
  const options = { now: denver('20:00'), timeZone: 'America/Denver', businessType: 'cannabis', savedLocationId: 5 };
  // Category 1 is listed twice and the first entry counts; the second has no hours and would leave
  // it open.
  expect(isProductPosVisible(product, [{ id: 1, ...lunch }, { id: 1 }], options)).toBe(visible);
});

test('the newest special on offer takes the place of the product that links to it', () => {
  const products: ListedProduct[] = [
    { id: 1, linkedSpecialProductIds: [10, '11'] },
    { id: 2 },
    { id: 10, special: true, ...open('9:00 AM', '8:00 PM') },
    { id: 11, special: true, ...lunch },
  ];
  const shownAt = (time: string) => filterProductsForPos(products, [], { now: denver(time) }).map(({ id }) => id);
  // At noon both specials are open and 11, the higher id, wins. At 18:00 only 10 is left, and at
  // 21:00 neither is, so product 1 returns.
  expect(['12:00', '18:00', '21:00'].map(shownAt)).toEqual([
    [2, 11],
    [2, 10],
    [1, 2],
  ]);
});

test('a product stands under the nearest group before its category', () => {
  const groupOf = (categoryId: number) =>
    resolveGroupCategoryIdForAllView({ categoryId }, new Set([2, 4]), [1, 2, 3, 4, 5]);
  // Category 5 goes back to group 4 and 3 to group 2. 0, 1 and the unlisted 9 have no group before
  // them and take the first, 2.
  expect([0, 1, 3, 4, 5, 9].map(groupOf)).toEqual([2, 2, 2, 4, 4, 2]);
  expect(resolveGroupCategoryIdForAllView({}, new Set(), [7])).toBe(7);
});
