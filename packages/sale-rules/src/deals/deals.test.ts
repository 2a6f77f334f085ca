/*
 * Runs automatic quantity deals over cart and order lines and checks what each line then rings up,
 * how lines are split, and how prices come back when a deal ends. Helpers build a deal for one
 * product and lines of 4 a unit, and rung reduces the result to quantity and subtotal. Property
 * tests at the end try random quantities and deals for rules that must hold for all of them:
 * totals match, units are kept, and a second run changes nothing.
 */
import type { CartLineItem } from '@brivel/records';
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { addProductToCart, computeCartLineSubtotal, computeCartLineUnitPrice } from '../cart';
import { calculateCheckoutDraft } from '../checkout';
import { buildLegacyOrderPayload } from '../saved-order';
import { cartLine, centsOf } from '../testing/cart-lines';
import { applyAutomaticVolumePricing, restoreAutomaticVolumePrices, type DealLine, type VolumeDeal } from '.';

/**
 * Tiers are pairs of minimum quantity and price. What the price means depends on the mode: per
 * unit for VOLUME_TIER, for the whole minimum quantity for THRESHOLD_RATE.
 */
function deal(pricingMode: string, tiers: [number, number][], id = 12): VolumeDeal {
  return {
    id,
    dealType: 'AUTOMATIC_QUANTITY',
    pricingMode,
    priceTiers: tiers.map(([minQuantity, unitPrice]) => ({ minQuantity, unitPrice })),
    slots: [{ id: 1, options: [{ id: 2, productId: 1 }] }],
  };
}

const threeAtThree = deal('VOLUME_TIER', [[3, 3]]);
/**
 * Three for 10 makes each unit 10 / 3, also for units beyond the third.
 */
const threeForTen = deal('THRESHOLD_RATE', [[3, 10]]);
const linesOf = (quantities: number[], fields: Partial<CartLineItem> = {}) =>
  quantities.map((quantity, index) => cartLine({ lineId: `l${index}`, unitPrice: 4, quantity, ...fields }));
const rung = (lines: CartLineItem[]) => lines.map((line) => `${line.quantity}: ${computeCartLineSubtotal(line)}`);

// With a tier at 3, four units give three covered ones and one at 4, so the second line is split.
// Seven units with tiers at 2 and 5 leave two at the full 4, not at 3.5. Four units at three for
// 10 cost 13.33, shared as 6.67 and 6.66. The weights 0.7, 0.2 and 0.1 add up to slightly under 1
// in floating point and must still reach the tier.
test.each([
  ['a tier covers whole multiples', threeAtThree, [2, 2], ['2: 6', '1: 3', '1: 4']],
  [
    'the rest gets no lower tier',
    deal('VOLUME_TIER', [
      [2, 3.5],
      [5, 3],
    ]),
    [7],
    ['5: 15', '2: 8'],
  ],
  ['a threshold covers every unit', threeForTen, [2, 2], ['2: 6.67', '2: 6.66']],
  ['a threshold is not reached', threeForTen, [1, 1], ['1: 4', '1: 4']],
  [
    'weights reach a tier exactly',
    deal('VOLUME_TIER', [[1, 3]]),
    [0.7, 0.2, 0.1],
    ['0.7: 2.1', '0.2: 0.6', '0.1: 0.3'],
  ],
  [
    'half a cent over two weights goes up',
    deal('THRESHOLD_RATE', [[1, 3.5]]),
    [2.8, 3.15],
    ['2.8: 9.8', '3.15: 11.03'],
  ],
  ['a weight splits cleanly', threeAtThree, [3.3], ['3: 9', '0.3: 1.2']],
])('%s', (_, offered, quantities, expected) => {
  expect(rung(applyAutomaticVolumePricing(linesOf(quantities), [offered]))).toEqual(expected);
});

test('lines with options ring the deal to the cent too', () => {
  const lines = linesOf([1, 1, 1], { variants: [{ variantId: 5, name: 'Corn', price: 0.5 }] });
  // The option is charged on top: 10 + 3 * 0.5 = 11.5. Three times 3.83 would be a cent short, so
  // one line takes 3.84.
  expect(rung(applyAutomaticVolumePricing(lines, [threeForTen]))).toEqual(['1: 3.83', '1: 3.84', '1: 3.83']);
});

test.each<Partial<CartLineItem>>([
  { lineDiscount: { label: 'Promo', mode: 'percent', value: 5 } },
  { discountedLineTotal: 9 },
  { discountedUnitPrice: 3 },
  { marketingOfferCode: 'KQ-1' },
  { lineType: 'bundle_child', bundleId: 3, bundleGroupId: 'bundle-3-1' },
  { lineType: 'bundle_child' },
  { lineType: 'bundle_parent', unitPrice: 0 },
  { productId: 2 },
])('a line with %o is left alone and does not count', (fields) => {
  // Two ordinary units stay below the tier of 3; if the special line's three units counted, the
  // deal would apply. The same list must come back, not an equal copy.
  const lines = [...linesOf([2]), cartLine({ quantity: 3, ...fields })];
  expect(applyAutomaticVolumePricing(lines, [threeAtThree])).toBe(lines);
});

test('the lowest deal id takes the lines, and they get their prices back when it ends', () => {
  const lines = linesOf([3]);
  // Deal 4 is listed after deal 12 and still wins, so the order of the list does not decide.
  const priced = applyAutomaticVolumePricing(lines, [threeAtThree, deal('THRESHOLD_RATE', [[3, 10]], 4)]);
  expect(priced).toMatchObject([
    {
      bundleId: 4,
      bundleGroupId: 'auto-4',
      bundleSlotId: 1,
      bundleOptionId: 2,
      bundleQuotedTotal: 10,
      originalUnitPrice: 4,
    },
  ]);
  // With no automatic deal left, the run lifts the old pricing. The strict comparison also fails
  // on a leftover key that is merely undefined.
  expect(applyAutomaticVolumePricing(priced, [{ ...threeAtThree, dealType: 'BUNDLE' }])).toStrictEqual(lines);
  // A bundle id with no other bundle field is a leftover and is removed.
  expect(restoreAutomaticVolumePrices(linesOf([3], { bundleId: 9 }))).toStrictEqual(lines);
});

test('a deal that saves nothing covers nothing, and leaves its lines to a later one', () => {
  const lines = linesOf([4], { unitPrice: 6 });
  // Four units cost 24 on their own, so four for 30 would be dearer, and a tier price of 6 equals
  // the line's own price.
  const noSaving = [deal('THRESHOLD_RATE', [[4, 30]], 1), deal('VOLUME_TIER', [[4, 6]], 2)];
  expect(applyAutomaticVolumePricing(lines, noSaving)).toBe(lines);
  expect(rung(applyAutomaticVolumePricing(lines, [...noSaving, threeAtThree]))).toEqual(['3: 9', '1: 6']);
});

test('taps past a tier leave one remainder, which rejoins at the next tier unless it was changed', () => {
  const sixAtTwo = [deal('VOLUME_TIER', [[6, 2]])];
  const tap = (cart: CartLineItem[]) =>
    applyAutomaticVolumePricing(addProductToCart(cart, { id: 1, name: 'Taco', categoryId: 1, price: 3 }), sixAtTwo);
  // Eleven taps give six units at 2 and a remainder of five at 3. Each tap prices the cart that
  // the previous one left, so splitting and rejoining happen along the way.
  const eleven = Array.from({ length: 11 }).reduce<CartLineItem[]>(tap, []);
  expect(rung(eleven)).toEqual(['6: 12', '5: 15']);
  // The twelfth unit completes a second six. Cloning first shows that the remainder is recognised
  // by its data and not by object identity.
  expect(rung(tap(structuredClone(eleven)))).toEqual(['12: 24']);

  // A renamed remainder has to stay a line of its own. The new unit joins the covered line
  // instead, and all twelve still count together: 7 * 2 and 5 * 2.
  const renamed = eleven.map((line) => (line.bundleId ? line : { ...line, name: 'Taco for Ana' }));
  expect(rung(tap(renamed))).toEqual(['7: 14', '5: 10']);
});

test('a remainder is a new line with an id of its own', () => {
  // The second line already holds the id that the remainder would get, which forces the suffix -1.
  // The remainder must not carry originalOrderDetailId, as that belongs to the line it was split
  // from.
  const saved: DealLine[] = [
    { id: 7, lineId: 'a', productId: 1, qty: 4, unitPrice: 4, originalOrderDetailId: 70 },
    { id: '7:remainder-12', productId: 2, qty: 1, unitPrice: 1 },
  ];
  expect(applyAutomaticVolumePricing(saved, [threeAtThree])[1]).toStrictEqual({
    id: '7:remainder-12-1',
    lineId: 'a:remainder-12',
    productId: 1,
    qty: 1,
    unitPrice: 4,
    basePrice: 4,
  });
});

test('a threshold rate includes the variants that it names, and gives their charge back', () => {
  const variantSelections = [
    { variantId: 5, price: 0.5 },
    { variantId: 6, price: 1 },
  ];
  const lines: DealLine[] = [{ productId: 1, qty: 3, basePrice: 4, unitPrice: 5.5, variantSelections }];
  // Nine for three makes the base 3, and variant 5 is included, so only the charge of 1 for
  // variant 6 is added: 4. The adjustment of -0.5 records the waived charge. Restoring takes 4 - 3
  // + 0.5 = 1.5 as extras and adds them to the old base of 4, which gives 5.5 again.
  const priced = applyAutomaticVolumePricing(lines, [{ ...deal('THRESHOLD_RATE', [[3, 9]]), includedVariantIds: [5] }]);
  expect(priced).toMatchObject([{ unitPrice: 4, basePrice: 3, automaticRoundingAdjustment: -0.5 }]);
  expect(restoreAutomaticVolumePrices(priced)).toEqual(lines);
});

/**
 * Prices run from 0.50 to 30, so some of these deals save nothing and cover no line.
 */
const anyDeal = fc
  .tuple(
    fc.constantFrom('VOLUME_TIER', 'THRESHOLD_RATE'),
    fc.integer({ min: 1, max: 7 }),
    fc.integer({ min: 50, max: 3000 }),
  )
  .map(([mode, count, cents]) => deal(mode, [[count, cents / 100]]));
const anyQuantities = fc.array(fc.integer({ min: 1, max: 9 }), { minLength: 1, maxLength: 12 });

test("covered lines add up to the deal's total, no unit is lost, no price rises, and a dispensary can check out", () => {
  const sound = fc.property(anyQuantities, anyDeal, (quantities, offered) => {
    const lines = applyAutomaticVolumePricing(linesOf(quantities), [offered]);
    const covered = lines.filter((line) => line.bundleId);
    // When no line is covered, both sides are 0.
    expect(centsOf(...covered.map(computeCartLineSubtotal))).toBe(centsOf(covered[0]?.bundleQuotedTotal ?? 0));
    expect(centsOf(...lines.map((line) => line.quantity))).toBe(centsOf(...quantities));
    // Every unit cost 4 before the deal, so four times the quantity is the most that the cart may
    // cost.
    expect(centsOf(...lines.map(computeCartLineSubtotal))).toBeLessThanOrEqual(4 * centsOf(...quantities));
    // Remainders need line ids of their own, or two lines of the cart would share one.
    expect(new Set(lines.map((line) => line.lineId)).size).toBe(lines.length);

    // The order gets the computed unit price of each line, and each line must end up as one order
    // detail.
    const order = buildLegacyOrderPayload({
      businessType: 'cannabis',
      draft: calculateCheckoutDraft(lines, 0, 0),
      cart: lines.map((line) => ({ ...line, qty: line.quantity, unitPrice: computeCartLineUnitPrice(line) })),
      orderTypeId: 1,
      store: { id: 1, storeName: 'Shop' },
    });
    expect(order.orderDetails).toHaveLength(lines.length);
  });
  fc.assert(sound, { numRuns: 500 });
});

test('a second run gives the very same list back, also for weights and for prices that include options', () => {
  const cents = fc.integer({ min: 0, max: 999 });
  // The unit factors turn the counts into weights such as 0.35 or 2.1, and the extras are the part
  // of the unit price above the base price.
  const settles = fc.property(
    anyQuantities,
    fc.constantFrom(1, 0.1, 0.35),
    cents,
    cents,
    anyDeal,
    (counts, unit, base, extras, offered) => {
      const prices = { basePrice: base / 100, unitPrice: (base + extras) / 100 };
      const once = applyAutomaticVolumePricing(
        linesOf(
          counts.map((count) => count * unit),
          prices,
        ),
        [offered],
      );
      // Identity is checked, not equality: a rerun on priced lines has to recognise that nothing
      // changed and return the list it was given.
      expect(applyAutomaticVolumePricing(once, [offered])).toBe(once);
    },
  );
  fc.assert(settles, { numRuns: 1000 });
});
