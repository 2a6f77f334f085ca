/*
 * Checks that a line of an earlier order is either rebuilt in full from today's product or refused
 * with null. One taco and one past line restore without trouble, and each row changes the product
 * or the line to show a single rule. The clock is passed in, so the snooze cases don't depend on
 * when the tests run.
 */
import { expect, test } from 'vitest';
import { restoreHistorySelections } from '.';

const NOW = Date.parse('2026-07-04T12:00Z');
/**
 * Ends an hour after `NOW`, so it is still in force.
 */
const snoozed = { snoozeActiveUntil: '2026-07-04T13:00Z' };
const corn = { id: 5, name: 'Corn', price: 0.5 };
const flour = { id: 6, name: 'Flour', defaultSelected: true };
const salsa = { id: 7, name: 'Salsa', price: 0.25 };
const tortilla = { id: 1, productVariants: [corn, flour] };
/**
 * Puts variant 5 in two groups, so its id alone no longer tells which group was meant.
 */
const twice = [tortilla, { id: 2, minSelections: 0, productVariants: [corn] }];
const taco = {
  id: 1,
  basePrice: 4,
  discountPercentage: 10,
  productVariantGroups: [tortilla],
  productAddOnList: [salsa],
};
const past = { orderDetailsVariantModels: [{ childVariantId: 5 }], addOns: [{ addonId: 7, quantity: 2 }] };

/**
 * The merge is shallow: an override replaces a whole list, and an explicit `undefined` removes the
 * taco's own.
 */
const restore = (product: object, line: object, quantity = 1) =>
  restoreHistorySelections({ ...taco, ...product }, { ...past, ...line }, quantity, NOW);

test("an earlier line comes back at today's prices", () => {
  // The base is 4 less 10%, or 3.6. Corn adds 0.5 and two salsas add 0.25 each, undiscounted,
  // which makes 4.6.
  expect(restore({}, { productMessage: 'Hot' })).toEqual({
    basePrice: 3.6,
    unitPrice: 4.6,
    variantSelections: [{ groupId: 1, variantId: 5, name: 'Corn', price: 0.5, defaultSelected: false }],
    addonSelections: [{ addonId: 7, name: 'Salsa', price: 0.25, quantity: 2 }],
    lineNote: 'Hot',
  });
});

// The weight price of 10 replaces the base of 4 and is discounted as well, giving 9. A base of 0
// is accepted here because the item is marked free; the same price without that mark is refused
// below.
test.each([
  ['with the defaults when it had no variants', {}, { variants: [] }, { variantSelections: [{ variantId: 6 }] }],
  [
    'when its group id settles a doubt',
    { productVariantGroups: twice },
    { variants: [{ variantId: 5, groupId: 1 }] },
    { unitPrice: 4.6 },
  ],
  [
    'after a snooze has ended',
    { productAddOnList: [{ ...salsa, snoozeActiveUntil: '2026-07-04T11:00Z' }] },
    {},
    { unitPrice: 4.6 },
  ],
  [
    'past an inactive add-on group',
    { productAddOnGroups: [{ id: 1, active: false, minSelections: 2 }] },
    {},
    { unitPrice: 4.6 },
  ],
  ['at its weight price', { priceTierModelList: [{ id: 3, oneGram: 10 }] }, {}, { basePrice: 9 }],
  ['as a free item', { basePrice: 0, freeItem: true }, {}, { basePrice: 0 }],
])('it is restored %s', (_, product, line, expected) => expect(restore(product, line)).toMatchObject(expected));

// The result is null rather than a partial line. That holds even where the earlier line chose
// nothing, as with a required group whose sole variant is snoozed, or a default add-on that is.
test.each([
  ['options that were not verified', { __historyGraphUnverified: true }, {}],
  ['options that were not loaded', { productVariantGroups: undefined }, { variants: [] }],
  ['options that went missing', { productVariantGroups: [], variantsCount: 2 }, { variants: [] }],
  [
    'a required group with nothing left',
    { productVariantGroups: [{ id: 1, productVariants: [{ ...corn, ...snoozed }] }] },
    { variants: [] },
  ],
  [
    'a snoozed variant',
    { productVariantGroups: [{ id: 1, productVariants: [{ variantModel: { ...corn, ...snoozed } }, flour] }] },
    {},
  ],
  ['a variant that is now in two groups', { productVariantGroups: twice }, {}],
  [
    'a repeated variant',
    { productVariantGroups: [{ ...tortilla, multiSelected: true }] },
    { variants: [{ variantId: 5 }, { variantId: 5 }] },
  ],
  ['a repeated add-on', {}, { addOns: [{ addonId: 7 }, { addOnId: 7 }] }],
  ['half an add-on', {}, { addOns: [{ addonId: 7, quantity: 0.5 }] }],
  ['a snoozed default add-on', { productAddOnList: [{ ...salsa, ...snoozed, defaultSelected: true }] }, { addOns: [] }],
  ['too few add-ons', { productAddOnGroups: [{ id: 1, minSelections: 2, productAddOns: [salsa] }] }, {}],
  ['a retired tier', { priceTierModel: { id: 3, active: false } }, {}],
  ['a missing tier', { priceTierId: 3 }, {}],
  ['a missing price', { basePrice: 0 }, {}],
  ['a line of a bundle', {}, { bundleId: 2 }],
])('it is refused for %s', (_, product, line) => expect(restore(product, line)).toBeNull());

// The product and the line are the ones that restore above, so the quantity of 0 is what refuses
// it.
test('it is refused without a quantity', () => expect(restore({}, {}, 0)).toBeNull());
