import type { LineDiscount } from '@brivel/records';
import { expect, test } from 'vitest';
import {
  buildSavedOrderItemDiscountPatch,
  buildSavedOrderItemDiscountUpdate,
  capSavedOrderItemDiscountToPennyFloor,
  mapSavedOrderItem,
  normalizeMobileSavedOrder,
  savedOrderItemCurrentDiscount,
} from '.';

const TACOS = {
  id: '7',
  productName: ' Tacos ',
  basePrice: 10,
  quantity: 2,
  orderDetailsVariants: [{ childVariantName: 'Large', variantPrice: 2.5 }],
  orderDetailsAddOnModelList: [{ name: 'Salsa', price: 1 }, null],
};

test('an empty list of lines is passed over, an empty list of payments is not', () => {
  const order = normalizeMobileSavedOrder({
    items: [],
    orderDetailsModelList: [TACOS],
    subTotal: 99,
    orderPayments: [],
    orderPaymentModelList: [{ amount: 5 }],
  });
  expect(order).toMatchObject({
    items: [{ id: 7, name: 'Tacos', unitPrice: 13.5, totalPrice: 27, modifiers: ['Large', 'Salsa'] }],
    subTotal: 27,
    orderPayments: [],
  });
  expect(normalizeMobileSavedOrder(order)).toEqual(order);
  expect(normalizeMobileSavedOrder({ subtotal: '4.5' }).subTotal).toBe(4.5);
});

test.each([
  ['a coupon that the service left out', { discount: 2 }, 7],
  ['a coupon that it counted', { discount: 7 }, 7],
  ['no coupon, whatever the total is', { discount: 2, couponModel: null }, 2],
  ['a coupon and no total', { discount: 2, totalAmount: null }, 2],
])('order discount: %s', (_, fields, discount) => {
  const couponModel = { couponCode: 'SPRING' };
  const order = { items: [TACOS], tax: 2.16, tip: 4, totalAmount: 26.16, couponModel, ...fields };
  expect(normalizeMobileSavedOrder(order).discount).toBe(discount);
});

test('a tax that is kept as its rate is shown in dollars, and is no discount', () => {
  const couponModel = { id: 1, couponCode: 'TWOOFF', discountType: 'fixed', couponValue: 2 };
  const order = normalizeMobileSavedOrder({ items: [TACOS], tax: '8.25', totalAmount: 27.23, couponModel });
  expect(order).toMatchObject({ subTotal: 27, tax: 2.23, discount: 2 });
  expect(normalizeMobileSavedOrder(order)).toEqual(order);
});

test.each([
  ['the second name of a discounted price', { priceAfterCoupon: null, discountedPrice: 4, quantity: 3 }, 12],
  ['two nulls are no discount', { priceAfterCoupon: null, discountedPrice: null, totalPrice: '7.5' }, 7.5],
  ['a discounted price of 0 is one', { basePrice: 5, priceAfterCoupon: 0, quantity: 1 }, 0],
  ['half a cent is not lifted', { discountedPrice: 1.005, quantity: 1 }, 1],
  ['a ready unit price', { price: 3, quantity: 2 }, 6],
])('line total: %s', (_, line, total) => expect(mapSavedOrderItem(line).totalPrice).toBe(total));

test.each<[LineDiscount, object]>([
  [
    { label: 'Staff', mode: 'percent', value: 20 },
    { priceAfterCoupon: 8, discountAmount: 6, discountType: 'percentage', discountValue: 20 },
  ],
  [
    { label: 'Day old', mode: 'fixed', value: 1, perUnit: true },
    { priceAfterCoupon: 9, discountAmount: 3, discountType: 'amount', discountValue: 3 },
  ],
  [
    { label: 'Penny price', mode: 'fixed', value: 9.99, perUnit: true },
    { priceAfterCoupon: 0.01, discountAmount: 29.97 },
  ],
])('a discount that was sent is read back as it was given: %j', (discount, sent) => {
  const line = mapSavedOrderItem({ id: 3, productId: 5, basePrice: 10, quantity: 3 });
  const update = buildSavedOrderItemDiscountUpdate(line, discount);
  expect(update).toMatchObject({ ...sent, id: 3, orderDetailId: 3, basePrice: 10, lineType: 'PRODUCT' });
  expect(savedOrderItemCurrentDiscount(update)).toEqual(discount);
  expect(Object.values(buildSavedOrderItemDiscountPatch(update, null))).toEqual(Array(6).fill(null));
});

test.each([
  [5, 2, 9.98],
  [10, 0.5, 4.99],
  [10, 1 / 7, 1.42],
])('cannabis at %d × %d keeps a cent', (basePrice, quantity, value) => {
  const all = { label: 'Comp', mode: 'percent', value: 100 } as const;
  const line = { basePrice, quantity };
  const capped = capSavedOrderItemDiscountToPennyFloor(line, all);
  expect(capped).toEqual({ label: 'Cannabis penny minimum', mode: 'fixed', value });
  const patch = buildSavedOrderItemDiscountPatch(line, capped);
  expect(mapSavedOrderItem({ ...line, ...patch }).totalPrice).toBeGreaterThanOrEqual(0.01);
});
