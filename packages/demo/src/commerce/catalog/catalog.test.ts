/*
 * These tests drive the catalog through request strings, as a screen would, and check the answers
 * against the seeded products. Where an edit matters, a later request reads the result back, which
 * shows that the change was stored and not just returned.
 */
import { expect, test } from 'vitest';
import { demoBusiness } from '../../testing/demo-business';

// The second row leaves 11 active products: at 5 a page that makes 3 pages, and index 2 holds only
// the eleventh. A size of -5 is raised to 1 and an index of -2 to 0. Search ignores case, and the
// plus sign stands for a space.
test.each([
  ['', { totalElements: 16, size: 20, first: true, last: true }],
  ['status=true&pageSize=5&pageIndex=2', { totalElements: 11, totalPages: 3, last: true, content: [{ id: 11 }] }],
  ['pageSize=-5&pageIndex=-2', { size: 1, number: 0, last: false }],
  ['search=PEAR+vape&categoryId=3', { content: [{ id: 5 }] }],
  ['search=vape&categoryId=1', { empty: true }],
])('the catalog page "%s"', (query, expected) => {
  expect(demoBusiness('cannabis').ask(`GET product/menu/1/paged?${query}`)).toMatchObject(expected);
});

test("the register's page is a plain list of what is on sale", () => {
  const { ids } = demoBusiness('cannabis');
  // The path gives size, then index: 10/1 skips ten of the 11 active products and leaves one.
  // Below, 2/1 with a category gives its third and fourth products.
  expect(ids('GET product/10/1?search=&menuId=1')).toEqual([11]);
  expect(ids('GET product/2/1?search=&menuId=1&categoryId=1&client=cashier')).toEqual([3, 7]);
  expect(ids('GET product/20/0?search=Vape&menuId=1')).toEqual([5, 6]);
});

test('a dish offers its preparations where the register looks for them', () => {
  expect(demoBusiness('restaurant').ask('GET product/1/pos-modifiers')).toMatchObject({
    modifierGraphIncluded: true,
    productVariantGroups: [{ productVariants: [{ defaultSelected: true }, { variantModel: { id: 2 } }] }],
  });
});

test('an update sets all prices from the base price, and keeps the id and the cannabis facts it does not name', () => {
  const { ask } = demoBusiness('cannabis');
  // The id in the body loses to the one in the path. The price 12.345 is rounded to cents, and the
  // barcode survives because the cannabis record is merged, not replaced.
  expect(ask('PUT product/update/2', { id: 9, basePrice: '12.345', productCannabisModel: { thc: 1 } })).toMatchObject({
    id: 2,
    price: 12.35,
    pricing: { cardPrice: 12.35 },
    productCannabisModel: { thc: 1, barcodeId: 'DEMO-RLD-2' },
  });
  // Without a base price in the body the prices are not derived again, so only the named field
  // changes.
  expect(ask('PUT product/update/3', { price: 5 })).toMatchObject({ price: 5, basePrice: 10 });
  expect(ask('PUT product/update/4', { productCannabisModel: null })).toMatchObject({
    productCannabisModel: { barcodeId: 'DEMO-RLD-4' },
  });
  expect(ask('GET product/99')).toBeNull();
  expect(() => ask('PUT product/update/99')).toThrow('Demo product was not found.');
});

test('tags are replaced by the known ones, in their own order', () => {
  const { ask, ids } = demoBusiness('cannabis');
  expect(ids('GET product-tags/products/5')).toEqual([2]);
  // The text "1" counts as a number, the unknown 9 is dropped, and the order sent does not matter.
  ask('PUT product-tags/products/5', { tagIds: [3, '1', 9] });
  expect(ids('GET product-tags/products/5')).toEqual([1, 3]);
});

test('a change of quantities reaches the product but not the sales that were made', () => {
  const { ask } = demoBusiness('cannabis');
  const changed = ask('PATCH product/1/cannabis-quantities', { availableQuantity: 40, cannabisQuantity: 2 });
  expect(changed).toMatchObject({ availableQuantity: 40, cannabisQuantity: 2, exceedsRldAvailability: true });
  // The package content stays at 1 although the cannabis quantity is now 2: this product has a
  // compliance profile, which protects that field.
  expect(ask('GET product/1')).toMatchObject({ quantity: 40, productCannabisModel: { rldPackageContentQuantity: 1 } });
  expect(ask('GET order/admin/1001')).toMatchObject({
    orderDetails: [{ productId: 1, productCannabisModel: { cannabisQuantity: 1 } }],
  });
});

test('a dish does not become cannabis by being read or saved back', () => {
  const { ask } = demoBusiness('restaurant');
  expect(ask('GET product/5/cannabis-quantities')).toMatchObject({ availableQuantity: null });
  // The body carries a null record, which must not be turned into an empty one.
  expect(ask('PUT product/update/5', ask('GET product/5'))).toMatchObject({ productCannabisModel: null });
});

test.each([
  ['DEMO-RLD-3', { status: 'MATCH', product: { id: 3 } }],
  [3, { status: 'MATCH', product: { id: 3 } }],
  ['nothing', { status: 'UNKNOWN', matchType: null, product: null }],
])('scanning %s', (code, expected) => {
  expect(demoBusiness('cannabis').ask('POST product/scan/resolve', { code })).toMatchObject(expected);
});
