import type { RldInventoryItem } from '@brivel/api';
import { describe, expect, test } from 'vitest';
import {
  applyRldLocalStock,
  assertRldImportedProductsVisible,
  countDistinctLiveRldInventoryProducts,
  formatRldUnmappedProductDeactivationNotice,
  recordRldLocalSale,
  scopeProductsForMobileRldInventory,
  selectCatalogProductsForLiveRldInventory,
  selectRldCatalogProductsForAdministration,
  type RldCatalogProduct,
} from '.';

const flower = (id: number, productCannabisModel: object, more = {}) => ({ id, productCannabisModel, ...more });
const ids = (products: RldCatalogProduct[]) => products.map(({ id }) => id);
const JAR = { inventoryId: 70, barCode: 'B7 ', availableQuantity: 4 };
const B7 = { barcodeId: 'b7' };

describe('matching', () => {
  test.each<[string, RldCatalogProduct[], RldInventoryItem[], number[]]>([
    ['barcode and id outrank the barcode', [flower(1, B7), flower(2, { ...B7, rldInventoryId: 70 })], [JAR], [2]],
    ['the barcode outranks the id', [flower(1, { rldInventoryId: '70' }), flower(2, B7)], [JAR], [2]],
    ['then the location', [flower(1, B7, { price: 5 }), flower(2, { ...B7, locationId: '12' })], [JAR], [2]],
    ['then a price', [flower(1, B7, { basePrice: 0, price: 5 }), flower(2, B7, { price: 5 })], [JAR], [2]],
    ['then the lower id', [flower(9, B7), flower(3, B7)], [JAR], [3]],
    ['one product for one package', [flower(1, B7), flower(2, B7)], [JAR, { ...JAR, inventoryId: 71 }], [1]],
    ['a product is taken once', [flower(1, { ...B7, rldInventoryId: 71 })], [JAR, { inventoryId: 71 }], [1]],
    ['a sold-out record matches nothing', [flower(1, B7)], [{ ...JAR, availableQuantity: '0' }], []],
    ['a record without a quantity matches', [flower(1, B7)], [{ barCode: 'B7' }], [1]],
    ['the store’s own 0 holds', [flower(1, { ...B7, storeAvailableQuantity: 0, rldAvailableQuantity: 4 })], [JAR], []],
    [
      'merchandise follows, if active',
      [{ id: 5, quantity: 0 }, { id: 6, active: false }, flower(1, B7)],
      [JAR],
      [1, 5],
    ],
  ])('%s', (_, products, inventory, expected) => {
    expect(ids(selectCatalogProductsForLiveRldInventory(products, inventory, 12))).toEqual(expected);
  });

  test('a product found by its barcode gets the inventory id on a copy, under the field that it came in', () => {
    const product = { id: 1, productCannabis: Object.freeze({ ...B7 }) };
    expect(selectCatalogProductsForLiveRldInventory([product], [JAR])).toEqual([
      { id: 1, productCannabis: { ...B7, rldInventoryId: 70, providerInventoryId: 70 } },
    ]);
  });

  test.each<[string, RldInventoryItem[] | undefined, number[]]>([
    ['without an inventory, what is mapped', undefined, [2, 5]],
    ['with nothing in stock, only merchandise', [], [5]],
    [
      'when only a repeated barcode’s id matches, that product',
      [
        { ...JAR, barCode: 'X' },
        { inventoryId: 'b7', barCode: 'X' },
      ],
      [1, 5],
    ],
    ['when nothing in stock matches, what is mapped', [{ ...JAR, barCode: 'X' }], [2, 5]],
  ])('the register shows, %s', (_, inventory, expected) => {
    const products = [flower(1, B7), flower(2, { complianceProfile: { providerInventoryId: '99' } }), { id: 5 }];
    expect(ids(scopeProductsForMobileRldInventory(products, inventory))).toEqual(expected);
  });

  test('managers edit their own location’s products', () => {
    const products = [
      flower(1, { locationId: 12 }),
      flower(2, {}, { active: false }),
      flower(3, { locationId: 13, rldInventoryId: 1 }),
      flower(4, { locationId: 'north' }),
      flower(5, { locationId: 'north', rldInventoryId: 1 }),
    ];
    expect(ids(selectRldCatalogProductsForAdministration(products, 12))).toEqual([1, 2, 5]);
    expect(ids(selectRldCatalogProductsForAdministration(products, null, { onlyActive: true }))).toEqual([1, 3, 4, 5]);
  });

  test('a package counts once, and only in stock', () => {
    expect(countDistinctLiveRldInventoryProducts([JAR, { ...JAR, barCode: 'b7' }, { inventoryId: 8 }])).toBe(1);
  });
});

describe('local stock', () => {
  test.each([
    [3, 5, 3],
    [7, 5, 5],
    [-2, 5, 0],
    [3, null, 3],
  ])('%d left here and %s at the service make %d', (quantity, stock, left) => {
    const [product] = applyRldLocalStock([flower(1, { rldAvailableQuantity: stock })], {
      1: { quantity, updatedAt: 0 },
    });
    expect(product).toEqual({
      id: 1,
      quantity: left,
      productCannabisModel: { rldAvailableQuantity: stock, storeAvailableQuantity: left },
    });
  });

  test('lines come off one after the other, never below 0, and an unknown product records nothing', () => {
    const before = Object.freeze({ 2: { quantity: 3, updatedAt: 1 } });
    const lines = [1, 1, 2, 2, 9].map((productId) => ({ productId, quantity: 2 }));
    expect(recordRldLocalSale(before, [{ id: 1, quantity: 10 }], lines, 50)).toEqual({
      1: { quantity: 6, updatedAt: 50 },
      2: { quantity: 0, updatedAt: 50 },
    });
  });

  test('1.1 g of 3.3 g leave all of the other 2.2 g to be sold', () => {
    const left = recordRldLocalSale({}, [{ id: 1, quantity: 3.3 }], [{ productId: 1, quantity: 1.1 }], 50);
    expect(left[1]?.quantity).toBe(2.2);
  });
});

describe('after an import', () => {
  const imported = (productName: string, productId?: number) => ({ productName, source: { productId } });

  test('only what belongs on the sales floor must be there', () => {
    const selections = [
      imported('A', 1),
      { ...imported('Back', 2), stockRoom: 'BACK_STOCK' },
      { productName: 'Empty', source: { availableQuantity: 0 } },
    ];
    expect(() => assertRldImportedProductsVisible(selections, [{ id: 1 }])).not.toThrow();
    expect(() => assertRldImportedProductsVisible(selections, [{ id: 1, releaseStatus: 'DRAFT' }])).toThrow(
      'Floor: A. ',
    );
    expect(() =>
      assertRldImportedProductsVisible(
        ['A', 'B', 'C', 'D'].map((name) => imported(name)),
        [],
      ),
    ).toThrow('Floor: A, B, C, …. Retry');
  });

  test.each([
    [1, /^1 cannabis product was /],
    [2.9, /^2 cannabis products were /],
    [-3, /^$/],
    ['many', /^$/],
  ])('the notice for %s deactivated products', (count, text) => {
    expect(formatRldUnmappedProductDeactivationNotice(count)).toMatch(text);
  });
});
