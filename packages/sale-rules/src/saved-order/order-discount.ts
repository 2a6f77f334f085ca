import { asRecord, numberOr, statedNumber, textOf } from '@brivel/core/values';
import { roundPlainCurrency } from '../money';

/** An order as the service sends it, or as the receipts read it. */
interface DiscountedOrder {
  readonly totalAmount?: unknown;
  readonly discount?: unknown;
  readonly couponModel?: unknown;
}

/**
 * What was taken off an order whose lines, taxes and tip come to `charges`. The register takes a coupon off the total,
 * but not every service adds it to the order's `discount`. The coupon is then what is missing between the two.
 */
export function orderDiscount(order: DiscountedOrder, charges: number): number {
  const discount = numberOr(order.discount, 0);
  const total = statedNumber(order.totalAmount);
  const hasCoupon = textOf(asRecord(order.couponModel).couponCode) !== '';
  return hasCoupon && total !== null ? Math.max(discount, roundPlainCurrency(charges - total)) : discount;
}
