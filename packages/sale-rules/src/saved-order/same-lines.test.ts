import { expect, test } from 'vitest';
import { goodsMissingFrom, linesChangedIn, sameSavedOrderLines } from './same-lines';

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

test('a ticket tells what an order lacks of it, whoever else has added to that', () => {
  const line = (name: string, quantity: number) => ({ productId: name.length, productName: name, quantity });
  const order = { items: [line('Taco', 1), line('Flan', 3), line('Taco', 1)] };
  const ticket = { orderDetailsModelList: [line('Taco', 2), line('Flan', 3.3), line('Agua de sandía', 1)] };
  expect(goodsMissingFrom(order, ticket)).toEqual([
    { name: 'Flan', quantity: 0.3 },
    { name: 'Agua de sandía', quantity: 1 },
  ]);
});

test('what another station has discounted is not missing, and what it serves otherwise is named as that', () => {
  const taco = { productId: 1, productName: 'Taco', basePrice: 10, quantity: 1 };
  const changes = [{ priceAfterCoupon: 9 }, { basePrice: 8 }, { productMessage: 'With nuts' }, { addOns: [{ id: 4 }] }];
  const verdicts = changes.map((change) => {
    const order = { items: [{ ...taco, ...change }] };
    const ticket = { orderDetailsModelList: [taco] };
    return [goodsMissingFrom(order, ticket).length, linesChangedIn(order, ticket).length];
  });
  expect(verdicts).toEqual([
    [0, 0],
    [0, 0],
    [0, 1],
    [0, 1],
  ]);
});
