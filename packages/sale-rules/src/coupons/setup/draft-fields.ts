// No caller in the app.
import { statedNumber, trimmedText } from '@brivel/core/values';
import type { CouponFields } from '../coupon';

export function draftCode(draft: CouponFields): string {
  return trimmedText(draft.couponCode).toUpperCase();
}

/** The value as far as it has been typed, or null while it makes no offer. Only a special unit price may be 0. */
export function draftValue(draft: CouponFields): number | null {
  const value = statedNumber(draft.couponValue);
  if (value === null) return null;
  return value > 0 || (value === 0 && draft.discountType === 'fixed_price_item') ? value : null;
}
