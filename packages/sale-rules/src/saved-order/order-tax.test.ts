import fc from 'fast-check';
import { expect, test } from 'vitest';
import { roundPlainCurrency } from '../money';
import { orderTax } from './order-tax';

const coupon = { id: 1, couponCode: 'TWOOFF', discountType: 'fixed', couponValue: 2 };

test.each<[string, object, number]>([
  ['dollars that the total holds', { tax: 0.99, totalAmount: 12.99 }, 0.99],
  ['a rate that the total bears out', { tax: 8.25, totalAmount: 12.99 }, 0.99],
  [
    'a rate as text, beside a tip and a card fee',
    { tax: '8.25', tips: 2, processingFee: 0.5, totalAmount: 15.49 },
    0.99,
  ],
  ['a rate on the tip too', { tax: 8.25, tips: 2, totalAmount: 15.16 }, 1.16],
  ['a rate, after a coupon that the discount leaves out', { tax: 8.25, totalAmount: 10.99, couponModel: coupon }, 0.99],
  ['a rate, after one that it holds', { tax: 8.25, discount: 2, totalAmount: 10.99, couponModel: coupon }, 0.99],
  ['a rate on what such a coupon leaves', { tax: 8.25, totalAmount: 10.83, couponModel: coupon }, 0.83],
  ['dollars, after such a coupon', { tax: 0.99, totalAmount: 10.99, couponModel: coupon }, 0.99],
  ['dollars, after one of unknown worth', { tax: 0.99, totalAmount: 10, couponModel: { couponCode: 'OLD' } }, 0.99],
  ['dollars, though a fee has no name', { tax: 0.99, totalAmount: 15.99 }, 0.99],
  ['no total', { tax: 0.99 }, 0.99],
  ['a tax that was left out', { totalAmount: 12 }, 0],
  ['taxes in the prices', { tax: 0.91, taxIncluded: true, totalAmount: 12 }, 0.91],
])('the tax on goods for 12.00: %s', (_, order, tax) => expect(orderTax(order, 12)).toBe(tax));

test.each([
  ['dollars, beside the fee of a delivery that would nearly make them a rate', { tax: 12, totalAmount: 167.98 }, 12],
  ['a rate that is as many dollars on what a discount leaves', { tax: 8, discount: 50, totalAmount: 112 }, 12],
  ['a rate that was rounded', { tax: 7.88, totalAmount: 161.81 }, 11.81],
  [
    'a rate on a weight that lost some cents',
    { tax: 8, totalAmount: 162.08, items: [{ quantity: 28, basePrice: 5.36, productCannabis: { rldSaleUnit: 'g' } }] },
    12.08,
  ],
  [
    'a rate on a cheap weight that lost more of them',
    { tax: 8, totalAmount: 162.43, items: [{ quantity: 100, basePrice: 1.5, productCannabis: { rldSaleUnit: 'g' } }] },
    12.43,
  ],
])('the tax on goods for 150.00: %s', (_, order, tax) => expect(orderTax(order, 150)).toBe(tax));

test('a few cents on a typed total are no rate, though a rounded price keeps them from adding up to it', () => {
  const items = [{ quantity: 7, basePrice: 1.86, productCannabis: { rldSaleUnit: 'g' } }];
  const order = { tax: 0.02, exciseTax: 0.03, discount: 12.74, totalAmount: 0.31, items };
  expect(orderTax(order, 13.02)).toBe(0.02);
});

test('a rate is read after a product was added, when the tax has grown with the goods', () => {
  const rates = fc.constantFrom(5, 6.35, 7.5, 7.8125, 8, 8.25, 8.875, 10.25);
  const prices = fc.integer({ min: 50, max: 4900 }).map((cents) => cents / 100);
  const isRead = fc.property(rates, prices, prices, (rate, first, added) => {
    const goods = roundPlainCurrency(first + added);
    const tax = roundPlainCurrency((roundPlainCurrency((first * rate) / 100) * goods) / first);
    // Further off, the order has a rate of its own.
    fc.pre(Math.abs((goods * rate) / 100 - tax) < 0.015);
    expect(orderTax({ tax: rate, totalAmount: roundPlainCurrency(goods + tax) }, goods)).toBe(tax);
  });
  fc.assert(isRead, { numRuns: 1000 });
});
