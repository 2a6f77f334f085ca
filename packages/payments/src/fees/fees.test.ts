import { testDevice } from '@brivel/device/testing';
import { expect, test } from 'vitest';
import { computeWebChargeTotals, estimateProductCardPrice, type CardPriceContext } from './charge-totals';
import { getPlatformFeeForStripeLegacyParity } from './platform-fee';
import { resolveStripeMethodRates } from './processor-rates';

const ticket = { subtotal: 20, tip: 3.6, taxRatePercent: 8 };

function totals(title: string, amount: number, businessType: string, context?: CardPriceContext) {
  return computeWebChargeTotals(
    { type: 'card_reader', title },
    amount,
    { useConnectedAccounts: true, businessType },
    context,
  );
}

test.each([
  ['Card Reader', 25.2, { platformFee: 0.5, processingFee: 1.26, total: 26.46 }],
  ['Manual Card Entry', 25.2, { platformFee: 0.35, processingFee: 1.42, total: 26.62 }],
  ['Stripe Terminal', 25.2, { platformFee: 0.35, processingFee: 1.11, total: 26.31 }],
  ['Tap to Pay', 9.99, { platformFee: 0.2, processingFee: 0.53, total: 10.52 }],
  [' ', 10, { platformFee: 0.35, processingFee: 0.69, total: 10.69 }],
])('outside a restaurant %j adds its fees to %d', (title, amount, expected) => {
  expect(totals(title, amount, 'cannabis', ticket)).toEqual(expected);
});

test.each([8, 0.08])('a restaurant’s card price carries the fees and is taxed at %d', (taxRatePercent) => {
  expect(totals('Card Reader', 25.2, 'restaurant', { ...ticket, taxRatePercent })).toEqual({
    total: 26.87,
    platformFee: 0.5,
    processingFee: 1.67,
    cardPriceSubtotal: 21.28,
    cardPriceTax: 1.99,
    cardPriceAdjustment: 1.28,
    cardPriceTaxRatePercent: 8,
  });
});

test.each([
  [{ taxExempt: true }, 24.82],
  [{ taxBaseIncludesTip: false }, 26.57],
  [{ subtotal: 0 }, 26.46],
])('with %j the card total is %d', (change, total) => {
  expect(totals('Card Reader', 25.2, '', { ...ticket, ...change }).total).toBe(total);
});

test('a discount comes off the card price too', () => {
  expect(totals('Card Reader', 11.6, 'restaurant', { subtotal: 20, tip: 0, taxRatePercent: 8 }).total).toBe(12.42);
});

test('cash and a product without a price cost no fee', () => {
  const settings = { useConnectedAccounts: true };
  expect(computeWebChargeTotals({ type: 'cash' }, 1.005, settings)).toEqual({
    total: 1,
    platformFee: 0,
    processingFee: 0,
  });
  expect([0, null, 10].map((price) => estimateProductCardPrice(price, settings))).toEqual([0, 0, 10.69]);
});

test.each([
  [{ inPersonFixedFee: '0', inPersonFeePercentageFee: '2' }, 0, 0.02],
  [{ inPersonFixedFee: 'x', inPersonFeePercentageFee: 'x' }, 0.3, 0.027],
  [{ inPersonFeePercentageFee: 100 }, 0.05, 0.029],
])('the settings %j give usable rates', (fees, fixedFee, percentFee) => {
  expect(resolveStripeMethodRates('Card Reader', fees)).toEqual({ fixedFee, percentFee });
});

test('without a connected account only the configured restaurant pays a platform fee', () => {
  const payment = { useConnectedAccount: false, orderSubtotal: 100, paymentMethodLabel: 'Card Reader' };
  const fee = (name: string, type: string) => getPlatformFeeForStripeLegacyParity(payment, name, type);
  expect(fee('', '')).toBe(0);
  testDevice.buildConfig.PLATFORM_FEE_RESTAURANT_NAME = 'Mesa Cafe';
  expect([fee(' mesa cafe', ''), fee('Mesa Cafe', 'retail'), fee('Other', 'restaurant')]).toEqual([1.5, 0, 0]);
});
