import { numberOr, parseIsoTime, trimmedText } from '@brivel/core/values';
import { optionalNumber } from '../payload-values';
import { deviceWallClock, zoneWallClock } from '../time/wall-clock';
import { couponNumber, type CouponFields } from './coupon';
import { dayNames, dayNumber, isDayNumber } from './weekdays';

/** NaN for a date that is absent or unreadable: such a date never blocks a coupon. */
function instantOf(date: unknown): number {
  return optionalNumber(date) ?? parseIsoTime(trimmedText(date));
}

export function couponIsExpired(coupon: CouponFields, now = Date.now()): boolean {
  return instantOf(coupon.expirationDate) <= now;
}

/** Why the coupon's weekdays refuse this moment, or null. The day is the store's, never the device's. */
export function weeklyCouponReason(coupon: CouponFields, now = Date.now()): string | null {
  const { activeWeekdays: days, scheduleTimezone: zone } = coupon;
  if (days == null) return null;
  if (!Array.isArray(days) || !days.every(isDayNumber)) return 'Invalid weekly schedule';
  if (days.length === 0) return null;

  const clock = typeof zone === 'string' && zone !== '' ? zoneWallClock(now, zone) : null;
  if (!clock) return 'Store timezone unavailable';
  return days.includes(dayNumber(clock.weekday)) ? null : `Available ${dayNames(days, 'short').join(', ')}`;
}

/** Why nobody can use the coupon at this moment, whatever the cart holds, or null. */
export function couponAvailabilityReason(coupon: CouponFields, now = Date.now()): string | null {
  if (coupon.active === false) return 'Inactive';
  const weeklyReason = weeklyCouponReason(coupon, now);
  if (weeklyReason) return weeklyReason;
  if (instantOf(coupon.startDate) > now) return 'Not started yet';
  if (couponIsExpired(coupon, now)) return 'Expired';
  return numberOr(coupon.couponUsedCount, 0) >= couponNumber(coupon.maximumUsages) ? 'Maximum uses reached' : null;
}

/** YYYY-MM-DD in the device's zone, for a date field. Empty for what is no date. No caller in the app. */
export function couponDateInput(date?: number | string | null): string {
  if (trimmedText(date) === '') return '';
  const instant = new Date(instantOf(date));
  return Number.isNaN(instant.getTime()) ? '' : deviceWallClock(instant).date;
}
