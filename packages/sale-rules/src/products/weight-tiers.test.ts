/*
 * Checks how a weight picks its price step and per-unit rate, when a product goes on the scale,
 * and which products a menu board accepts.
 */
import { expect, test } from 'vitest';
import { isMenuBoardProductEligible, weightTierForQuantity, withWeightTierScale } from '.';

/**
 * The zero leaves 14 g without a price, so 20 g falls back to the 7 g step at 55 / 7 = 7.857143.
 */
const tier = { oneGram: 10, threeAndHalfGrams: 30, sevenGrams: 55, fourteenGrams: 0 };

// A quarter ounce is about 7.09 g and pays 55 / 7 × 28.349523125 per ounce. An unknown unit such
// as kg counts as grams, and 3.4999999995 reaches 3.5 only through ARITHMETIC_NOISE.
test.each([
  [0.5, 'G', '1g', 10],
  [3.49, 'kg', '1g', 10],
  [3.4999999995, 'G', '3.5g', 8.571429],
  [20, null, '7g', 7.857143],
  [0.25, ' ounces ', '7g', 222.746253],
  [0.001, 'lbs', '1g', 4535.9237],
])('%d %s pays the rate of %s', (quantity, unit, label, unitPrice) => {
  expect(weightTierForQuantity(tier, quantity, unit)).toMatchObject({ label, unitPrice: expect.closeTo(unitPrice, 5) });
});

test('no step applies to no weight, a retired tier, or less than the lightest priced step', () => {
  expect(weightTierForQuantity(tier, 0)).toBeNull();
  expect(weightTierForQuantity({ ...tier, active: false }, 5)).toBeNull();
  expect(weightTierForQuantity({ threeAndHalfGrams: 30 }, 2)).toBeNull();
});

test('weight prices put a product on the scale, unless it says otherwise', () => {
  const product = { saleUnit: 'pound' };
  expect(withWeightTierScale(product, tier)).toEqual({ saleUnit: 'LB', soldByWeight: true });
  expect(withWeightTierScale({ soldByWeight: false }, tier).soldByWeight).toBe(false);
  // With no priced step the very same object comes back, not a copy.
  expect(withWeightTierScale(product, { oneGram: 0 })).toBe(product);
});

test("a dispensary's menu board shows only what has some price", () => {
  const products = [
    { basePrice: 0 },
    { cardPrice: 5 },
    { priceTiers: [tier] },
    { priceTiers: [{ ...tier, active: false }] },
  ];
  expect(products.map((product) => isMenuBoardProductEligible(product, 'cannabis'))).toEqual([
    false,
    true,
    true,
    false,
  ]);
  expect(isMenuBoardProductEligible({}, 'restaurant')).toBe(true);
});
