/*
 * Covers request keys, the cart key, the feature rows for each business and the two prompt
 * helpers.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { cartLine } from '../testing/cart-lines';
import {
  formatCustomerFlagTitle,
  makeRequestKey,
  posPolicyFeatureRowsForBusiness,
  posSaleCartKey,
  validateLabelCopies,
} from '.';

// The first test removes the global `crypto`, and later tests would run without it if it were not
// restored.
afterEach(() => vi.unstubAllGlobals());

test('a request key is unique with or without a UUID source', () => {
  expect(makeRequestKey('lounge')).toMatch(/^[0-9a-f-]{36}$/);
  vi.stubGlobal('crypto', undefined);
  expect(makeRequestKey('lounge')).toMatch(/^lounge-\d+-[0-9a-z]+$/);
  // `crypto` is still missing here, so two keys made within one millisecond differ only by their
  // random part.
  expect(makeRequestKey()).not.toBe(makeRequestKey());
});

test("a sale's key holds products, quantities and prices, and no discounts", () => {
  const line = cartLine({ quantity: 3.501, unitPrice: 8.57, lineDiscount: { label: 'x', mode: 'fixed', value: 1 } });
  // Quantity is held in thousandths and price in cents: 3.501 becomes 3501 and 8.57 becomes 857.
  expect(posSaleCartKey([line])).toBe('[[1,3501,857]]');
});

test.each([
  [' Cannabis ', ['productTags', 'requireOpeningTillCount', 'perSalePin']],
  ['restaurant', ['requireOpeningTillCount', 'perSalePin']],
  ['retail', ['perSalePin']],
])('the features of %j', (business, expected) => {
  const keys = posPolicyFeatureRowsForBusiness(business).map((row) => row.key);
  // Narrowed to one row for each audience, so that other rows can be added without touching this
  // test.
  expect(keys.filter((key) => /productTags|Till|perSalePin/.test(key))).toEqual(expected);
});

test('prompt values', () => {
  expect(['3', 2.5, 0, 'many'].map(validateLabelCopies)).toEqual([3, null, null, null]);
  expect(formatCustomerFlagTitle('DO_NOT_SERVE')).toBe('Do Not Serve');
});
