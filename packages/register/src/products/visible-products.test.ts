import { settle } from '@brivel/api/testing';
import { mapProducts } from '@brivel/catalog';
import { expect, test } from 'vitest';
import { menuProduct, openRegister } from '../testing';

const REGULAR = ['Taco', 'Soft taco', 'Burrito'];
const CLOSED = [{ day: 'Monday', workingHoursModel: { openingHour: '', closingHour: '', offHours: true } }];

/** The tacos' page, while their specials stand in a category of their own. */
async function openTacos(special: object = {}, lunch: object = { workingDayModels: CLOSED }, businessType?: string) {
  const productCannabisModel = { barcodeId: 'a' };
  const linked = { linkedSpecialProductIds: [7, 8], productCannabisModel };
  const menu = mapProducts([
    { ...menuProduct(1, 'Taco', 9.5, 1), ...linked },
    { ...menuProduct(2, 'Soft taco', 9.5, 1), ...linked },
    { ...menuProduct(3, 'Burrito', 12, 1), productCannabisModel },
    { ...menuProduct(7, 'Lunch taco', 4, 2), special: true, productCannabisModel, ...lunch },
    { ...menuProduct(8, '$3 taco', 3, 2), special: true, productCannabisModel, ...special },
  ]);
  const opened = await openRegister({ businessType });
  const { core } = opened;
  const { snapshot } = core.getState();
  core.setState({ snapshot: snapshot && { ...snapshot, initialProducts: menu }, products: menu.slice(0, 3) });
  return { ...opened, menu, shelf: () => core.getVisibleProducts().map(({ name }) => name) };
}

test('a special takes the place of its products on their own page too, once, and can be sold from there', async () => {
  const { actions, core, menu, shelf, state } = await openTacos();
  expect(shelf()).toEqual(['$3 taco', 'Burrito']);
  await actions.onSelectProduct(8);
  expect(state()).toMatchObject({ error: null, productDetail: { record: { id: 8 } } });
  core.setProducts(menu);
  expect(shelf()).toEqual(['Burrito', '$3 taco']);
});

test('a special that another register switched off gives its place back at the first tap', async () => {
  const { actions, service, shelf, state } = await openTacos();
  service.script['GET product/8/pos-detail'] = { id: 8, name: '$3 taco', basePrice: 3, active: false };
  // The page that is read anew doesn't bring the special, which has a category of its own.
  service.script['GET product/25/0'] = [{ ...menuProduct(1, 'Taco', 9.5, 1), linkedSpecialProductIds: [8] }];
  await actions.onSelectProduct(8);
  await settle();
  expect(shelf()).toEqual(['Taco']);
  await actions.onSelectProduct(1);
  expect(state()).toMatchObject({ error: null, productDetail: { record: { id: 1 } } });
});

test('with two specials on, a product that has the older one alone gives way to that', async () => {
  const { core, menu, shelf } = await openTacos({}, {});
  core.setProducts(
    menu.slice(0, 3).map((product) => (product.id === 2 ? { ...product, linkedSpecialProductIds: [7] } : product)),
  );
  expect(shelf()).toEqual(['$3 taco', 'Lunch taco', 'Burrito']);
});

test('in a dispensary a special on another page, which may be for patients alone, hides no package', async () => {
  const { shelf } = await openTacos({}, {}, 'cannabis');
  expect(shelf()).toEqual(REGULAR);
});

test.each([
  ['is on, here and now', {}, ['$3 taco', 'Burrito']],
  ['is over', { workingDayModels: CLOSED }, REGULAR],
  ['is for dine-in only', { dineInOnly: true }, REGULAR],
  ['has run out for today', { snoozeActiveUntil: Date.now() + 3_600_000 }, REGULAR],
  ['belongs to a category that is off', { categoryModel: { id: 9, active: false } }, REGULAR],
  ['is sold out', { productCannabisModel: { barcodeId: 'a', remainingQuantity: 0 } }, REGULAR],
  ['is stocked in another room', { productCannabisModel: { barcodeId: 'b' } }, REGULAR],
])('a shelf whose special %s', async (_, special, shown) => {
  const { core, register, shelf } = await openTacos(special);
  core.changeTicket({ selectedOrderTypeId: 2 });
  register.setOptions({ lockedCannabisRoomType: 'consumption', allowedCannabisInventory: [{ barCode: 'A' }] });
  expect(shelf()).toEqual(shown);
});

const PACKAGE = { rldInventoryId: 70, barcodeId: '1A40' };

test.each<[string, object, string | null]>([
  ['by its barcode', {}, '1A40'],
  ["by the state's number", {}, '70'],
  ['not when it is off', { active: false }, null],
  ['not for this order type', { allowedOrderTypeIds: [1] }, null],
  ['not when its category is off', { categoryModel: { id: 9, active: false } }, null],
  ['not when it is sold out', { productCannabisModel: { ...PACKAGE, remainingQuantity: 0 } }, null],
  ['not in another room', { productCannabisModel: { ...PACKAGE, barcodeId: 'b', rldBarCode: '1A40' } }, null],
  ["not by a shop's own code", { productCannabisModel: { barcodeId: '1A40' } }, null],
])('a package of another category is found %s', async (_, fields, label) => {
  const { actions, core, register } = await openRegister({ businessType: 'cannabis' });
  const menu = mapProducts([{ ...menuProduct(4, 'Kush', 9, 2), productCannabisModel: PACKAGE, ...fields }]);
  const { snapshot } = core.getState();
  core.setState({ snapshot: snapshot && { ...snapshot, initialProducts: menu }, products: [] });
  core.changeTicket({ selectedOrderTypeId: 2 });
  register.setOptions({ lockedCannabisRoomType: 'consumption', allowedCannabisInventory: [{ barCode: '1A40' }] });
  expect(actions.findPackage(label ?? '1A40')).toBe(label ? 4 : undefined);
});

test('a special with the same label gives way on another page, and takes the place of its product on its own', async () => {
  const { actions, core } = await openRegister({ businessType: 'cannabis' });
  const { snapshot } = core.getState();
  const find = (page: number) => {
    const kush = { ...menuProduct(4, 'Kush', 9, 2), productCannabisModel: PACKAGE, linkedSpecialProductIds: [7] };
    const special = { ...menuProduct(7, 'Kush for patients', 6, page), productCannabisModel: PACKAGE, special: true };
    core.setState({ snapshot: snapshot && { ...snapshot, initialProducts: mapProducts([special, kush]) } });
    return actions.findPackage('1A40');
  };
  expect([find(1), find(2)]).toEqual([4, 7]);
});
