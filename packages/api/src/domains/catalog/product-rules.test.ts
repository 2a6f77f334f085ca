import { expect, test } from 'vitest';
import { buildBulkModifyProductPriceRequest, bulkProductPriceConfirmationMessage } from './bulk-price';
import {
  normalizeBulkUpdateCannabisProductsRequest,
  normalizeCannabisQuantityUpdateRequest,
  type BulkUpdateCannabisProductsRequest,
} from './cannabis-requests';
import { productPriceTierId } from './product-editor';
import { serializeCatalogProductUpdatePayload } from './product-update-payload';

const audit = { reason: ' Recount ', requestKey: ' k ' };
const bulk = { productIds: [3], storeId: 1, ...audit };

test('only real calendar dates are converted, and never in the record that was passed in', () => {
  const product = (model: unknown, cannabis: unknown) =>
    Object.freeze({
      productCannabisModel: Object.freeze({ expirationDate: model }),
      productCannabis: { expirationDate: cannabis },
    });
  const midnight = new Date(2024, 2, 5).getTime();
  expect(serializeCatalogProductUpdatePayload(product(' 2024-03-05 ', '2024-03-05'))).toEqual(
    product(midnight, midnight),
  );
  const unconvertible = product('2024-02-30', '5/3/2024');
  expect(serializeCatalogProductUpdatePayload(unconvertible)).toBe(unconvertible);
});

test.each([
  [{ availableQuantity: '0' }, { availableQuantity: 0, reason: 'Recount', requestKey: 'k' }],
  [{}, null],
  [{ cannabisQuantity: 0 }, null],
  [{ availableQuantity: -1 }, null],
  [{ cannabisQuantity: '7', availableQuantity: '' }, null],
  [{ availableQuantity: 1, reason: 'x'.repeat(161) }, null],
  [{ availableQuantity: 1, requestKey: ' ' }, null],
])('a quantity request (%#)', (fields, expected) => {
  expect(normalizeCannabisQuantityUpdateRequest({ ...audit, ...fields })).toStrictEqual(expected);
});

test.each<[string, Partial<BulkUpdateCannabisProductsRequest>]>([
  ['nothing to change', { compliance: {} }],
  ['no real product', { productIds: [0, -1, 2.5], basePrice: 1 }],
  ['a price that is no number', { medicalPrice: 'abc' }],
  ['a blank price', { basePrice: ' ' }],
  ['an empty package', { compliance: { cannabisQuantity: '0' } }],
  ['a blank date', { basePrice: 1, compliance: { expirationDate: ' ' } }],
  ['strain tag 0', { strainTagId: 0 }],
])('a bulk request with %s is refused', (_, fields) => {
  expect(normalizeBulkUpdateCannabisProductsRequest({ ...bulk, ...fields })).toBeNull();
});

test('a bulk request keeps nulls that clear a field and drops fields that it may not set', () => {
  const compliance = { thc: '0', strain: ' Haze ', expirationDate: null, inventoryId: 'x' };
  expect(
    normalizeBulkUpdateCannabisProductsRequest({ ...bulk, productIds: [3, 3, 0], medicalPrice: null, compliance }),
  ).toStrictEqual({
    productIds: [3],
    storeId: 1,
    medicalPrice: null,
    compliance: { thc: 0, strain: 'Haze', expirationDate: null },
    reason: 'Recount',
    requestKey: 'k',
  });
});

test('a price is always set in dollars, and changed in the unit that was chosen', () => {
  const set = { mode: 'SET', unit: 'PERCENT', value: '4.5', reason: 'Sale' } as const;
  const raise = { ...set, mode: 'INCREASE', value: 10 } as const;
  expect(buildBulkModifyProductPriceRequest([3, 3, 0], 1, set, 'k')).toStrictEqual({
    productIds: [3],
    storeId: 1,
    priceType: 'SET',
    fixedPrice: 4.5,
    reason: 'Sale',
    requestKey: 'k',
  });
  expect(buildBulkModifyProductPriceRequest([3], 1, raise, 'k')).toMatchObject({ percentagePrice: 10 });
  expect(buildBulkModifyProductPriceRequest([3], 1, { ...set, value: -1 }, 'k')).toBeNull();
  expect(buildBulkModifyProductPriceRequest([3], 1, { ...set, value: '' }, 'k')).toBeNull();
  expect(bulkProductPriceConfirmationMessage(1, set)).toBe('Set 1 product price to $4.50.');
  expect(bulkProductPriceConfirmationMessage(3, raise)).toBe('Increase 3 product prices by 10%.');
});

test("a product's own tier id outranks its tier list, also when it says none", () => {
  const priceTierModelList = [{ id: 4 }];
  const products = [
    { priceTierId: '7', priceTierModelList },
    { priceTierModelList },
    { priceTierId: 0, priceTierModelList },
    null,
  ];
  expect(products.map(productPriceTierId)).toEqual([7, 4, null, null]);
});
