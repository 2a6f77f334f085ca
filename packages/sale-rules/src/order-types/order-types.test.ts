/*
 * Runs the order type rules through the package's index, as a caller would import them. Tables
 * feed in order types, product restrictions and phone numbers, and the rows sit mostly at the
 * edges where two rules disagree or a limit is just passed. Nothing is shared between the tests
 * except constants.
 */
import { expect, test } from 'vitest';
import * as rules from '.';

/**
 * The keys are the words used in the expected texts below, and their order here is the order in
 * which those texts must list them.
 */
const TESTS = {
  dineIn: rules.isDineInOrderType,
  kiosk: rules.isKioskNoCustomerDetailsOrderType,
  phonePickup: rules.isPhonePickupOrderType,
  phoneOrder: rules.isPosPhoneOrderType,
  preorder: rules.isPreorderOrderType,
  name: rules.requiresCustomerNameForOrderType,
  phone: rules.requiresCustomerPhoneForOrderType,
};

// A kind overrides the name for dine-in but not for phone pickup, so "RETAIL" with the name "Phone
// Pickup" still needs a name and phone. "iPhone Pickup" contains "phone" yet is no phone order,
// because that rule wants a whole word. Of these rules only the phone order one reads `label`
// directly.
test.each([
  [{ type: '', orderTypeName: 'dine-in' }, 'dineIn name'],
  [{ kind: 'RETAIL', type: 'Dine In' }, ''],
  [{ kind: 'RETAIL', type: 'Phone Pickup' }, 'phonePickup name phone'],
  [{ kind: ' kiosk_drive_thru', type: 'Phone Pickup' }, 'kiosk phonePickup'],
  [{ kind: 'PHONE_DELIVERY' }, 'phoneOrder'],
  [{ type: 'iPhone Pickup' }, 'phonePickup name phone'],
  [{ label: 'By phone' }, 'phoneOrder'],
  [{ type: 'Kiosk Drive Through' }, 'kiosk'],
  [{ type: 'Drive Thru' }, 'name'],
  [{ type: 'To-Go' }, 'name'],
  [{ type: 'Uber Eats' }, 'name'],
  [{ type: 'Pre-Order' }, 'preorder name phone'],
  [{ type: 'Preorder Pickup' }, ''],
  [rules.orderTypeReference({ id: 1, rawType: '', label: 'Dine In', active: true }), 'dineIn name'],
  [null, ''],
])('%j is: %s', (orderType, expected) => {
  const held = Object.entries(TESTS).filter(([, holds]) => holds(orderType));
  expect(held.map(([name]) => name).join(' ')).toBe(expected);
});

test('a shop is offered its retail type, else its only active one', () => {
  // The retail type is inactive and has a leading space: it is still offered, since the name is
  // trimmed and `active` counts only when no retail type exists.
  const [dineIn, toGo, retail] = [{ type: 'Dine In' }, { type: 'To Go' }, { type: ' Retail', active: false }];
  expect(rules.modifyOrderTypesForPos('Retail', [dineIn, retail])).toEqual([retail]);
  expect(rules.modifyOrderTypesForPos('cannabis', [dineIn, { ...toGo, active: false }])).toEqual([dineIn]);
  expect(rules.modifyOrderTypesForPos('cannabis', [dineIn, toGo])).toEqual([]);
  expect(rules.modifyOrderTypesForPos('restaurant', [dineIn, retail])).toEqual([dineIn, retail]);
});

test.each([
  ['a list decides alone', { dineInOnly: true, allowedOrderTypeIds: [2] }, 2, false, false],
  ['a list needs an order type', { allowedOrderTypeIds: [2] }, null, true, true],
  ['dine-in only, to go', { dineInOnly: true, allowedOrderTypeIds: [] }, 2, false, true],
  ['dine-in only, at a table', { dineInOnly: true }, null, true, false],
])('on the line or on its product: %s', (_, restriction, orderTypeId, dineIn, blocked) => {
  // The same restriction is put first on the line, then on its catalog product, because either one
  // alone must block the sale.
  const line = { productId: 1 };
  expect(rules.hasProductBlockedForOrderType([{ ...line, ...restriction }], [], orderTypeId, dineIn)).toBe(blocked);
  expect(rules.hasProductBlockedForOrderType([line], [{ id: 1, ...restriction }], orderTypeId, dineIn)).toBe(blocked);
});

// Padding to 33 characters passes the limit of 32 although only ten digits remain. A leading 1 is
// dropped only before ten more digits, so "1052468013" keeps it and fails as an area code. The
// placeholders cover 555 in both places, one repeated digit, runs up and down that wrap around
// (7890123, 3210987) and a repeated pair.
test.each([
  [' ', 'phone number for this phone order'],
  ['505+2468013', '10-digit'],
  ['5052468013'.padStart(33, '-'), '10-digit'],
  ['25052468013', 'valid US-format'],
  ['1052468013', 'valid US-format'],
  ['5051468013', 'valid US-format'],
  ...['5552468013', '5055558013', '5057777777', '5057890123', '5053210987', '2424242424'].map((phone) => [
    phone,
    'placeholder',
  ]),
])('the phone number %j is refused', (phone, words) => {
  expect(rules.validatePhoneOrderMobile(phone)).toEqual({ normalized: null, error: expect.stringContaining(words) });
});

test('a phone order needs a saved guest', () => {
  const guest = { id: '7', phoneNumber: '+1 (505) 246.80-13' };
  expect(rules.phoneOrderCustomerContact(guest)).toEqual({ customerId: 7, normalized: '+15052468013', error: null });
  // An anonymous guest is turned away before the id is read, so even a valid id yields no
  // customer.
  expect(rules.phoneOrderCustomerContact({ ...guest, guestSelection: 'ANONYMOUS' }).customerId).toBeNull();
  expect(rules.phoneOrderCustomerContact({ ...guest, id: 0 }).error).toContain('Select or add');
});
