import type { ProductDetail } from '@brivel/records';
import {
  computeCartLineUnitPrice,
  hasProductBlockedForOrderType,
  restoreAutomaticVolumePrices,
} from '@brivel/sale-rules';
import { expect, test } from 'vitest';
import { buildCartLineFromDetail, type LineConfiguration, repriceCannabisLineForQuantity } from '.';

const TIER = { id: 7, oneGram: 12, threeAndHalfGrams: 35, twentyEightGrams: 200 };
const FLOWER: ProductDetail = { id: 4, name: 'Flower', basePrice: 15, priceTierId: 7, priceTierModelList: [TIER] };

const NOTHING_CHOSEN = { quantity: 1, selectedVariants: new Map(), addonQuantities: new Map(), lineNote: ' ' };
const build = (product: ProductDetail, chosen: Partial<LineConfiguration> = {}) =>
  buildCartLineFromDetail({ ...NOTHING_CHOSEN, product, ...chosen });
const option = (id: number, more = {}) => ({ id, variantName: `Option ${id}`, variantPrice: 2, ...more });

test('a plain line has no empty options, add-ons or note, and an edit keeps its id', () => {
  const tea = { id: 4, name: 'Tea', basePrice: 3 };
  expect(build(tea, { existingLineId: '' })).toStrictEqual({
    lineId: expect.stringMatching(/^line_4_\d+_[0-9a-z]{5}$/),
    productId: 4,
    categoryId: 0,
    name: 'Tea',
    quantity: 1,
    unitPrice: 3,
    adultUseUnitPrice: 3,
    medicalUnitPrice: null,
    priceTierId: null,
    priceTier: null,
    saleUnit: null,
    lineType: 'product',
    basePrice: 3,
    productCannabisModel: null,
  });
  expect(build(tea, { existingLineId: 'a', lineNote: ' hot ' })).toMatchObject({ lineId: 'a', lineNote: 'hot' });
});

test.each<[string, Partial<ProductDetail>, Partial<LineConfiguration>, number]>([
  ['5 g at the rate of 3.5 g', {}, { quantity: 5, priceTier: null }, 10],
  ['an ounce at the rate of 28 g', { saleUnit: 'Ounces' }, {}, 202.49659375],
  ['a loaded tier before the embedded one', {}, { priceTier: { oneGram: 9 } }, 9],
  ['a weight below every step at the base price', {}, { quantity: 2, priceTier: { sevenGrams: 60 } }, 15],
  ['the base price when the embedded tier is another', { priceTierId: 8 }, {}, 15],
])('charges %s', (_, product, chosen, price) => {
  expect(build({ ...FLOWER, ...product }, chosen).unitPrice).toBeCloseTo(price, 8);
});

test('a line knows the orders that its product may be sold in, as the shelf may show others by then', () => {
  const restricted = { id: 4, dineInOnly: true, allowedOrderTypeIds: [1, 3] };
  expect(hasProductBlockedForOrderType([build(restricted)], [], 2, true)).toBe(true);
  expect(hasProductBlockedForOrderType([build({ ...restricted, allowedOrderTypeIds: [] })], [], 1, false)).toBe(true);
});

test('toppings are counted over all groups, and the dropped ones take no included place', () => {
  const special = { id: 1, special: true, maxIncludedToppings: 3, pricePerExtraTopping: 0.75 };
  const pizza = { id: 4, basePrice: 10, productVariantGroups: [{ id: 3, active: false }, special, { id: 2 }] };
  const selectedVariants: LineConfiguration['selectedVariants'] = new Map([
    [3, [option(30)]],
    [2, [option(20, { variantModel: { id: 21, active: false } }), option(22), option(23, { active: false })]],
    [1, [option(10), option(11), option(99, { variantModel: { id: 12 } }), option(13)]],
  ]);
  const prices = (product: ProductDetail) =>
    build(product, { selectedVariants }).variants?.map(({ variantId, price }) => `${variantId}: ${price}`);

  expect(prices(pizza)).toEqual(['22: 0', '10: 0', '11: 0', '12: 0.75', '13: 0.75']);
  expect(prices({ id: 4 })).toEqual(['30: 2', '22: 2', '10: 2', '11: 2', '12: 2', '13: 2']);
});

test('only add-ons that the product offers reach the line, and the ticket charges each once', () => {
  const productAddOnList = [1, 2, 3].map((id) => ({ id, addOnName: 'Egg', addOnPrice: 1.5, active: id !== 2 }));
  const addonQuantities = new Map([1, 2, 3, 9].map((id) => [id, id === 3 ? 0 : 2]));
  const selectedVariants = new Map([[1, option(5)]]);
  const line = build({ id: 4, basePrice: 10, productAddOnList }, { addonQuantities, selectedVariants });
  expect(line.addons).toEqual([{ addonId: 1, name: 'Egg', unitPrice: 1.5, quantity: 2 }]);
  expect(computeCartLineUnitPrice(line)).toBe(15);
});

test("a regulator item's line has the regulator's name and its facts under the generic fields", () => {
  const productCannabis = { rldInventoryId: 5, rldProductName: 'Blue Haze', rldBarCode: 'B1' };
  expect(build({ id: 4, name: 'RLD Product 5', productCannabis })).toMatchObject({
    name: 'Blue Haze',
    productCannabisModel: { barcodeId: 'B1', providerInventoryId: 5 },
  });
});

test('a medical price that came as text is one', () => {
  expect(build(Object.assign({ ...FLOWER }, { medicalPrice: '8' })).medicalUnitPrice).toBe(8);
});

test.each([
  ['ADULT_USE', 8, 10],
  ['MEDICAL', 8, 8],
  ['MEDICAL', null, 10],
] as const)('a new weight sold as %s with a medical price of %s costs %d', (mode, medicalPrice, price) => {
  const line = build({ ...FLOWER, medicalPrice });
  expect(repriceCannabisLineForQuantity({ line, quantity: 4, mode })).toMatchObject({
    quantity: 4,
    unitPrice: price,
    basePrice: price,
    adultUseUnitPrice: 10,
    medicalUnitPrice: medicalPrice,
  });
});

test('a deal that lifts after a change of weight leaves the price of the new step, not the old', () => {
  const deal = { unitPrice: 9, basePrice: 9, originalUnitPrice: 10, bundleId: 2, bundleGroupId: 'auto-2' };
  const line = { ...build(FLOWER, { quantity: 4 }), ...deal };
  const lighter = repriceCannabisLineForQuantity({ line, product: FLOWER, quantity: 2, mode: 'ADULT_USE' });
  expect(restoreAutomaticVolumePrices([lighter])).toMatchObject([{ unitPrice: 12 }]);

  const untiered = { ...line, priceTier: null };
  const kept = repriceCannabisLineForQuantity({ line: untiered, quantity: 2, mode: 'MEDICAL' });
  expect(kept).toEqual({ ...untiered, quantity: 2 });
});
