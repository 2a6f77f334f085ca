/*
 * Checks the net total of an order line and the taxes worked out from an order's stored rates. The
 * table varies one base line to show whether the discount, the coupon price or the split share
 * decides.
 */
import { expect, test } from 'vitest';
import { calculateProductLineNetTotal, getExciseTaxAmount, getTaxAmount, type AdminOrderLine } from '../index';

test.each<[string, AdminOrderLine, number]>([
  ['modifiers are priced by the unit', {}, 12],
  ['a discount never exceeds the line', { discountAmount: 20 }, 0],
  ['no amount off falls through to the unit price', { discountAmount: 0, discountedPrice: 4 }, 8],
  ['a coupon price of 0 wins', { priceAfterCoupon: 0, discountedPrice: 4 }, 0],
  ['a higher price is no discount', { discountedPrice: 9 }, 12],
  ['a split share of 0 is a share', { splitAllocatedSubtotal: 0 }, 0],
  ['a negative share is none', { splitAllocatedSubtotal: -1 }, 12],
  [
    'a half cent goes up, as at the register',
    { basePrice: 9.95, quantity: 3.5, orderDetailsAddOnModelList: [] },
    34.83,
  ],
])('%s', (_, line, net) => {
  // The row's fields are spread last and replace those of the base line, which by itself comes to
  // (5 + 1) × 2 = 12.
  expect(
    calculateProductLineNetTotal({
      basePrice: 5,
      quantity: 2,
      orderDetailsAddOnModelList: [{ addonPrice: 1 }],
      ...line,
    }),
  ).toBe(net);
});

test('taxes from the rates that an order stores', () => {
  const flower = {
    basePrice: 60,
    quantity: 1,
    orderDetailsVariantModels: [{ variantPrice: 15 }],
    productCannabisModel: { productId: 1 },
  };
  const order = {
    tax: 8,
    exciseTax: 12,
    totalAmount: 240,
    orderDetailsModelList: [flower, { basePrice: 25, quantity: 1 }],
  };
  // The first takes 8% of the full cart of 100. The exact "cannabis" leaves out the variant's 15,
  // so 8% of 85 is 6.8. With tax included the base is 240 / 1.2 = 200, which gives 16.
  expect([
    getTaxAmount(order, 'Cannabis'),
    getTaxAmount(order, 'cannabis'),
    getTaxAmount(order, 'cannabis', true),
  ]).toEqual([8, 6.8, 16]);
  // The flower with its variant is 75 of 100. So 12% falls on 75, or on three quarters of 200.
  expect([getExciseTaxAmount(order), getExciseTaxAmount(order, true)]).toEqual([9, 18]);
});
