/*
 * Decides whether a cart line may take an offer and what one unit then costs. The price function
 * runs the eligibility check itself and throws when it fails, so a caller that wants to avoid the
 * error asks first. Both read the terms narrowed to the line's product, so a gift with option
 * rules of its own is judged by those. The line and the offer are only read, never changed.
 */
import { numberOr } from '@brivel/core/values';
import type { MarketingOffer } from '@brivel/records';
import { roundPlainCurrency, sumOf } from '@brivel/sale-rules';
import {
  hasAddonRule,
  isToppingGroup,
  isVariantAllowed,
  isVariantFree,
  marketingOfferTermsForProduct,
  type Terms,
} from './offer-terms';

/** What the offer rules read of a cart line. Amounts are dollars. */
export interface OfferLine {
  /**
   * When absent, the offer's own product is used to look up the terms.
   */
  readonly productId?: number;
  readonly quantity: number;
  /** One unit before variants and add-ons. */
  readonly basePrice: number;
  /** One unit with them. */
  readonly unitPrice: number;
  readonly variants: readonly { groupId?: number; variantId: number; price: number; name?: string }[];
  readonly addons: readonly { addonId: number; price: number }[];
  /**
   * The offer that already holds the line. The same offer may be checked again, but another one
   * may not take over.
   */
  readonly marketingOfferCode?: string;
  readonly discounted: boolean;
  readonly bundle: boolean;
}

export interface OfferLinePrice {
  /** The offer's price. */
  readonly basePrice: number;
  /** With the extras that are still charged. */
  readonly unitPrice: number;
  /** The units that take the offer. */
  readonly quantity: number;
}

function termsFor(line: OfferLine, offer: MarketingOffer): Terms {
  return marketingOfferTermsForProduct(offer.terms, line.productId ?? offer.productId);
}

/**
 * Exactly one topping must be chosen from the group, and it must be on the list: none fails, and
 * so do two allowed ones. Without a topping group or a list there is nothing to check.
 */
function hasAllowedTopping({ variants }: OfferLine, terms: Terms): boolean {
  if (terms?.toppingGroupId == null || !terms.toppingIds?.length) return true;
  const [topping, ...more] = variants.filter(({ groupId }) => isToppingGroup(terms, groupId));
  return topping !== undefined && more.length === 0 && terms.toppingIds.includes(topping.variantId);
}

export function marketingOfferLineEligible(line: OfferLine, offer: MarketingOffer): boolean {
  // An additional product counts as much as the main one. An absent id is looked up as 0.
  if (line.productId !== offer.productId && !offer.eligibleProductIds?.includes(line.productId ?? 0)) return false;
  if (line.bundle || line.discounted) return false;
  if (line.marketingOfferCode && line.marketingOfferCode !== offer.code) return false;
  // Whole units only: 0 and 1.5 are both refused.
  if (!Number.isInteger(line.quantity) || line.quantity < 1) return false;

  const terms = termsFor(line, offer);
  // A required group counts as chosen as soon as one variant comes from it; whether that variant
  // is allowed is checked separately.
  const chosenGroups = new Set(line.variants.map(({ groupId }) => groupId));
  return (
    (terms?.requiredModifierGroups ?? []).every((groupId) => chosenGroups.has(groupId)) &&
    line.variants.every(({ groupId, variantId }) => isVariantAllowed(terms, groupId, variantId)) &&
    !line.addons.some(({ addonId }) => hasAddonRule(terms, addonId, 'EXCLUDED')) &&
    hasAllowedTopping(line, terms)
  );
}

/** Base 10.00, topping 1.00, an included 0.50 and a charged 2.00 cost 7.00 under an offer of 5.00. */
export function marketingOfferLinePrice(line: OfferLine, offer: MarketingOffer): OfferLinePrice {
  if (!marketingOfferLineEligible(line, offer)) {
    throw new Error('Choose an eligible product and topping without another line discount.');
  }
  const terms = termsFor(line, offer);
  const priceOf = (option: { price: number }) => numberOr(option.price, 0);
  // Variants of the topping group are free without any rule; others need one that says INCLUDED.
  const freeVariants = line.variants.filter((variant) => isVariantFree(terms, variant));
  const freeAddons = line.addons.filter(({ addonId }) => hasAddonRule(terms, addonId, 'INCLUDED'));
  // What the line charges beyond its base, less what the offer gives away. In the example above
  // the unit price is 13.50: 13.50 - 10.00 leaves 3.50, and taking off 1.00 and 0.50 leaves 2.00
  // to add to the 5.00.
  const extras = line.unitPrice - line.basePrice - sumOf(freeVariants, priceOf) - sumOf(freeAddons, priceOf);
  const basePrice = Number(offer.price);
  // Rounding comes last, to clear the fractions that the sums leave behind. Without quantityEach,
  // a line of 3 has one unit at the offer's price.
  return {
    basePrice,
    unitPrice: roundPlainCurrency(basePrice + extras),
    quantity: terms?.quantityEach ? line.quantity : 1,
  };
}
