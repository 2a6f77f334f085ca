/*
 * Checks the menu text and the product list of one tenant's register. The table reads the copy of
 * each product twice, with and without prices, and the later tests show that the same calls leave
 * other tenants alone. Products are matched by id or category, so the numbers in the cases matter.
 */
import { expect, test } from 'vitest';
import { restaurantMenuProductCopy, velmarPosCatalogProducts, type MenuCopyProduct } from '.';

/**
 * Written with outer spaces and mixed case, so each case also shows that this spelling is
 * accepted.
 */
const TENANT = ' Ravevurevovedo_Brivel ';

// Each row gives a title, a product, then subtitle and upgrade note with prices and the same pair
// without. In the first row the note's price of 6 wins over the +$5.00 in the description. In the
// fourth plate-like text, "(+ more*" would be a broken regular expression if it were used
// unescaped. The combo adds 9.99 and 2.01 to get $12.00, not the $11.00 that its description
// states.
test.each<[string, MenuCopyProduct, string[], string[]]>([
  [
    'a package whose description repeats its note',
    {
      id: 100088,
      menuNote: 'Make 4 of 8 tacos quesabirria',
      menuNotePrice: 6,
      shortDescription: 'Eight tacos. Optional upgrade: make 4 of 8 tacos quesabirria (+$5.00 total) (no consommé).',
    },
    ['Eight tacos', 'Make 4 of 8 tacos quesabirria +$6.00 total (no consommé)'],
    ['Eight tacos', 'Make 4 of 8 tacos quesabirria (no consommé)'],
  ],
  [
    'a package note that says total itself',
    { id: 5, categoryModel: { id: 1288 }, menuNote: 'Quesabirria, 4 tacos total', menuNotePrice: 6 },
    ['', 'Quesabirria, 4 tacos total +$6.00'],
    ['', 'Quesabirria, 4 tacos total'],
  ],
  [
    'a plate whose note looks like a pattern',
    {
      id: 5,
      categoryId: 1280,
      menuNote: 'Cheese (+ more*',
      shortDescription: 'Rice. Asada +$0.50 per taco · Cheese (+ more* for $1',
    },
    ['Rice. Asada +$0.50 per taco', 'Cheese (+ more*'],
    ['Rice', 'Cheese (+ more*'],
  ],
  [
    'the agua fresca offer',
    { id: 1470, menuNote: 'add a  agua fresca', menuNotePrice: 2.5 },
    ['', 'Add an Agua Fresca for $2.50'],
    ['', 'Add an Agua Fresca'],
  ],
  [
    'pineapple among the plates',
    { id: 100069, categoryId: 1280, menuNote: 'ADD pineapple', menuNotePrice: 1, shortDescription: 'Pork' },
    ['', 'Add pineapple +$1.00'],
    ['', 'Add pineapple'],
  ],
  [
    'a combo',
    {
      id: 18981,
      menuNote: 'Agua fresca',
      menuNotePrice: 2.01,
      cashPrice: 9.99,
      basePrice: 1,
      shortDescription: 'Torta. With agua fresca: $11.00. Meat upgrades extra.',
    },
    ['Torta', 'With agua fresca from $12.00'],
    ['Torta', 'Agua fresca available'],
  ],
])('%s', (_, product, withPrices, withoutPrices) => {
  // A product without copy gives two undefined values here, which match no row, so a null result
  // fails the case.
  const read = (showPrices: boolean) => {
    const copy = restaurantMenuProductCopy(TENANT, 1, product, { showPrices });
    return [copy?.subtitle, copy?.upgradeNote];
  };
  expect([read(true), read(false)]).toEqual([withPrices, withoutPrices]);
});

// Product 1470 has copy in the table above, so its two cases differ from that one just by store or
// tenant. The first case has the right store and tenant but an id and category without copy.
test('other products, stores and tenants have no copy', () => {
  expect(restaurantMenuProductCopy(TENANT, 1, { id: 5, categoryId: 7 })).toBeNull();
  expect(restaurantMenuProductCopy(TENANT, 2, { id: 1470 })).toBeNull();
  expect(restaurantMenuProductCopy('other', 1, { id: 1470 })).toBeNull();
});

// Product 100071 is dropped in both of the tenant's categories. Product 59354 moves to the front
// in category 1283 but keeps its place in category 7, and the other products stay in their given
// order.
test("the tenant's register hides some products and features one", () => {
  const products = [3, 100071, 2, 59354].map((id) => ({ id }));
  const listed = (tenant: string, categoryId: number) =>
    velmarPosCatalogProducts(products, tenant, 1, categoryId).map(({ id }) => id);
  expect(listed(TENANT, 1283)).toEqual([59354, 3, 2]);
  expect(listed(TENANT, 7)).toEqual([3, 2, 59354]);
  expect(listed('other', 1283)).toEqual([3, 100071, 2, 59354]);
});
