// No caller in the app.
import { isPositiveId } from '@brivel/core/values';
import type { ProductDetail, ProductVariantGroup } from '@brivel/records';
import type { MarketingCampaign, PersonalOfferConfig } from './campaign';
import { validateEmailOffer } from './offer-validation';

const MOST_OFFERS = 4;

/**
 * With a positive product id these defaults pass validateEmailOffer as they stand. The
 * WEBSITE_PICKUP channel matters later: once allowedOrderTypes is filled, it must name a pickup
 * type.
 */
export function defaultPersonalOffer(productId: number, storeId: number): PersonalOfferConfig {
  return {
    productId,
    price: 0,
    storeIds: [storeId],
    channels: ['IN_STORE', 'WEBSITE_PICKUP'],
    validityDays: 14,
    maxUsesPerGuest: 1,
    outsideSchedule: true,
  };
}

export function campaignPersonalOffers({
  offerConfig,
  offerConfigs,
}: MarketingCampaign): readonly PersonalOfferConfig[] {
  // A list with entries wins over the single offer, while an empty list counts as absent.
  if (offerConfigs?.length) return offerConfigs;
  return offerConfig ? [offerConfig] : [];
}

export const nativeCampaignOffers = campaignPersonalOffers;

/** A campaign that has a list keeps one, also for a single offer. */
export function withNativeCampaignOffers(
  campaign: MarketingCampaign,
  offers: readonly PersonalOfferConfig[],
): MarketingCampaign {
  // Each branch nulls the other field, so the result never holds both forms. Going from two offers
  // to one keeps a list of one, and removing the last offer leaves both fields null.
  if (offers.length > 1 || campaign.offerConfigs?.length) {
    return { ...campaign, offerConfig: null, offerConfigs: offers.length > 0 ? offers : null };
  }
  return { ...campaign, offerConfig: offers[0] ?? null, offerConfigs: null };
}

export function nativeMarketingOffersError(campaign: MarketingCampaign): string | null {
  // This has to come before campaignPersonalOffers, which would take the list and hide the
  // conflict.
  if (campaign.offerConfig && campaign.offerConfigs?.length)
    return 'Use one product offer or a list of offers, not both.';
  const offers = campaignPersonalOffers(campaign);
  if (offers.length > MOST_OFFERS) return 'An email can include up to four offers.';
  // Products 1 and 1 leave a set of one for two offers. Two offers without a product also collide
  // here, before the loop can ask for a menu item.
  if (new Set(offers.map(({ productId }) => productId)).size < offers.length) {
    return 'Choose a different menu item for each offer.';
  }
  for (const [index, offer] of offers.entries()) {
    const issue = isPositiveId(offer.productId) ? validateEmailOffer(offer) : 'Choose a menu item.';
    // The number counts from one and appears only when there are several offers to tell apart.
    if (issue) return offers.length > 1 ? `Offer ${index + 1}: ${issue}` : issue;
  }
  return null;
}

/** The groups from which an offer can give exactly one choice for free. */
export function offerToppingGroups(
  product: Pick<ProductDetail, 'productVariantGroups'> | null | undefined,
): ProductVariantGroup[] {
  // A group without the active flag counts as active, and a missing product gives an empty list.
  return (product?.productVariantGroups ?? []).filter(
    (group) => group.active !== false && !group.multiSelected && !group.special,
  );
}
