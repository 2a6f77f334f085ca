/*
 * Pins down the money on a customer receipt to the cent: card fees and how they are spread over
 * lines, stored against computed taxes, taxes contained in prices, and the cash summary. The cases
 * are small orders passed straight to the calculating functions, without printing a receipt. Many
 * amounts sit at a rounding edge or could be read as either dollars or a rate, so a changed
 * tolerance or order of checks shows up here.
 */
import { describe, expect, test } from 'vitest';
import type { AdminOrderLine, AdminOrderPayload } from '../order/admin-order';
import { dispensary, restaurant } from '../testing/sales';
import { resolveAddedTaxes } from './added-taxes';
import type { ReceiptContextOptions } from './context';
import { allocateFeeByCostComponents } from './fee-shares';
import { includedCannabisReceiptAmounts } from './included-taxes';
import { calculateProcessingFee } from './processing-fees';
import { getCashTenderSummary } from './tender';

const line = (basePrice: number, more: AdminOrderLine = {}) => ({ basePrice, quantity: 1, ...more });

// Rows are best read in pairs. On 10.00, a setting of 150 raises the fee from 0.61 to 0.76, which
// is 1.5 percent of the amount; for the reader, one cent less than 10.00 lowers it from 0.69 to
// 0.53.
test.each<[string, number, ReceiptContextOptions, number]>([
  ['Cash Payment', 10, {}, 0],
  ['Card Payment', 10, {}, 0.81],
  ['Card Reader', 10, {}, 0.69],
  ['Card Reader', 9.99, {}, 0.53],
  ['Card Payment', 10, { useConnectedAccounts: false }, 0.61],
  ['Card Payment', 10, { useConnectedAccounts: false, platformFeeBpsForQualifiedTenant: 150 }, 0.76],
  ['Card Payment', 10, { stripeProcessingFees: { percentageFee: 100, fixedFee: null } }, 0.5],
  ['Card Payment', 21.5, { cardPriceConfig: { isCardPriceEnabled: true }, taxRatePercent: 0.075 }, 1.38],
])('the fee of %s on %d with %j', (method, amount, options, fee) => {
  expect(calculateProcessingFee(method, amount, {}, restaurant(40, options), 20)).toBe(fee);
});

test('leftover cents of a fee go to products, by the largest remainder', () => {
  const addons = (count: number) => ({
    orderDetailsAddOnModelList: Array.from({ length: count }, () => ({ addonPrice: 1 })),
  });
  // Of 100 cents over a cost of 9.00, the parts are 55.56, 11.11 and 33.33. Rounded down they make
  // 99, and the missing cent goes to the first product.
  expect(allocateFeeByCostComponents([line(5, addons(1)), line(3)], 1)).toMatchObject([
    { product: 0.56, addons: [0.11] },
    { product: 0.33 },
  ]);
  // Four equal parts of 1.75 cents leave three cents over, and the product takes them all although
  // the add-ons have the same remainder.
  expect(allocateFeeByCostComponents([line(1, addons(3))], 0.07)).toMatchObject([
    { product: 0.04, addons: [0.01, 0.01, 0.01] },
  ]);
  // A product that costs nothing gets no leftover, so the first add-on takes it.
  expect(allocateFeeByCostComponents([line(0, addons(2))], 0.03)).toMatchObject([{ product: 0, addons: [0.02, 0.01] }]);
  // Without any cost to share by, the fee stays unallocated.
  expect(allocateFeeByCostComponents([line(5, { quantity: 0 })], 1)).toMatchObject([{ product: 0 }]);
});

// The rate gives 0.56. A stored 0.57 is within the tolerance of three cents, 0.60 is four cents
// off, 8 is the rate itself, and 0 has no total to bear it out.
test.each([
  [0.57, 0.57],
  [0.6, 0.56],
  [8, 0.56],
  [0, 0.56],
])('a stored tax of %d on 7.00 at 8 percent prints as %d', (tax, printed) => {
  expect(resolveAddedTaxes({ tax }, restaurant(40), { cashSubtotal: 7, fee: 0 }).tax).toBe(printed);
});

describe('taxes backed out of prices', () => {
  const regulated = { cannabisQuantityPerUnit: 1 };

  test('share the discount, and spare other goods the excise', () => {
    const lines = [line(30, regulated), line(25, regulated), line(10)];
    // The 10.00 line bears 0.77 of the discount, and its 9.23 holds 0.68 of sales tax. The other
    // two keep 50.77, which is 42.31 before 20 percent of tax; 12 percent of that is the 5.08.
    expect(includedCannabisReceiptAmounts(lines, 65, 5, 8, 12)).toEqual({
      salesTax: 4.06,
      exciseTax: 5.08,
      lineTaxes: [4.61, 3.85, 0.68],
    });
  });

  test('add up exactly, and fall on every line when none is marked', () => {
    // A third of 4.97 rounds to 1.66, and three of those would make 4.98, so one line gets a cent
    // less.
    expect(includedCannabisReceiptAmounts([line(10), line(10), line(10)], 30, 0, 7.875, 12)).toEqual({
      salesTax: 1.97,
      exciseTax: 3,
      lineTaxes: [1.66, 1.65, 1.66],
    });
  });
});

// Goods are 50.00 and sales tax is 4.00. A total of 66.00 therefore leaves 12.00 for the excise,
// whereas 60.00 leaves 6.00 and shows that the stored 12 is a rate.
test.each<[string, AdminOrderPayload, number | undefined, object]>([
  ['none stored is computed', {}, 12, { amount: 6, ratePercent: 12 }],
  ['the rate stored is computed', { exciseTax: 12, totalAmount: 60 }, 12, { amount: 6, ratePercent: 12 }],
  [
    'an amount that the total bears out stays, though it looks like the rate',
    { exciseTax: 12, totalAmount: 66 },
    12,
    { amount: 12, ratePercent: 12 },
  ],
  [
    "without the store's rate the stored value is one",
    { exciseTax: 15, totalAmount: 61.5 },
    undefined,
    { amount: 7.5, ratePercent: 15 },
  ],
])('excise: %s', (_, stored, exciseTaxRatePercent, display) => {
  const order = { orderDetailsModelList: [line(50, { productCannabisModel: { barcodeId: 'A' } })], ...stored };
  const taxes = resolveAddedTaxes(order, dispensary(40, { exciseTaxRatePercent }), { cashSubtotal: 50, fee: 0 });
  expect({ amount: taxes.exciseTax, ratePercent: taxes.exciseRate }).toEqual(display);
});

// When the cash handed over isn't recorded, it is the amount plus the change: 23.50 and 6.50 make
// 30.00. With no payment listed, the order's total takes the place of the amount.
test.each<[string, AdminOrderPayload, object | undefined]>([
  [
    'the amount recorded in place of the cash',
    { changes: 6.5, orderPaymentModelList: [{ paymentType: 'Cash', amount: 23.5 }] },
    { tendered: 30, change: 6.5 },
  ],
  [
    'cash for a part of the order',
    {
      orderPaymentModelList: [
        { paymentType: 'Cash', cashTendered: 10, change: 2 },
        { paymentType: 'Card', amount: 15.5 },
      ],
    },
    { tendered: 10, change: 2 },
  ],
  ['change without a cash payment', { changes: 2 }, { tendered: 25.5, change: 2 }],
  [
    'a corrected payment',
    { orderPaymentModelList: [{ paymentType: 'Cash', amount: 20, amountCorrectionAttemptId: 1 }] },
    undefined,
  ],
  ['a card alone', { orderPaymentModelList: [{ paymentType: 'Card', amount: 23.5 }] }, undefined],
])('the tender of %s', (_, order, summary) =>
  expect(getCashTenderSummary({ totalAmount: 23.5, ...order })).toEqual(summary),
);
