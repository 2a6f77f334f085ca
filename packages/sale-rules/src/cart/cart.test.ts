/*
 * Checks what a cart line costs and how a cart changes when products, options, quantities,
 * discounts and bundles come in. The pricing tables feed one line through the gross and net
 * calculations, while the later tests pass whole carts to the change functions and compare the
 * list that comes back. Clock and random source are passed in where an id is compared, so whole
 * ids can be written out. The sample options and discounts are shared by the tests, which relies
 * on the functions not altering their input.
 */
import type { CartLineItem, LineDiscount } from '@brivel/records';
import { describe, expect, test } from 'vitest';
import { cartLine } from '../testing/cart-lines';
import {
  addConfiguredCartLine,
  addProductToCart,
  allocateBundleUnitPrices,
  buildBundleParentChildLines,
  calculateCartLinePricing,
  computeCartItemCount,
  computeCartLineGrossSubtotal,
  computeCartLineSubtotal,
  createCartLineItem,
  createCustomKeypadLine,
  deepCopyCartLineItem,
  replaceConfiguredCartLine,
  updateCartLineDiscount,
  updateCartLineQuantity,
} from '.';

/**
 * In base 36, 0.5 is "0.i", so the random part of an id is "i" padded with zeros to the length
 * asked for: five characters give i0000.
 */
const ids = { now: () => 1700, random: () => 0.5 };
const taco = { id: 1, name: 'Taco', categoryId: 1, price: 10 };
const cheese = { variantId: 5, name: 'Cheese', price: 1.5 };
const salsa = { addonId: 6, name: 'Salsa', unitPrice: 0.25, quantity: 2 };
const percent = (value: number): LineDiscount => ({ label: 'Promo', mode: 'percent', value });
const fixed = (value: number, perUnit = false): LineDiscount => ({ label: 'Promo', mode: 'fixed', value, perUnit });
/**
 * The value 1 is deliberately out of step with the prices used below: a penny price is worked out
 * anew from the line's current unit price.
 */
const stalePenny: LineDiscount = { label: 'Penny price', mode: 'fixed', value: 1, perUnit: true };

describe('pricing', () => {
  // Expected values are net, discount amount and discounted unit price. For 15 percent off 29.97
  // the discount rounds to 4.50, which leaves 25.47, or 8.49 a unit. A discount of 0.004 rounds to
  // nothing, so the unit price stays null rather than 10.
  test.each([
    ['the net is the rounded unit price times the quantity', 10, fixed(1), [29.01, 0.99, 9.67]],
    ['a percentage', 9.99, percent(15), [25.47, 4.5, 8.49]],
    ['more than the price off each unit', 10, fixed(12, true), [0, 30, 0]],
    ['more than 100 percent', 10, percent(150), [0, 30, 0]],
    ['a negative discount is none', 10, fixed(-1), [30, 0, null]],
    ['less than half a cent is none', 10, fixed(0.004), [30, 0, null]],
  ])('three units: %s', (_, unitPrice, lineDiscount, expected) => {
    const pricing = calculateCartLinePricing({ unitPrice, qty: 3, lineDiscount });
    expect([pricing.net, pricing.discountAmount, pricing.discountedUnitPrice]).toEqual(expected);
  });

  // Expected values are gross, then net, for two units. In the first row the base price replaces
  // the unit price of 99: 10 + 1.50 + 2 × 0.25 is 12 a unit, 24 in all. Stored prices change the
  // net but not the gross, and a stored unit price is read before a stored total: 4 × 2 gives 8,
  // not 1. For the penny price, 12.50 + 1.50 makes 14 a unit and one cent is left of each.
  test.each<[string, Partial<CartLineItem>, number, number]>([
    ['options add to the base price', { unitPrice: 99, basePrice: 10, variants: [cheese], addons: [salsa] }, 24, 24],
    ['an add-on of quantity 0 counts once', { addons: [{ ...salsa, quantity: 0 }] }, 20.5, 20.5],
    ['a keypad line ignores options', { lineType: 'custom', variants: [cheese] }, 20, 20],
    [
      'a bundle child costs its share',
      { lineType: 'bundle_child', allocatedUnitPrice: 3.6, variants: [cheese] },
      7.2,
      7.2,
    ],
    ['a bundle parent costs its fixed price', { lineType: 'bundle_parent', bundleFixedPrice: 15 }, 15, 15],
    [
      'a stored unit price outranks all',
      { discountedUnitPrice: 4, discountedLineTotal: 1, lineDiscount: percent(1) },
      20,
      8,
    ],
    ['a stored total outranks the discount', { discountedLineTotal: 7, lineDiscount: percent(50) }, 20, 7],
    ['a penny price follows the options', { unitPrice: 12.5, variants: [cheese], lineDiscount: stalePenny }, 28, 0.02],
    ['a penny price never makes a line free', { unitPrice: 0.01, lineDiscount: stalePenny }, 0.02, 0.02],
  ])('two units: %s', (_, fields, gross, net) => {
    const line = cartLine({ quantity: 2, ...fields });
    expect([computeCartLineGrossSubtotal(line), computeCartLineSubtotal(line)]).toEqual([gross, net]);
  });
});

describe('adding', () => {
  test('a new line takes both cannabis prices and the record under either name', () => {
    // The record comes in as productCannabis and must leave as productCannabisModel.
    const product = { ...taco, medicalPrice: 8, productCannabis: { thc: 20 } };
    expect(createCartLineItem(product, ids)).toStrictEqual({
      ...cartLine({ lineId: 'line_1_1700_i0000' }),
      dineInOnly: false,
      adultUseUnitPrice: 10,
      medicalUnitPrice: 8,
      productCannabisModel: { thc: 20 },
    });
    // 1.005 is held in binary as slightly less, so plain rounding of 100.49… cents would give
    // 1.00; the line must ring 1.01.
    expect(createCustomKeypadLine(1.005, undefined, ids)).toMatchObject({
      lineId: 'custom_1700_i0000',
      productId: 0,
      name: 'Keypad Product',
      unitPrice: 1.01,
      cannabisClassification: 'MERCHANDISE',
    });
    expect(addConfiguredCartLine([], cartLine({ lineId: '' }), ids)[0]?.lineId).toBe('line_1700_i000000');
  });

  test('a second tap raises the first plain line only, and leaves the old cart alone', () => {
    // The first line has an add-on and so isn't plain. Of the two plain lines that follow, the
    // earlier one takes the unit.
    const cart = [cartLine({ addons: [salsa] }), cartLine({ lineId: 'b' }), cartLine({ lineId: 'c' })];
    expect(addProductToCart(cart, taco).map((line) => line.quantity)).toEqual([1, 2, 1]);
    expect(cart.map((line) => line.quantity)).toEqual([1, 1, 1]);
  });

  // Each row makes the existing line differ from a plain one in some way that merging would lose
  // or spread to the new unit. The two zeros matter: a stored price of 0 still counts as a stored
  // price, so a truthiness check would wrongly merge them.
  test.each<Partial<CartLineItem>>([
    { variants: [cheese] },
    { lineNote: 'No onion' },
    { unitPrice: 8 },
    { medicalUnitPrice: 9 },
    { lineDiscount: percent(10) },
    { discountedUnitPrice: 0 },
    { discountedLineTotal: 0 },
    { lineType: 'bundle_child' },
    { marketingOfferCode: 'KQ-1', unitPrice: 1 },
  ])('a new unit gets its own line beside %o', (fields) => {
    expect(addProductToCart([cartLine(fields)], taco)).toMatchObject([fields, { quantity: 1, unitPrice: 10 }]);
  });
});

describe('changing', () => {
  test('an edit keeps the id, the discount and the regulated mark', () => {
    // The new options bring the unit to 11.50, so the penny discount becomes 11.49 in place of the
    // stored 1. The old line's record outweighs the edit's claim to be merchandise.
    const old = cartLine({ lineDiscount: stalePenny, productCannabisModel: { thc: 20 } });
    const edited = cartLine({ lineId: 'new', variants: [cheese], cannabisClassification: 'MERCHANDISE' });
    expect(replaceConfiguredCartLine([old], 'a', edited)).toMatchObject([
      { lineId: 'a', cannabisClassification: 'REGULATED', lineDiscount: { label: 'Penny price', value: 11.49 } },
    ]);
  });

  test('a step leaves a weight without binary noise', () => {
    // In floating point 4.1 - 1 is 3.0999999999999996, and the match is exact, so the result must
    // have been tidied.
    expect(updateCartLineQuantity([cartLine({ quantity: 4.1 })], 'a', -1)).toMatchObject([{ quantity: 3.1 }]);
    expect(addProductToCart([cartLine({ quantity: 1.14 })], taco)).toMatchObject([{ quantity: 2.14 }]);
  });

  test('a stored total grows with the quantity, and a line at 0 goes', () => {
    // 9 for three units is 3 each, so a fourth brings the total to 12. Left at 9, the stored total
    // would give the added unit away, because it outranks the computed price.
    const cart = [cartLine({ quantity: 3, discountedLineTotal: 9 })];
    expect(updateCartLineQuantity(cart, 'a', 1)).toMatchObject([{ discountedUnitPrice: 3, discountedLineTotal: 12 }]);
    expect(updateCartLineQuantity(cart, 'a', -3)).toEqual([]);
  });

  test('removing a discount removes the stored prices with it', () => {
    const cart = [cartLine({ lineDiscount: percent(10), discountedUnitPrice: 9, discountedLineTotal: 9 })];
    // Strict equality also tells a missing key from one set to undefined, so the three fields must
    // be gone altogether.
    expect(updateCartLineDiscount(cart, 'a')).toStrictEqual([cartLine()]);
  });

  test('a deep copy shares no option with its line', () => {
    const copy = deepCopyCartLineItem(cartLine({ variants: [cheese] }));
    expect(copy).toStrictEqual(cartLine({ variants: [cheese] }));
    // Equal contents alone would also pass for a shared object, hence the separate check on
    // identity.
    expect(copy.variants?.[0]).not.toBe(cheese);
  });
});

test("a bundle's price is divided per unit, and only its children are counted", () => {
  // The soda's quantity of 0 counts as 1, which makes three units: 10 / 3 rounds to 3.33 each. The
  // item count is likewise 2 + 1, without the parent.
  const children = [
    { productId: 1, name: 'Taco', quantity: 2 },
    { productId: 2, name: 'Soda', quantity: 0 },
  ];
  const lines = buildBundleParentChildLines(9, 'Combo', 10, children, ids);
  expect(lines).toMatchObject([
    { lineId: 'bundle_9_1700_i0000', bundleFixedPrice: 10 },
    { lineId: 'bundle_9_1700_i0000_c0_i00', parentLineId: 'bundle_9_1700_i0000', allocatedUnitPrice: 3.33 },
    { quantity: 1, allocatedUnitPrice: 3.33 },
  ]);
  expect(computeCartItemCount(lines)).toBe(3);
  // These shares cover a child's whole quantity, so the two tacos get 2 × 3.33 = 6.66.
  expect(allocateBundleUnitPrices(children, 10)).toEqual([6.66, 3.33]);
});
