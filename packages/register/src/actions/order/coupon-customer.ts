import { isPositiveId, numberOr } from '@brivel/core/values';

/** A coupon that each customer may use only so often needs a customer to count against. */
export function couponCustomerRequirement(
  coupon: { readonly perUserUsages?: unknown },
  customerId: number | null | undefined,
  anonymous = false,
): string | null {
  const isLimited = numberOr(coupon.perUserUsages, 0) > 0;
  return isLimited && (anonymous || !isPositiveId(customerId))
    ? 'Select a customer before applying this coupon. Its limit counts completed purchases per customer.'
    : null;
}
