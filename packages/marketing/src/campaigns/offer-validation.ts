/*
 * Checks one offer against an ordered list of rules and returns the first problem as a sentence,
 * or null when there is none. Each rule looks at the whole config and returns its own message or
 * null, and validateEmailOffer stops at the first message. The rule for product choices calls
 * validateEmailOffer again for each choice, merged over the offer with its product lists emptied,
 * so the recursion ends after one level. Rules share no state, so only their order links them.
 */
import { isFiniteNumber, isPositiveId, isWholeBetween, parseIsoTime } from '@brivel/core/values';
import { MARKETING_OFFER_ORDER_TYPES } from '../offers/order-types';
import type { PersonalOfferConfig } from './campaign';

type Rule = (config: PersonalOfferConfig) => string | null;

const PICKUP_ORDER_TYPES = new Set([
  'PICKUP',
  'TAKEOUT',
  'TO_GO',
  'PHONE_PICKUP',
  'CURBSIDE',
  'ONLINE_PICKUP',
  'THIRD_PARTY_PICKUP',
]);

/** 0.1 + 0.2 counts as 0.30. */
function isWholeCents(dollars: unknown): boolean {
  // Multiplying by 100 leaves binary noise, so an exact comparison would refuse good prices. 4.999
  // gives about 499.9, which is 0.1 away from 500 and fails.
  return isFiniteNumber(dollars) && dollars >= 0 && Math.abs(dollars * 100 - Math.round(dollars * 100)) <= 0.000001;
}

/**
 * The pattern fixes the width, so days can be compared as text. Parsing then refuses a day that
 * does not exist, such as 2026-02-29.
 */
const isDay = (text: string) => /^\d{4}-\d\d-\d\d$/.test(text) && !Number.isNaN(parseIsoTime(text));
/**
 * The leading zero is required because times are compared as text, where "9:00" would come after
 * "11:00".
 */
const isTimeOfDay = (text: string) => /^(?:[01]\d|2[0-3]):[0-5]\d$/.test(text);

function isTimeZone(timeZone: string | undefined): boolean {
  // Without this check an undefined zone would pass, since the formatter then uses the system's
  // own.
  if (!timeZone?.trim()) return false;
  try {
    return new Intl.DateTimeFormat('en-US', { timeZone }).format(0) !== '';
  } catch {
    // The formatter knows no other way to refuse a name.
    return false;
  }
}

/**
 * As a set, it counts a product once even if it is both the main and an additional one.
 */
const offeredProducts = (config: PersonalOfferConfig) =>
  new Set([config.productId, ...(config.additionalProductIds ?? [])]);

const basicsIssue: Rule = ({ productId, price, maxUsesPerGuest, validityDays, storeIds, channels }) => {
  if (!isPositiveId(productId)) return 'Choose a menu item for this offer.';
  if (!isWholeCents(price)) return 'Enter an offer price with at most two decimal places.';
  // 0 stands for unlimited visits.
  if (!isWholeBetween(maxUsesPerGuest, 0, 100)) return 'Choose unlimited visits or a redemption limit from 1 to 100.';
  if (!isWholeBetween(validityDays, 1, 365)) return 'Choose a validity period from 1 to 365 days.';
  return storeIds?.length && channels?.length ? null : 'Choose at least one store and redemption channel.';
};

const orderTypesIssue: Rule = ({ allowedOrderTypes, channels }) => {
  // An empty list sets no restriction, so there is nothing to check against the channels.
  if (!allowedOrderTypes?.length) return null;
  if (!allowedOrderTypes.every((type) => MARKETING_OFFER_ORDER_TYPES.includes(type))) {
    return 'Choose a supported eligible order type.';
  }
  // One pickup type among the allowed ones is enough.
  return channels?.includes('WEBSITE_PICKUP') && !allowedOrderTypes.some((type) => PICKUP_ORDER_TYPES.has(type))
    ? 'Website pickup requires a pickup order type. Use In store only for a dine-in offer.'
    : null;
};

const minimumIssue: Rule = ({ qualifyingProductIds, minimumQualifyingSpend }) => {
  const qualifying = qualifyingProductIds ?? [];
  const minimum = minimumQualifyingSpend ?? 0;
  if (!qualifying.every(isPositiveId)) return 'Choose valid products for the qualifying purchase.';
  if (!isWholeCents(minimum)) return 'Enter a purchase minimum with at most two decimal places.';
  // An absent minimum counts as 0 and needs no products, while a minimum of 5 without any is
  // refused.
  return minimum > 0 && qualifying.length === 0 ? 'Select eligible products for the purchase minimum.' : null;
};

const choicesIssue: Rule = (config) => {
  const choices = config.productChoices;
  if (!choices?.length) return null;
  const offered = offeredProducts(config);
  const chosen = new Set(choices.map(({ productId }) => productId));
  // The three tests catch a repeated product, a wrong number and a foreign product. With products
  // 1 and 2 offered, choices for 1 and 3 have the right number but fail on 3.
  if (chosen.size !== choices.length || chosen.size !== offered.size || ![...chosen].every((id) => offered.has(id))) {
    return 'Configure exactly one choice for each eligible gift product.';
  }
  if (config.quantityEach) return 'Product choices share one reward item per redemption.';
  // A choice's own fields win over the offer's, so its price or toppings are checked in place of
  // the general ones. Emptying productChoices is what ends the recursion.
  const issues = choices.map((choice) =>
    validateEmailOffer({ ...config, ...choice, additionalProductIds: [], productChoices: [] }),
  );
  return issues.find(Boolean) ?? null;
};

const purchaseIssue: Rule = (config) => {
  if (!config.qualifyingProductIds?.length) return null;
  const offered = offeredProducts(config);
  if (config.qualifyingProductIds.some((id) => offered.has(id))) {
    return 'The qualifying purchase must be a separate product from this offer.';
  }
  return config.quantityEach
    ? 'Purchase-required offers apply to one reward item per redemption. Turn off price each eligible item.'
    : null;
};

/**
 * An absent or empty group passes, as the pattern allows zero characters.
 */
const groupIssue: Rule = ({ redemptionGroup }) =>
  /^[\w-]{0,64}$/.test(redemptionGroup ?? '')
    ? null
    : 'Use up to 64 letters, numbers, underscores, or dashes for the shared scan group.';

const datesIssue: Rule = ({ startDate, endDate }) => {
  // Only null and undefined mean that no dates are set. An empty text goes on to the range check
  // and fails, as does one date without the other.
  if (startDate == null && endDate == null) return null;
  const isRange = startDate && endDate && isDay(startDate) && isDay(endDate) && endDate >= startDate;
  return isRange ? null : 'Choose a valid promotional start and end date.';
};

/**
 * A zone is required only once a date or time is given.
 */
const zoneIssue: Rule = ({ startDate, endDate, startsAt, endsAt, timezone }) =>
  (startDate || endDate || startsAt || endsAt) && !isTimeZone(timezone)
    ? 'Choose the restaurant timezone, such as America/Denver.'
    : null;

const hoursIssue: Rule = ({ startsAt, endsAt, days }) => {
  if (!startsAt && !endsAt) return null;
  // The end must be later on the same day, so a span from 22:00 to 02:00 is refused.
  const isSpan = startsAt && endsAt && isTimeOfDay(startsAt) && isTimeOfDay(endsAt) && endsAt > startsAt;
  if (!isSpan) return 'Choose an end time after the start time.';
  // Days are checked only when hours are set.
  return days?.length && days.every((day) => isWholeBetween(day, 1, 7))
    ? null
    : 'Choose the days when this offer runs.';
};

/**
 * The group and its toppings go together: either both are given or neither.
 */
const toppingsIssue: Rule = ({ toppingGroupId, toppingIds }) => {
  if (toppingGroupId) return toppingIds?.length ? null : 'Choose the toppings eligible for this offer.';
  return toppingIds?.length ? 'Choose the topping group for this offer.' : null;
};

/**
 * The order decides which message the staff see. An offer with both a bad price and bad dates
 * reports the price first.
 */
const RULES = [
  basicsIssue,
  orderTypesIssue,
  minimumIssue,
  choicesIssue,
  purchaseIssue,
  groupIssue,
  datesIssue,
  zoneIssue,
  hoursIssue,
  toppingsIssue,
];

/** The first problem of an offer, in words for the staff. */
export function validateEmailOffer(config: PersonalOfferConfig | null | undefined): string | null {
  // No offer at all is not a problem here.
  if (!config) return null;
  for (const rule of RULES) {
    const issue = rule(config);
    if (issue) return issue;
  }
  return null;
}
