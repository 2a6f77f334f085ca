// No caller in the app.
import { clamp, trimmedText } from '@brivel/core/values';
import { roundPlainCurrency } from '../../money';
import { couponNumber, type CouponFields } from '../coupon';
import { couponOfferLabel } from '../offer-label';
import { draftCode, draftValue } from './draft-fields';
import { couponIsScheduled, couponSetupMode, couponWeekdayNames, joinedScheduleDays } from './schedule';

/** The offer's label, or nothing while its value is not usable. */
export function couponOfferText(draft: CouponFields): string {
  return draftValue(draft) === null ? '' : couponOfferLabel(draft);
}

/**
 * An unusable value gives the placeholder even when days are chosen, so the schedule shows up only
 * next to a real offer.
 */
export function couponSetupHeadline(draft: CouponFields): string {
  const offer = couponOfferText(draft);
  if (!offer) return 'Your offer';
  return couponIsScheduled(draft) ? `${offer} every ${joinedScheduleDays(draft)}` : offer;
}

/** One sentence on how customers use the offer. */
export function couponSetupSummary(draft: CouponFields): string {
  const mode = couponSetupMode(draft);
  const code = draftCode(draft);
  // Without valid days this is an empty string; the any-day sentences at the end do not use it.
  const days = joinedScheduleDays(draft);
  if (mode === 'weekly-automatic') return `Applies automatically every ${days} at checkout. No code needed.`;
  if (mode === 'weekly-code') {
    return code
      ? `Code ${code} works only every ${days} at checkout.`
      : `Add a code that works only every ${days} at checkout.`;
  }
  return code
    ? `Customers enter ${code} at checkout on any day.`
    : 'Customers will enter a code at checkout on any day.';
}

export function couponSaveName(draft: CouponFields): string {
  // The offer text is tested first so that the placeholder "Your offer" cannot be saved as a name:
  // an empty offer falls through to the code.
  const headline = couponOfferText(draft) && couponSetupHeadline(draft);
  return trimmedText(draft.name) || headline || draftCode(draft) || 'Offer';
}

/**
 * Types without an entry, such as 'fixed', get OFF in the generated code.
 */
const CODE_TYPE_PARTS = new Map<unknown, string>([
  ['percentage', 'PCT'],
  ['buy_one_get_percent', 'BOGO'],
  ['fixed_price_item', 'ITEM'],
  ['fixed_price_weight', 'GRAM'],
]);

/** Such as AUTO-MON-15PCT-I000: the service wants a code even for an offer that nobody types in. */
export function generatedCouponCode(draft: CouponFields, random: () => number = Math.random): string {
  const days = couponWeekdayNames(draft, 'short');
  // One day gives its short name, several give WEEK and none gives ANY.
  const dayPart = days.length > 1 ? 'WEEK' : (days[0] ?? 'ANY');
  const value = couponNumber(draft.couponValue);
  // A value that is zero or not a number fails the comparison and becomes OFFER. The point is
  // dropped, so 0.75 reads 075.
  const valuePart = value > 0 ? String(roundPlainCurrency(value)).replace('.', '') : 'OFFER';
  const typePart = CODE_TYPE_PARTS.get(draft.discountType) ?? 'OFF';
  // Staying below 1 keeps the serial within four base-36 digits; a full 1 would give 10000, which
  // has five.
  const serial = Math.floor(clamp(random(), 0, 0.999999) * 36 ** 4);
  return `AUTO-${dayPart}-${valuePart}${typePart}-${serial.toString(36).padStart(4, '0')}`.toUpperCase();
}

/**
 * A typed code wins. Without one, every call draws a new serial, so a caller that needs the same
 * code twice has to keep the result.
 */
export function couponSaveCode(draft: CouponFields, random: () => number = Math.random): string {
  return draftCode(draft) || generatedCouponCode(draft, random);
}
