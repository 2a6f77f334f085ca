import { expect, test } from 'vitest';
import { holdsSale, sameSavedOrderLines, soldText } from './same-lines';

test('lines are the same in any order and spelling, but not with another option, price or barcode', () => {
  const taco = {
    productId: 1,
    productName: 'Taco',
    basePrice: 10,
    quantity: 1,
    orderDetailsVariantModels: [],
    orderDetailsAddOnModelList: [],
  };
  const salsa = { addonId: 4, addonName: 'Salsa', addonPrice: 0.5, defaultSelected: false };
  const sale = { orderDetailsModelList: [taco, { ...taco, productId: 2, orderDetailsAddOnModelList: [salsa] }] };
  const saved = { productModel: { id: 2 }, unitPrice: '10', quantity: 1, addOns: [{ id: 4, price: 0.5 }] };
  const changes = [{}, { addOns: [] }, { unitPrice: 9 }, { barcodeId: 'B' }, { productModel: null }];
  const verdicts = changes.map((change) =>
    sameSavedOrderLines({ orderDetails: [], items: [{ ...saved, ...change }, taco] }, sale),
  );
  expect(verdicts).toEqual([true, false, false, false, false]);
});

const taco = { productId: 1, productName: 'Taco', basePrice: 10, quantity: 1, productMessage: 'Mild' };
const salsa = { addonId: 4, addonName: 'Salsa', addonPrice: 0.5 };

test.each<[string, object[], boolean]>([
  ['its own words', [{ productModel: { id: 1 }, unitPrice: '9.5', quantity: '2', notes: ' Mild ' }], true],
  ['a price of its own', [{ ...taco, basePrice: 4, discountedPrice: 3, quantity: 2 }], true],
  ['two lines', [taco, taco], true],
  ['another number', [taco], false],
  ['another note', [taco, { ...taco, productMessage: 'Hot' }], false],
  ['an option', [taco, { ...taco, addOns: [salsa] }], false],
  ['a keypad product', [taco, taco, { productId: null, productName: 'Tip jar', quantity: 1 }], false],
])('an order that comes back with %s', (_, items, isSame) => {
  expect(soldText({ items }) === soldText({ orderDetailsModelList: [{ ...taco, quantity: 2 }] })).toBe(isSame);
});

test("an option's own record names it, and not the row that holds it", () => {
  const rows = { orderDetailsVariantModels: [{ childVariantId: 7 }], orderDetailsAddOnModelList: [salsa] };
  const records = {
    orderDetailsVariants: [{ id: 901, childVariantModel: { id: 7 } }],
    orderDetailsAddOns: [{ id: 902, addOnModel: { id: '4' } }],
  };
  expect(soldText({ items: [{ ...taco, ...records }] })).toBe(soldText({ items: [{ ...taco, ...rows }] }));
});

test.each<[string, object, boolean]>([
  ['more', { items: [taco, { ...taco, productId: 2 }, taco], discount: 2 }, true],
  ['fewer of them', { items: [{ ...taco, quantity: 0.7 }], discount: 1 }, false],
  ['other options', { items: [{ ...taco, addOns: [salsa] }], discount: 1 }, false],
  ['no discount', { items: [taco] }, false],
])('whether an order with %s holds what the ticket does', (_, order, holds) => {
  expect(holdsSale({ ...order }, { orderDetailsModelList: [taco], discount: 1 })).toBe(holds);
});
