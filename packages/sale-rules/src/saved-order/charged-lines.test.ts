import { expect, test } from 'vitest';
import { buildSavedOrderItemDiscountUpdate, chargedLines, mapSavedOrderItem, normalizeMobileSavedOrder } from '.';

type Line = Record<string, unknown>;

const flower = (quantity: number, basePrice: number, fields: Line = {}) => ({
  quantity,
  basePrice,
  productCannabisModel: { rldSaleUnit: 'g' },
  ...fields,
});
const taco = (quantity: number, fields: Line = {}) => ({ quantity, basePrice: 3.5, ...fields });
const threeForTen = { basePrice: 3.33, quantity: 1, bundleGroupId: 'auto-1' };
const coupon = { couponModel: { couponCode: 'SPRING' } };

test.each<[string, Line, Line[], number[]]>([
  ['an eighth for 25.00', { totalAmount: 27, tax: 2 }, [flower(3.5, 7.14)], [25]],
  ['3.5 g at 7.14', { totalAmount: 26.99, tax: 2 }, [flower(3.5, 7.14)], [24.99]],
  ['an ounce, beside tacos', { totalAmount: 270 }, [taco(20), flower(28, 7.14)], [70, 200]],
  ['half an ounce whose tax is as much as its rate', { totalAmount: 108.25, tax: 8.25 }, [flower(14, 7.14)], [100]],
  ['an eighth whose tax is kept as a rate', { totalAmount: 27.06, tax: 8.25 }, [flower(3.5, 7.14)], [25]],
  [
    'an ounce that was taxed after its discount',
    { totalAmount: 194.85, tax: 8.25, discount: 20 },
    [flower(28, 7.14)],
    [200],
  ],
  ['prices that went up and down', { totalAmount: 160 }, [flower(7, 7.14), flower(14, 7.86)], [50, 110]],
  ['half a gram of an eighth for 22.50', { totalAmount: 3.21 }, [flower(0.5, 6.43)], [3.21]],
  [
    'a weight under the other name of its record',
    { totalAmount: 50 },
    [{ quantity: 7, basePrice: 7.14, productCannabis: { rldSaleUnit: 'g' } }],
    [50],
  ],
  [
    'a deal that only tells its total',
    { totalAmount: 20 },
    [{ quantity: 12, basePrice: 1.67, bundleQuotedTotal: 20 }],
    [20],
  ],
  ['a price kept as it was sent', { totalAmount: 33.5 }, [flower(3.5, 25 / 3.5), flower(1, 8.5)], [25, 8.5]],
  [
    'a deal’s odd cent on its own line, though a coupon hides the total',
    { totalAmount: 5, ...coupon },
    [3.33, 3.34, 3.33].map((allocatedUnitPrice) => ({ ...threeForTen, allocatedUnitPrice })),
    [3.33, 3.34, 3.33],
  ],
  [
    'a deal whose allocated price leaves out the options',
    { totalAmount: 13 },
    [{ ...threeForTen, quantity: 3, allocatedUnitPrice: 10 / 3, orderDetailsAddOns: [{ addonPrice: 1 }] }],
    [13],
  ],
  [
    'a discount, taken off the price as it was sent',
    { totalAmount: 22.51 },
    [flower(3.5, 7.14, { priceAfterCoupon: 6.43, discountAmount: 2.49 })],
    [22.51],
  ],
  ['a discount and a tip', { totalAmount: 24, discount: 4, tips: 3 }, [flower(3.5, 7.14)], [25]],
  ['a card fee in the total', { totalAmount: 25.9, payments: [{ processingFee: 0.9 }] }, [flower(3.5, 7.14)], [25]],
  ['cash that was rounded', { totalAmount: 6.98, payments: [{ cashRoundingAmount: -0.02 }] }, [taco(2)], [7]],
  [
    'cash that was rounded by as much as the price was',
    { totalAmount: 27.04, tax: 2.04, payments: [{ cashRoundingAmount: 0.01, preRoundingAmount: 27.04 }] },
    [flower(3.5, 7.14)],
    [25],
  ],
  ['taxes in the prices', { totalAmount: 25, tax: 2, taxIncluded: true }, [flower(3.5, 7.14)], [25]],
  ['a coupon that the discount leaves out', { totalAmount: 5, ...coupon }, [taco(2)], [7]],
  ['a reward above the total', { totalAmount: 0, discount: 7.01 }, [taco(2)], [7]],
  ['no total', {}, [taco(2)], [7]],
])('the lines’ charge: %s', (_, order, lines, charges) => {
  const charged = chargedLines({ ...order, items: lines }, lines);
  expect(charged.map((line) => mapSavedOrderItem(line).totalPrice)).toEqual(charges);
  expect(chargedLines({ ...order, items: charged }, charged)).toEqual(charged);
});

test.each([
  ['tax that was rounded up', { totalAmount: 3.8, tax: 0.29 }, [taco(1)]],
  ['a fee that nothing else names', { totalAmount: 70.1 }, [taco(20)]],
  ['a weight that missed a cent', { totalAmount: 28.5 }, [taco(1), flower(3.5, 7.14)]],
  ['parts of a cent of its own', { totalAmount: 1 }, [{ quantity: 1, basePrice: 1.005 }]],
])('a taco costs what its price says, whatever the total holds: %s', (_, order, lines) => {
  expect(chargedLines(order, lines)[0]).toBe(lines[0]);
});

test('an eighth for 25.00 is discounted from that, and goes back at the price that the service keeps', () => {
  const [line] = normalizeMobileSavedOrder({ totalAmount: 27, tax: 2, items: [flower(3.5, 7.14)] }).items;
  expect(line).toMatchObject({ basePrice: 7.14, totalPrice: 25 });
  const update = buildSavedOrderItemDiscountUpdate(line!, { label: 'Staff', mode: 'percent', value: 10 });
  expect(update).toMatchObject({ basePrice: 7.14, priceAfterCoupon: 6.43, discountAmount: 2.49 });
  const [discounted] = normalizeMobileSavedOrder({ totalAmount: 24.51, tax: 2, items: [update] }).items;
  expect(discounted).toMatchObject({ totalPrice: 22.51 });
  expect(buildSavedOrderItemDiscountUpdate(discounted!, null).basePrice).toBe(7.14);
});
