/*
 * Exercises bundles through the folder's public exports, from raw row to parsed bundle, picker
 * rows, labels and offline quote. Most cases start from a raw row, so they depend on the parser's
 * defaults as well as on the function under test. The shared products, slots and tiers below are
 * used across the groups, and changing one shifts expected keys and amounts in several tests.
 */
import { describe, expect, test } from 'vitest';
import {
  assertBundlePickerBudget,
  buildBundleChoiceRows,
  bundleChoiceDetail,
  bundlePricingLabel,
  bundleQuoteSelections,
  bundleSelectionsAreComplete,
  parseBundleRow,
  quoteBundleOffline,
  type ParsedBundle,
} from '.';

/**
 * Fails loudly when a row is refused, so a test can't go on with null. The default id 9 also shows
 * up as `productId` when a row has no product rules.
 */
function bundleOf(row: object): ParsedBundle {
  const bundle = parseBundleRow({ id: 9, ...row });
  if (!bundle) throw new Error('The bundle did not parse.');
  return bundle;
}

/**
 * Only products 1 and 2 are eligible through category 20. Product 3 is inactive, and product 4 has
 * its category in `categoryId`, which eligibility doesn't read.
 */
const products = [
  { id: 1, basePrice: 4, categoryModel: { id: 20 } },
  { id: 2, basePrice: 3, categoryModel: { id: 20 } },
  { id: 3, basePrice: 1, categoryModel: { id: 20 }, active: false },
  { id: 4, basePrice: 2, categoryId: 20 },
];
const tacos = { categoryRules: [{ categoryId: 20 }] };
/**
 * The first slot needs one taco and allows two, each at 1 extra. The second is an optional pair of
 * product 4. Neither slot has an id, so they get 1 and 2.
 */
const slots = [
  { name: 'Taco', maxSelections: 2, options: [{ categoryId: 20, priceAdjustment: 1 }] },
  { minSelections: 0, options: [{ id: 7, productId: 4, quantity: 2 }] },
];
/**
 * Takes untyped pairs so that tests can pass text, null or negative values as the service might.
 */
const tiers = (...pairs: unknown[][]) => pairs.map(([minQuantity, unitPrice]) => ({ minQuantity, unitPrice }));

describe('parsing', () => {
  // The last case adds up over slots: 128 rows plus the default 1 of an empty slot make 129. The
  // case before it shows that bad slot counts are refused for an automatic deal too.
  test.each([
    { id: 0 },
    { requiredQuantity: 2.5 },
    { requiredQuantity: 129 },
    { slots: [null] },
    { slots: [{ minSelections: 2, maxSelections: 1 }], dealType: 'AUTOMATIC_QUANTITY' },
    { slots: [{ maxSelections: 128 }, {}] },
  ])('%j is unusable', (row) => expect(parseBundleRow({ id: 9, ...row })).toBeNull());

  // These rows parse, with values corrected or entries dropped. Of the six tiers two remain: 2.9
  // is floored to 2, text prices become numbers, and the result is sorted by minimum.
  test.each([
    [
      { pricingMode: 'other', discountBps: 12_000 },
      { name: 'Bundle', productId: 9, pricingMode: 'FIXED', discountBps: 10_000 },
    ],
    [{ dealType: 'automatic_quantity', requiredQuantity: 129 }, { dealType: 'AUTOMATIC_QUANTITY' }],
    [{ slots: [{ minSelections: 128 }] }, { slots: [{ id: 1, name: 'Choice 1', maxSelections: 128, options: [] }] }],
    [
      { productRules: [{}, { productId: '4' }], includedVariantIds: ['5', 0, 1.5] },
      { productId: 4, includedVariantIds: [5] },
    ],
    [
      { priceTiers: tiers([6, 1], [2.9, '2'], [0, 1], [3, -1], [4, null], ['x', 1]) },
      { priceTiers: tiers([2, 2], [6, 1]) },
    ],
  ])('%j', (row, expected) => expect(bundleOf(row)).toMatchObject(expected));
});

describe('the picker', () => {
  test('without slots, every item is chosen from all eligible products', () => {
    // Without slots each required item gets its own row, and each row offers the same products.
    const rows = buildBundleChoiceRows(bundleOf({ ...tacos, requiredQuantity: 2 }), products);
    expect(rows.map((row) => [row.label, ...row.choices.map(({ key }) => key)])).toEqual([
      ['Item 1', 'legacy-0-1', 'legacy-0-2'],
      ['Item 2', 'legacy-1-1', 'legacy-1-2'],
    ]);
  });

  test('a slot has a row for each pick, and only the required ones must be filled', () => {
    // The optional second slot still gets a row, and only the first of the two taco rows is
    // required.
    const rows = buildBundleChoiceRows(bundleOf({ slots }), products);
    expect(rows.map((row) => [row.key, row.label, row.required, ...row.choices.map(({ key }) => key)])).toEqual([
      ['slot-1-0', 'Taco 1', true, '1-1-1', '1-1-2'],
      ['slot-1-1', 'Taco 2', false, '1-1-1', '1-1-2'],
      ['slot-2-0', 'Choice 2', false, '2-7-4'],
    ]);
    // A null pick on an optional row is left out of the quote's selections and doesn't make the
    // picks incomplete.
    const picks = { 'slot-1-0': rows[0]?.choices[1], 'slot-1-1': null };
    expect(bundleQuoteSelections(rows, picks)).toEqual([{ slotId: 1, optionId: 1, productId: 2, quantity: 1 }]);
    expect([picks, {}].map((chosen) => bundleSelectionsAreComplete(rows, chosen))).toEqual([true, false]);
    // A picker without rows does not count as complete, even though nothing is left to fill.
    expect(bundleSelectionsAreComplete([], {})).toBe(false);
  });

  test('it is refused before it grows too large', () => {
    // Ids start at 0, and every product falls in category 20.
    const many = (length: number) => Array.from({ length }, (_, id) => ({ id, categoryModel: { id: 20 } }));
    const half = { maxSelections: 64, options: [{ categoryId: 20 }] };
    // Both bundles lay out 128 rows. With 128 products that makes 16,384 choices, exactly the
    // limit; one more product makes 16,512. The second bundle shows that the choices of separate
    // slots are added together.
    for (const bundle of [bundleOf({ ...tacos, requiredQuantity: 128 }), bundleOf({ slots: [half, half] })]) {
      expect(buildBundleChoiceRows(bundle, many(128))).toHaveLength(128);
      expect(() => buildBundleChoiceRows(bundle, many(129))).toThrow('too many product choices');
    }
    // The first slot alone passes 128 rows, which ends the count before the second slot's negative
    // minimum is looked at, so the message is about the limit.
    const tooMany = [
      { minSelections: 1, maxSelections: 129 },
      { minSelections: -1, maxSelections: 0 },
    ];
    expect(() => assertBundlePickerBudget({ requiredQuantity: 1, slots: tooMany })).toThrow('at most 128 item');
  });

  test.each([
    [{ pricingMode: 'VOLUME_TIER', priceTiers: tiers([3, 2], [6, 1.75]) }, '3 for $6.00 · 6 for $10.50'],
    [{ pricingMode: 'THRESHOLD_RATE', priceTiers: tiers([3, 10]) }, '3 for $10.00'],
    [{ pricingMode: 'SUM_MINUS_PERCENT', discountBps: 1250 }, 'Component subtotal less 12.50%'],
    [{ fixedPrice: 20 }, 'Fixed bundle price $20.00'],
  ])('the label of %j', (row, label) => expect(bundlePricingLabel(bundleOf(row))).toBe(label));

  test('the detail of a choice', () => {
    expect(bundleChoiceDetail({ quantity: 2, priceAdjustment: -0.5 })).toBe('× 2 · -$0.50');
    expect(bundleChoiceDetail({ quantity: 1, priceAdjustment: 0 })).toBe('');
  });
});

describe('a quote on the device', () => {
  // Five of product 1 at 4 each give the component subtotal of 20 used below.
  const five = [{ productId: 1, quantity: 5 }];
  const fiveTacos = { ...tacos, requiredQuantity: 5 };
  const taco = { slotId: 1, optionId: 1, productId: 1, quantity: 1 };
  const sodas = { slotId: 2, optionId: 7, productId: 4, quantity: 2 };

  // A fixed price of 25 above the subtotal gives a discount of 0, not -5. The threshold case
  // charges 10 for 3, so five cost 16.67. In the volume case the later of two equal tiers wins,
  // giving 5 × 3 = 15. With slots, the taco costs 4 + 1 and the pair 2 × 2, which makes 9.
  test.each([
    [{ ...fiveTacos, fixedPrice: 25 }, five, [25, 20, 0]],
    [{ ...fiveTacos, pricingMode: 'SUM_MINUS_PERCENT', discountBps: 1500 }, five, [17, 20, 3]],
    [{ ...fiveTacos, pricingMode: 'THRESHOLD_RATE', priceTiers: tiers([3, 10], [6, 18]) }, five, [16.67, 20, 3.33]],
    [{ ...fiveTacos, pricingMode: 'VOLUME_TIER', priceTiers: tiers([3, 3.5], [3, 3]) }, five, [15, 20, 5]],
    [{ slots, fixedPrice: 7.5 }, [taco, sodas], [7.5, 9, 1.5]],
  ])('total, components and discount (%#)', (row, items, expected) => {
    const quote = quoteBundleOffline(bundleOf(row), items, products);
    expect([quote.total, quote.componentSubtotal, quote.discount]).toEqual(expected);
  });

  // Each case passes the checks that come before the one it names. Product 4 is eligible through
  // the second slot, yet the taco option doesn't cover it. The discount of 12.5 gets through
  // parsing, which clamps but doesn't round, and is refused when priced.
  test.each([
    [tacos, [], 'Choose the bundle items.'],
    [tacos, [{ productId: 1, quantity: 0 }], 'Invalid bundle quantity.'],
    [tacos, [{ productId: 3, quantity: 1 }], 'unavailable in the prepared menu'],
    [tacos, five, 'Choose exactly 1 bundle items.'],
    [{ slots }, [{ ...taco, productId: 4 }], 'does not match its prepared slot'],
    [{ slots }, [taco, { ...sodas, quantity: 1 }], 'does not match its prepared slot'],
    [{ slots }, [sodas], 'Complete the selections for Taco.'],
    [{ ...fiveTacos, pricingMode: 'VOLUME_TIER', priceTiers: tiers([6, 1]) }, five, 'No prepared count price'],
    [{ ...fiveTacos, pricingMode: 'SUM_MINUS_PERCENT', discountBps: 12.5 }, five, 'Invalid bundle discount.'],
  ])('is refused (%#)', (row, items, words) => {
    expect(() => quoteBundleOffline(bundleOf(row), items, products)).toThrow(words);
  });
});
