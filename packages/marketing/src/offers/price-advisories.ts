/*
 * Selects the price advisories worth showing from an offer's answer and words them for display.
 * Advisories of the scanned offer and its related offers are joined, filtered and then reduced to
 * one for each key.
 */
import { isFiniteNumber, trimmedText } from '@brivel/core/values';
import type { EmailOfferResolution, OfferPriceAdvisory } from '@brivel/records';
import { plainDollars } from '@brivel/sale-rules';

function isCheaperSpecial(advisory: OfferPriceAdvisory): boolean {
  const { type, comparisonBasis, specialProductName, specialPrice, offerPrice } = advisory;
  if (type !== 'CHEAPER_LINKED_SPECIAL' || comparisonBasis !== 'BASE_PRICE') return false;
  if (!trimmedText(specialProductName) || !isFiniteNumber(specialPrice) || !isFiniteNumber(offerPrice)) return false;
  // A free special counts, an equal price doesn't: against an offer of 5, 0 and 4 pass while 5 and
  // -1 fail.
  return specialPrice >= 0 && specialPrice < offerPrice;
}

/** The cheaper specials that the cashier must be told of, each once. */
export function marketingOfferPriceAdvisories(resolution: EmailOfferResolution): OfferPriceAdvisory[] {
  const advisories = [resolution, ...(resolution.relatedOffers ?? [])].flatMap((each) => each.priceAdvisories ?? []);
  const kept = new Map<string, OfferPriceAdvisory>();
  // Filtering comes first, so a rejected advisory can't occupy the key of a later valid one.
  for (const advisory of advisories.filter(isCheaperSpecial)) {
    const key = [advisory.productId, advisory.specialProductId, advisory.storeId, advisory.orderTypeId].join(':');
    // The first one stays, which favours the scanned offer's own advisories.
    if (!kept.has(key)) kept.set(key, advisory);
  }
  return [...kept.values()];
}

export function marketingOfferPriceAdvisoryText(advisory: OfferPriceAdvisory): string {
  const { specialProductName, specialPrice, offerPrice } = advisory;
  return `${specialProductName}: ${plainDollars(specialPrice)} base price, compared with this email offer at ${plainDollars(offerPrice)}. Modifiers and extras may differ; review the configured total.`;
}
