// No caller in the app.
import { asList } from '@brivel/core/values';
import type { CouponFields } from '../coupon';
import { dayNames, isDayNumber, type WeekdayStyle } from '../weekdays';

/** A code on any day, a code on certain days, or certain days without a code. */
export type CouponSetupMode = 'any-day' | 'weekly-code' | 'weekly-automatic';

/** The draft's valid days, each once, from Monday on. */
export function couponScheduleDays(draft: CouponFields): number[] {
  return [...new Set(asList(draft.activeWeekdays).filter(isDayNumber))].sort((a, b) => a - b);
}

export function couponWeekdayNames(draft: CouponFields, style: WeekdayStyle = 'full'): string[] {
  return dayNames(couponScheduleDays(draft), style);
}

export function couponIsScheduled(draft: CouponFields): boolean {
  return couponScheduleDays(draft).length > 0;
}

export function couponSetupMode(draft: CouponFields): CouponSetupMode {
  if (!couponIsScheduled(draft)) return 'any-day';
  return draft.autoApply === true ? 'weekly-automatic' : 'weekly-code';
}

export function couponIsAutomatic(draft: CouponFields): boolean {
  return couponSetupMode(draft) === 'weekly-automatic';
}

export function couponNeedsCustomerCode(draft: CouponFields): boolean {
  return !couponIsAutomatic(draft);
}

/** "Monday and Friday", or "Monday, Wednesday, and Friday". */
export function joinedScheduleDays(draft: CouponFields, style: WeekdayStyle = 'full'): string {
  const names = couponWeekdayNames(draft, style);
  if (names.length <= 2) return names.join(' and ');
  return `${names.slice(0, -1).join(', ')}, and ${names.at(-1)}`;
}

export function couponScheduleLabel(draft: CouponFields, style: WeekdayStyle = 'full'): string {
  return couponIsScheduled(draft) ? `Every ${joinedScheduleDays(draft, style)}` : 'Any day';
}
