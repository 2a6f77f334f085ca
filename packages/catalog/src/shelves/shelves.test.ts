import type { CartLineType } from '@brivel/records';
import { POS_CATEGORY_NEEDS_PRICE } from '@brivel/sale-rules';
import { expect, test } from 'vitest';
import { mapProducts } from '../start-data';
import {
  applyCompletedSaleToCatalogProducts,
  type CatalogPageOptions,
  filterAndPageCatalogProducts,
  groupCatalogProductsByAddedDate,
  hasNativeProductsNeedingPrice,
  mobileCartLocalStockViolation,
  productNeedsPrice,
  resetEmptyNeedsPriceCategory,
  sortCatalogProducts,
} from '.';

const ids = (products: readonly { id: number }[]) => products.map(({ id }) => id);
const line = (quantity: number, lineType: CartLineType = 'product') => ({ productId: 1, quantity, lineType });
const stocked = (rldAvailableQuantity: number | null) => [{ id: 1, productCannabis: { rldAvailableQuantity } }];

test.each([
  [{}, true],
  [{ pricing: { cashPrice: 0 }, basePrice: 12 }, true],
  [{ cashPrice: '', basePrice: 12 }, true],
  [{ cashPrice: null, basePrice: 12 }, false],
  [{ freeItem: true }, false],
  [{ active: false }, false],
  [{ stockRoom: 'BACK_STOCK' }, false],
])('%j needs a price: %s', (product, needs) => expect(productNeedsPrice(product)).toBe(needs));

test('the category of unpriced products is left once its last one has a price, and only then', () => {
  const snapshot = { initialProducts: mapProducts([{ id: 1 }]) };
  const priced = mapProducts([{ id: 1, basePrice: 5 }]);
  const ticket = { activeCategoryId: POS_CATEGORY_NEEDS_PRICE, pageIndex: 2 };
  const elsewhere = { activeCategoryId: 6, pageIndex: 2 };

  expect(resetEmptyNeedsPriceCategory(ticket, snapshot, [])).toBe(ticket);
  expect(resetEmptyNeedsPriceCategory(ticket, snapshot, priced)).toEqual({ activeCategoryId: null, pageIndex: 0 });
  expect(resetEmptyNeedsPriceCategory(elsewhere, snapshot, priced)).toBe(elsewhere);
  expect(hasNativeProductsNeedingPrice({ ...snapshot, initialProductsComplete: true }, priced)).toBe(true);
  expect(hasNativeProductsNeedingPrice(null, mapProducts(stocked(0)))).toBe(false);
});

test("products are grouped by the day in the store's zone, the undated ones last", () => {
  const evening = Date.parse('2026-03-10T02:00:00Z');
  const dates = ['soon', '2026-03-09T20:00:00Z', String(evening), evening, 0, 1e17];
  const products = dates.map((createdDate, id) => ({ id, createdDate }));
  const days = (zone: string) =>
    groupCatalogProductsByAddedDate(products, zone).map((group) => `${group.key}: ${ids(group.products).join()}`);

  expect(days('America/Denver')).toEqual(['2026-03-09: 2,3,1', 'unknown: 0,4,5']);
  expect(days('UTC')).toEqual(['2026-03-10: 2,3', '2026-03-09: 1', 'unknown: 0,4,5']);
  expect(days('No/Where')).toEqual(days(''));
});

test.each([
  ['two lines that exceed it together', 4, [line(3), line(2)], true],
  ['all of it, in weights that add up inexactly', 3.3, [line(1.1), line(2.2)], false],
  ["a bundle's parent", 4, [line(9, 'bundle_parent')], false],
  ['unknown stock', null, [line(9)], false],
  ['negative stock', -2, [line(1)], true],
  ['negative stock that is not in the cart', -2, [], false],
])('stock against %s', (_, stock, cart, refused) => {
  expect(mobileCartLocalStockViolation(stocked(stock), cart) !== null).toBe(refused);
});

test('a sale lowers cannabis stock, never below 0, and leaves any other list the very same', () => {
  const left = (sold: number) => applyCompletedSaleToCatalogProducts(stocked(5), [line(sold)]);
  expect(left(2)).toEqual([{ id: 1, productCannabis: { rldAvailableQuantity: 5, storeAvailableQuantity: 3 } }]);
  expect(left(7)).toMatchObject([{ productCannabis: { storeAvailableQuantity: 0 } }]);

  const counted = [{ id: 1, quantity: 5, productCannabisModel: {} }];
  expect(applyCompletedSaleToCatalogProducts(counted, [line(2)])).toEqual([{ ...counted[0], quantity: 3 }]);
  const shirts = [{ id: 1, quantity: 5 }];
  expect(applyCompletedSaleToCatalogProducts(shirts, [line(2)])).toBe(shirts);
});

const SHELF = mapProducts([
  { id: 1, name: 'Tea', categoryId: 6, basePrice: 2, active: false },
  { id: 2, name: 'Green tea', categoryId: 6, createdDate: 100 },
  { id: 3, name: 'Mug', shortDescription: 'For TEA', categoryId: 7, basePrice: 2 },
  { id: 4, name: 'Jar', basePrice: 2, productCannabisModel: { rldBarCode: 'AB12', rldAvailableQuantity: 0 } },
  { id: 5, name: 'Jar', createdDate: 200, productCannabisModel: { rldBarCode: 'AB13' } },
]);

test.each<[Partial<CatalogPageOptions>, number[]]>([
  [{}, [2, 3]],
  [{ pageIndex: 1, categoryId: -1 }, [5]],
  [{ categoryId: 6 }, [2]],
  [{ search: ' TEA ' }, [2, 3]],
  [{ search: 'ab1' }, [5]],
  [{ search: 'mugfor' }, []],
  [{ categoryId: POS_CATEGORY_NEEDS_PRICE }, [5, 2]],
])('a page of two for %j is cut after filtering', (options, found) => {
  expect(ids(filterAndPageCatalogProducts(SHELF, { pageIndex: 0, pageSize: 2, ...options }))).toEqual(found);
});

test("names sort by their numbers and without case, the regulator's name first", () => {
  const named = ['Item 10', 'apple', 'Item 2', 'Apple'].map((name, id) => ({ id, name }));
  const products = [...named, { id: 4, name: 'Zed', productCannabis: { rldProductName: ' Berry' } }];
  expect(ids(sortCatalogProducts(products, true))).toEqual([1, 3, 4, 2, 0]);
  expect(sortCatalogProducts(products, false)).toEqual(products);
});
