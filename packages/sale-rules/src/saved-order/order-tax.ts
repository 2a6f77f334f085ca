import { asRecord, numberOr, recordsIn, type UnknownRecord } from '@brivel/core/values';
import { extractCouponApply } from '../coupons/discount';
import { notBelowZero, roundPlainCurrency, sumOf } from '../money';
import { mayLoseCents, pickSavedOrderLines, savedQuantity } from './saved-line';

/**
 * What an order's total holds beyond these charges, in dollars. Card fees and the rounding of cash stand in the total of
 * some services and beside that of others, so there is an amount for each. None where the total doesn't tell.
 */
export function leftInTotal(order: UnknownRecord, charges: number): number[] {
  const total = notBelowZero(order.totalAmount);
  // A reward may be worth more than the order. Its total is 0 then, whatever the lines came to.
  if (total === 0) return [];
  const payments = recordsIn(order.orderPayments ?? order.orderPaymentModelList ?? order.payments);
  const fees = sumOf(payments, (payment) => numberOr(payment.processingFee, 0)) || numberOr(order.processingFee, 0);
  // What was owed before the cash was rounded is the total: then the rounding stands beside it for certain.
  const isExactTotal = payments.some((payment) => numberOr(payment.preRoundingAmount, null) === total);
  const cashRounding = isExactTotal ? 0 : sumOf(payments, (payment) => numberOr(payment.cashRoundingAmount, 0));
  const left = total + notBelowZero(order.discount) - charges;
  return [0, fees, cashRounding].map((amount) => roundPlainCurrency(left - amount));
}

/** What the order's coupon took off, as far as its terms are known. */
const couponAmount = (order: UnknownRecord, goods: number): number =>
  extractCouponApply(order.couponModel, goods, pickSavedOrderLines(order))?.appliedValue ?? 0;

/** In percent. No sales tax is lower, but one in dollars is where a typed total leaves a few cents to pay. */
const LEAST_RATE = 0.5;

/**
 * The order's sales tax in dollars. Some orders keep the rate in its place: on goods for 12.00, 8.25 is 0.99 if the total
 * is 12.99. `goods` is what the lines come to.
 */
export function orderTax(rawOrder: object, goods: number): number {
  const order = asRecord(rawOrder);
  const stated = numberOr(order.tax, 0);
  // Where prices include the tax, the total is the same for every reading.
  if (stated < LEAST_RATE || goods <= 0 || order.taxIncluded === true) return stated;

  const coupon = couponAmount(order, goods);
  const tip = notBelowZero(order.tips ?? order.tip);
  // The order's own discount may hold the coupon or leave it out.
  const off = Math.max(notBelowZero(order.discount), coupon);
  const left = leftInTotal(order, goods + notBelowZero(order.exciseTax) + tip).flatMap((tax) => [tax, tax + coupon]);
  const missesDollars = Math.min(...left.map((tax) => Math.abs(tax - stated)));
  if (missesDollars < 0.005) return stated;

  // Some stores tax the tip as well, and some discounts are taken off before the tax.
  const atRate = [goods, goods + tip, goods - off, goods + tip - off].map((base) => (base * stated) / 100);
  const missesRate = (tax: number) => Math.min(...atRate.map((expected) => Math.abs(tax - expected)));
  const best = left.reduce((nearest, tax) => (missesRate(tax) < missesRate(nearest) ? tax : nearest), Infinity);
  // A tax that grew with an added product keeps the rounding of its first amount, a rate may be rounded to hundredths, and
  // a rounded price may have lost half a cent for every unit. More than that is the fee of a delivery, which only the
  // total holds.
  const lost =
    Math.max(0.005, goods * 0.00005) + sumOf(pickSavedOrderLines(order).filter(mayLoseCents), savedQuantity) / 200;
  return missesRate(best) < Math.min(missesDollars, 0.01 + lost) ? roundPlainCurrency(best) : stated;
}
