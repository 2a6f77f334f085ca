import { expect, test } from 'vitest';
import {
  buildAddOnPayload,
  buildBundlePayload,
  buildDraftFromProduct,
  buildProductPriceSavePayload,
  buildProductSavePayload,
  type DealForm,
  moveSequencedItemToPosition,
  type PayloadResult,
  type ProductSaveInput,
} from '.';

const PLACE = { menuId: 8, categories: [{ id: 6, name: 'Teas' }] };
const JAR = { id: 4, name: 'Jar', priceTierId: 7, productCannabis: { barcode_id: 'B1', thc: 20, strain: 'Haze' } };

function payloadOf<Payload>(result: PayloadResult<Payload>): Payload {
  if (!result.ok) throw new Error(result.message);
  return result.payload;
}

const saved = (input: Partial<ProductSaveInput>) =>
  payloadOf(
    buildProductSavePayload({ ...buildDraftFromProduct(input.payload ?? { name: 'Tea' }, 6), ...PLACE, ...input }),
  );

const RECURRING = {
  preorderScheduleType: 'recurring',
  preorderRecurringPickupDay: '5th',
  kdsLeadMinutes: '30',
} as const;

test.each<[Partial<ProductSaveInput>, object]>([
  [
    { name: ' Tea ' },
    { name: 'Tea', type: 'PRODUCT', categoryId: 6, categoryModel: { id: 6, menuId: 8, name: 'Teas' } },
  ],
  [
    { basePrice: '4', freeItem: true, saleUnit: 'OZ' },
    { basePrice: 0, saleUnit: null },
  ],
  [
    { unitCost: ' ', explicitCardPrice: '0', menuNotePrice: '2' },
    { unitCost: null, explicitCardPrice: 0, menuNotePrice: null },
  ],
  [
    { ...RECURRING, preorderOnly: true },
    { preorderRecurringPickupDay: 5, preorderRecurringPickupMonth: null, kdsLeadMinutes: 30 },
  ],
  [RECURRING, { preorderRecurringPickupDay: null, kdsLeadMinutes: null }],
  [{ productAddOnList: [{ id: 2 }, '3', {}] }, { addOnIds: [2, 3] }],
])('a product with %j', (input, fields) => expect(saved(input)).toMatchObject(fields));

test('a new price keeps what the editor does not know, and leaves out what the service would not take back', () => {
  const group = {
    id: 1,
    maxIncludedToppings: 2,
    variantMappings: [],
    productVariants: [{ id: 5, variantMappings: [] }],
  };
  const product = {
    id: 4,
    name: 'Tea',
    sku: 'T1',
    medicalPrice: 0,
    variantMappings: [],
    productVariantGroups: [group],
  };
  const payload = payloadOf(buildProductPriceSavePayload({ ...PLACE, product, categoryId: 6, basePrice: '4.5' }));

  expect(payload).toMatchObject({ id: 4, sku: 'T1', basePrice: 4.5 });
  expect(payload.productVariantGroups).toEqual([
    { id: 1, special: false, maxIncludedToppings: null, pricePerExtraTopping: null, productVariants: [{ id: 5 }] },
  ]);
  expect(['medicalPrice', 'variantMappings', 'productAddOnList'].filter((field) => field in payload)).toEqual([]);
});

test('a cannabis product keeps its record and its tier, and never becomes merchandise', () => {
  expect(saved({ payload: JAR, isCannabis: true, cannabisThc: '', selectedPriceTierId: undefined })).toMatchObject({
    priceTierId: 7,
    priceTierUpdate: false,
    productCannabisModel: { barcodeId: 'B1', thc: null, strain: 'Haze' },
  });
  expect(saved({ payload: JAR, isCannabis: true, selectedPriceTierId: null })).toMatchObject({ priceTierUpdate: true });
  expect(() => saved({ payload: JAR, isCannabis: true, nonCannabisProduct: true })).toThrow('cannot be reclassified');
  expect(saved({ isCannabis: true, nonCannabisProduct: true, cannabisThc: '5' })).toMatchObject({
    cannabisClassification: 'MERCHANDISE',
    productCannabisModel: null,
  });
});

test('a form without its name, category or price is refused', () => {
  expect(() => saved({ name: ' ' })).toThrow('Product name is required.');
  expect(() => saved({ selectedCategoryId: 0 })).toThrow('Choose a category.');
  expect(() => payloadOf(buildAddOnPayload({ name: 'Egg', price: ' ', menuId: 8 }))).toThrow(
    'name and price are required',
  );
});

const deal = (form: Partial<DealForm>) => payloadOf(buildBundlePayload({ name: 'Trio', menuId: 8, ...form }));
const GROUP = { name: ' ', quantity: '3', unitPrice: '7.10', productIds: [4, '4', 0] };
const automatic = (...counts: number[]): Partial<DealForm> => ({
  groups: [GROUP],
  dealType: 'AUTOMATIC_QUANTITY',
  priceTiers: counts.map((minQuantity) => ({ minQuantity, unitPrice: '9' })),
});

test('deals are saved as rules, as slots at the group price, or as count prices', () => {
  const existing = {
    id: 2,
    pricingMode: 'SUM_MINUS_PERCENT' as const,
    discountBps: 1250,
    productRules: [{ productId: 4, maxQty: 3 }],
  };
  expect(deal({ existing, requiredQuantity: '2', productIds: [4, 5] })).toMatchObject({
    ...existing,
    productRules: [...existing.productRules, { productId: 5, minQty: 1, maxQty: 1 }],
  });
  expect(deal({ groups: [GROUP], productPrices: { 4: 10 } })).toMatchObject({
    requiredQuantity: 3,
    slots: [
      { name: 'Group 1', minSelections: 3, maxSelections: 3, options: [{ productId: 4, priceAdjustment: -2.9 }] },
    ],
  });
  expect(deal(automatic(5, 2))).toMatchObject({
    requiredQuantity: 1,
    onlineEnabled: true,
    priceTiers: [{ minQuantity: 2, unitPrice: 9 }, { minQuantity: 5 }],
    slots: [{ minSelections: 1, maxSelections: 9999 }],
  });
});

test.each<[Partial<DealForm>, string]>([
  [{ requiredQuantity: '2', fixedPrice: '' }, 'fixed price, and quantity are required'],
  [{ requiredQuantity: '2', pricingMode: 'SUM_MINUS_PERCENT', discountPercent: '101' }, 'between 0 and 100'],
  [{ groups: [] }, 'Name each group'],
  [{ groups: [{ ...GROUP, quantity: 1.5 }] }, 'Name each group'],
  [{ groups: [{ ...GROUP, unitPrice: '' }] }, 'Enter a valid deal price'],
  [automatic(3, 3), 'unique count prices'],
])('the deal %j is refused', (form, message) => expect(() => deal(form)).toThrow(message));

test.each([
  [3, 0, '3@1 2@2 1@3'],
  [2, 9, '3@1 1@2 2@3'],
  [9, 1, '2@4 3@7 1@none'],
])('moving item %d to place %d', (id, position, order) => {
  const items = [{ id: 1 }, { id: 2, sequence: 4 }, { id: 3, sequence: '7' }];
  const moved = moveSequencedItemToPosition(items, id, position);
  expect(moved.map((item) => `${item.id}@${item.sequence ?? 'none'}`).join(' ')).toBe(order);
});
