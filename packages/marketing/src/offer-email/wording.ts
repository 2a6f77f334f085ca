/*
 * Puts an offer's config into the English phrases that its e-mail shows, from the headline to the
 * small print. The phrases share a few rules: a price of 0 means free, listed qualifying products
 * mean that a purchase is needed, and a choice of products goes before a single one. Validity and
 * purchase conditions in their long form come from the offer texts. Results are plain text in
 * which product names, dates and zones stand as given, so whoever builds HTML has to escape them.
 */
import { numberOr } from '@brivel/core/values';
import { plainDollars } from '@brivel/sale-rules';
import type { PersonalOfferConfig } from '../campaigns/campaign';
import { dateLabel, marketingOfferTerms } from '../offers/offer-texts';

export interface OfferedProduct {
  readonly name?: string | null;
  readonly basePrice?: number | null;
}

/**
 * An unfinished sentence: each use goes on with a verb, such as "get" or "receive".
 */
const SHOW_IT = 'Show this email or have the cashier scan your QR code to';
export const PREVIEW_INSTRUCTION = `${SHOW_IT} get your personal offer.`;

/**
 * A missing price falls back to 0 and so reads as free.
 */
const isFree = ({ price }: PersonalOfferConfig) => numberOr(price, 0) === 0;
const priceOf = ({ price }: PersonalOfferConfig) => plainDollars(numberOr(price, 0));
/**
 * A minimum spend doesn't count here by itself; the description reads it once qualifying products
 * are listed.
 */
const needsPurchase = (config: PersonalOfferConfig) => Boolean(config.qualifyingProductIds?.length);

/**
 * A choice of products comes first, since no single name would fit it, and it gets no "each".
 * Otherwise price 1 with quantityEach and a product "Taco" gives "$1.00 Taco each".
 */
function headline(config: PersonalOfferConfig, product: OfferedProduct | null | undefined): string {
  if (config.productChoices?.length) {
    return isFree(config) ? 'Choose one free gift' : `Choose one gift for ${priceOf(config)}`;
  }
  const offer = isFree(config)
    ? `Free ${product?.name ?? 'gift'}`
    : `${priceOf(config)} ${product?.name ?? 'personal product offer'}`;
  return config.quantityEach ? `${offer} each` : offer;
}

/**
 * The headline alone has no full stop, as it also serves as a title. With a purchase it becomes a
 * sentence: price 0, "Taco" and a minimum of 10 give "Free Taco with at least $10.00 in eligible
 * purchases after discounts."
 */
export function description(config: PersonalOfferConfig, product: OfferedProduct | null | undefined): string {
  if (!needsPurchase(config)) return headline(config, product);
  const minimum = numberOr(config.minimumQualifyingSpend, 0);
  const purchase =
    minimum > 0
      ? `at least ${plainDollars(minimum)} in eligible purchases after discounts`
      : 'an eligible paid purchase';
  return `${headline(config, product)} with ${purchase}.`;
}

export function regularPrice(
  config: PersonalOfferConfig | null | undefined,
  product: OfferedProduct | null | undefined,
): string {
  if (config?.productChoices?.length) return 'Varies by selected product';
  // Only an absent price points to the menu; a base price of 0 is printed as an amount.
  return product?.basePrice == null ? 'See the selected menu item' : plainDollars(product.basePrice);
}

/**
 * The order of the cases matters: without website pickup, or without channels at all, neither
 * price nor purchase is mentioned. A price comes next, and only a free offer tells whether it
 * needs a purchase.
 */
export function buttonLabel(config: PersonalOfferConfig): string {
  if (!config.channels?.includes('WEBSITE_PICKUP')) return 'View your in-store offer';
  if (!isFree(config)) return `Order pickup for ${priceOf(config)}`;
  return needsPurchase(config) ? 'Order pickup with an eligible purchase' : 'Order pickup with your free gift';
}

/**
 * Dine-in has to be the sole order type. With a second type, or none listed, the general wording
 * holds.
 */
export function inStoreButtonLabel({ allowedOrderTypes }: PersonalOfferConfig): string {
  return allowedOrderTypes?.length === 1 && allowedOrderTypes[0] === 'DINE_IN'
    ? 'Show my dine-in pass'
    : 'Show my in-store pass';
}

export function presentInstruction(config: PersonalOfferConfig): string {
  const { startDate, endDate, startsAt, endsAt } = config;
  const head = isFree(config)
    ? `${SHOW_IT} receive your free item${needsPurchase(config) ? ' with the required eligible purchase' : ''}`
    : `${SHOW_IT} get the ${priceOf(config)} special`;
  // Dates go before hours, and both ends are needed. A range with one end missing falls through to
  // the hours, and then to the general phrase.
  if (startDate && endDate) return `${head} throughout ${dateLabel(startDate)} through ${dateLabel(endDate)}.`;
  return startsAt && endsAt ? `${head} during the hours below.` : `${head} during its listed validity period.`;
}

/**
 * Any channel other than IN_STORE reads as website pickup, so a new channel needs a case of its
 * own. No channels give an empty text.
 */
export function channelWords({ channels }: PersonalOfferConfig): string {
  return (channels ?? []).map((channel) => (channel === 'IN_STORE' ? 'in store' : 'website pickup')).join(' or ');
}

/**
 * The default of 14 replaces only an absent value; 0 stays 0.
 */
export const validityDaysOf = (config: PersonalOfferConfig) => config.validityDays ?? 14;

/**
 * The end date is printed as stored, not as a label like "Mar 5, 2026". The || also replaces an
 * empty zone.
 */
export function expiryWords({ endDate, timezone }: PersonalOfferConfig): string {
  return endDate
    ? `${endDate} · ${timezone || 'Restaurant local time'}`
    : 'Preview only; validity begins after successful delivery';
}

/**
 * A start date, a start time, order types or listed qualifying products call for the long form.
 * Without them the offer simply runs from delivery, "14 days after successful delivery" by
 * default.
 */
export function validityTerms(config: PersonalOfferConfig): string {
  const hasConditions =
    config.startDate || config.startsAt || config.allowedOrderTypes?.length || needsPurchase(config);
  return hasConditions
    ? marketingOfferTerms({ terms: config })
    : `${validityDaysOf(config)} days after successful delivery`;
}

export function quantityTerms({ quantityEach, maxUsesPerGuest }: PersonalOfferConfig): string {
  const units = quantityEach
    ? 'Each eligible item in the cart receives the offer price.'
    : 'One product unit per redemption.';
  // Absent means one use, while 0 means no limit, so the two must not be merged with ||.
  const uses = maxUsesPerGuest ?? 1;
  if (uses === 0) return `${units} Unlimited visits during the offer validity.`;
  return `${units} ${uses} redemption${uses === 1 ? '' : 's'} per customer.`;
}

/**
 * The choice ends with a space so that it can be left out without a trace. The joined terms come
 * without a full stop, which is added here.
 */
export function briefTerms(config: PersonalOfferConfig): string {
  const choice = config.productChoices?.length
    ? 'Choose one eligible gift product. One total gift per redemption. '
    : '';
  return (
    `${choice}${marketingOfferTerms({ terms: config })}. ${quantityTerms(config)} ` +
    `Available ${channelWords(config)} at selected eligible stores. ` +
    'Other items, extras and applicable taxes retain their prices.'
  );
}
