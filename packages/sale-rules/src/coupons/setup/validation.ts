// No caller in the app.
import { couponNumber, isCount, isTargetedCoupon, type CouponFields } from '../coupon';
import { draftCode, draftValue } from './draft-fields';
import { couponIsAutomatic, couponIsScheduled, couponNeedsCustomerCode } from './schedule';

/**
 * A draft with a code on certain days needs the first flag; an automatic one needs both.
 */
export interface CouponServerCapabilities {
  /** The connected server stores weekly schedules. */
  weekly: boolean;
  /** It applies weekly offers without a code. */
  automatic: boolean;
}

/**
 * An automatic draft is also a scheduled one, so the weekly check comes first and its message wins
 * when the server supports neither.
 */
function scheduleError(draft: CouponFields, server: CouponServerCapabilities): string | null {
  if (couponIsScheduled(draft) && !server.weekly) {
    return 'Weekly offers are not available on the connected server yet. Save a code-only coupon or try again after the server update.';
  }
  if (couponIsAutomatic(draft) && !server.automatic) {
    return 'Automatic weekly offers are not available on the connected server yet. Choose “Certain days, with a code” instead.';
  }
  // A draft without valid days needs a code even with autoApply set, because it is not automatic
  // until it has a day.
  if (couponNeedsCustomerCode(draft) && draftCode(draft) === '') {
    return 'Enter a coupon code, or choose “Certain days, automatically” so customers need no code.';
  }
  return null;
}

/**
 * The upper bound applies to the two percent types alone: 100 passes and 101 is refused, while a
 * fixed amount of 101 is fine here.
 */
function valueError(draft: CouponFields): string | null {
  const value = draftValue(draft);
  if (draft.discountType === 'percentage' || draft.discountType === 'buy_one_get_percent') {
    return value === null || value > 100 ? 'Enter a percent from 0 to 100.' : null;
  }
  return value === null ? 'Enter a valid discount amount.' : null;
}

/**
 * Null and undefined mean that no limit is set and pass; 0, 1.5 and text are refused.
 */
function countError(label: string, field: unknown): string | null {
  return field == null || isCount(field) ? null : `${label} must be a whole number of 1 or more.`;
}

function amountError(label: string, field: unknown): string | null {
  return field == null || couponNumber(field) >= 0 ? null : `${label} must be zero or more.`;
}

function weightError(draft: CouponFields): string | null {
  const grams = couponNumber(draft.quantityGrams);
  // Written as a negation so that a value that is not a number is refused along with zero and
  // negative ones.
  if (!(grams > 0)) return 'Enter the qualifying weight in grams.';
  // A missing limit counts as 0, which means none. For 3.5 g a limit of 3 is refused and 3.5
  // passes.
  const limit = couponNumber(draft.maximumEligibleGrams ?? 0);
  return limit === 0 || limit >= grams ? null : 'The per-order gram limit must be at least the qualifying weight.';
}

function typeError(draft: CouponFields): string | null {
  switch (draft.discountType) {
    case 'fixed_price_item':
      if (!isTargetedCoupon(draft)) return 'Choose the products or categories that get the special price.';
      return countError('Items discounted per order', draft.maxDiscountedItems);
    case 'buy_one_get_percent':
      return isTargetedCoupon(draft) ? null : 'Choose the products or categories for the buy-one-get-one offer.';
    case 'fixed_price_weight':
      return weightError(draft);
    default:
      return null;
  }
}

function datesError({ startDate, expirationDate }: CouponFields): string | null {
  // Equal dates are refused too. This relies on couponNumber giving NaN for a missing date, since
  // comparisons with NaN are false; if it gave 0, a draft without dates would fail on 0 >= 0.
  const reversed = couponNumber(startDate) >= couponNumber(expirationDate);
  return reversed ? 'The expiry date must be after the start date.' : null;
}

/** The first thing that keeps the draft from being saved, or null. */
export function couponValidationError(draft: CouponFields, server: CouponServerCapabilities): string | null {
  // The order decides which message is shown when several fields are wrong. Each check returns
  // null to hand over to the next.
  return (
    scheduleError(draft, server) ??
    valueError(draft) ??
    typeError(draft) ??
    countError('Total uses', draft.maximumUsages) ??
    countError('Uses per customer', draft.perUserUsages) ??
    amountError('Minimum order', draft.minimumAmount) ??
    amountError('Maximum discount', draft.maximumDiscountAmount) ??
    datesError(draft)
  );
}
