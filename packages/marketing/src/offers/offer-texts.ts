/*
 * Words an offer's validity, conditions and expiry for display. The parts are gathered in a fixed
 * order, from dates and hours through order types to the required purchase, and joined with " · ";
 * a part without data is left out. Dates and zones that can't be read are shown as they were
 * given, so the text has to be escaped before it goes into HTML. A fallback chain for a customer's
 * display name is here as well.
 */
import { WEEKDAYS_FROM_MONDAY } from '@brivel/core/rules';
import { isFiniteNumber, numberOr, twoDigits } from '@brivel/core/values';
import type { EmailOfferCustomer, MarketingOfferTerms } from '@brivel/records';
import { plainDollars } from '@brivel/sale-rules';
import type { Terms } from './offer-terms';
import { marketingOfferOrderTypeLabel } from './order-types';

const DAY_FORMAT = { month: 'short', day: 'numeric', year: 'numeric' } as const;

/** "2026-03-05" is "Mar 5, 2026" in every zone. */
export function dateLabel(date: string): string {
  // Noon in UTC, also formatted in UTC, keeps the device's zone from moving the date to a
  // neighbouring day. Text that is no date comes back unchanged.
  const noon = new Date(`${date}T12:00:00Z`);
  return Number.isNaN(noon.getTime()) ? date : noon.toLocaleDateString('en-US', { ...DAY_FORMAT, timeZone: 'UTC' });
}

/** "13:30" is "1:30 PM". */
function clockLabel(time: string): string {
  const [hour = 0, minute = 0] = time.split(':').map(Number);
  // Hours 0 and 12 both leave 0 after the division and are shown as 12, so "00:05" is "12:05 AM"
  // and "12:05" is "12:05 PM".
  return `${hour % 12 || 12}:${twoDigits(minute)} ${hour < 12 ? 'AM' : 'PM'}`;
}

/**
 * Without a zone, or with an empty one, the device's own is used. A zone name that the platform
 * doesn't know makes the formatting throw a RangeError.
 */
function expiryLabel(expiresAt: number, timeZone: string | undefined): string {
  const instant = new Date(expiresAt);
  try {
    return instant.toLocaleString('en-US', {
      ...DAY_FORMAT,
      hour: 'numeric',
      minute: '2-digit',
      timeZone: timeZone || undefined,
    });
  } catch {
    // This device doesn't know the zone. UTC is at least unmistakable.
    return instant.toISOString();
  }
}

function validityFragments(terms: MarketingOfferTerms, expiresAt: number | undefined): string[] {
  const { validityDays, startDate, endDate, startsAt, endsAt, days, timezone } = terms;
  const fragments: string[] = [];
  // Days after delivery are told only when no calendar date is set. The null check lets 0 through.
  if (!startDate && !endDate && validityDays != null) fragments.push(`Valid for ${validityDays} days after delivery`);
  if (startDate && endDate) fragments.push(`${dateLabel(startDate)} through ${dateLabel(endDate)}`);
  if (startsAt && endsAt) fragments.push(`${clockLabel(startsAt)}–${clockLabel(endsAt)}`);
  // Days are numbered from 1 for Monday, hence the - 1: days 1 and 3 read the list at 0 and 2,
  // Monday and Wednesday. "Every day" goes by the count of seven, so the list is expected to hold
  // no day twice.
  if (days?.length)
    fragments.push(days.length === 7 ? 'Every day' : days.map((day) => WEEKDAYS_FROM_MONDAY[day - 1]).join(', '));
  if (timezone) fragments.push(timezone);
  // An end date already tells when the offer stops, so the expiry is left out beside it.
  if (!endDate && isFiniteNumber(expiresAt)) fragments.push(`Expires ${expiryLabel(expiresAt, timezone)}`);
  return fragments;
}

/** When, how and with what purchase the offer holds, in one line. */
export function marketingOfferTerms({ terms, expiresAt }: { terms?: Terms; expiresAt?: number }): string {
  const fragments = terms ? validityFragments(terms, expiresAt) : [];
  // Only when the terms gave nothing does the bare expiry date stand in. The check has to come
  // before the order types are added, or they would suppress the date.
  if (fragments.length === 0 && isFiniteNumber(expiresAt)) {
    fragments.push(`Expires ${new Date(expiresAt).toLocaleDateString()}`);
  }
  if (terms?.allowedOrderTypes?.length) {
    fragments.push(`${terms.allowedOrderTypes.map(marketingOfferOrderTypeLabel).join(' or ')} only`);
  }
  // The purchase requirement can be empty; the filter drops it, so the line doesn't end in a stray
  // separator.
  return [...fragments, marketingOfferPurchaseRequirement(terms)].filter(Boolean).join(' · ');
}

/** Empty when the offer needs no purchase. */
export function marketingOfferPurchaseRequirement(terms: Terms): string {
  // A minimum spend goes first and needs no listed products; they change only what it counts,
  // "eligible purchases" instead of "paid items". Without a minimum, listed products alone ask for
  // a separate purchase.
  const spend = numberOr(terms?.minimumQualifyingSpend, 0);
  const namesProducts = Boolean(terms?.qualifyingProductIds?.length);
  if (spend > 0) {
    const counted = namesProducts ? 'eligible purchases' : 'paid items';
    return `Requires at least ${plainDollars(spend)} in ${counted} in the same order, after discounts; reward, extras, tax and tips excluded`;
  }
  return namesProducts ? 'Requires a separate qualifying purchase on the same ticket.' : '';
}

/**
 * One name without the other leaves no extra space. Names that are absent or blank give way to
 * emailId, then to "Customer"; || is needed because trimming can leave an empty text.
 */
export function marketingOfferCustomerName({ firstName, lastName, emailId }: Omit<EmailOfferCustomer, 'id'>): string {
  return [firstName, lastName].filter(Boolean).join(' ').trim() || emailId || 'Customer';
}
