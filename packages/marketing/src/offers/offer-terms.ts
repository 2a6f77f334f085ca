/*
 * Answers what an offer's terms say about a variant, a topping or an add-on. The line price and
 * the product sheet both ask here, so they agree on what is allowed and what is free. Terms with a
 * choice of gifts should first be narrowed to the product in question, as the other functions read
 * only the top-level rules. Absent terms mean no rules: options are allowed and charged. The last
 * function derives a second, free offer from an existing one.
 */
import type { MarketingOfferTerms, OfferTreatment } from '@brivel/records';

export type Terms = MarketingOfferTerms | null | undefined;

/** The terms with the option rules of one gift product. Terms without a choice for it come back as they are. */
export function marketingOfferTermsForProduct(terms: MarketingOfferTerms, productId: number): MarketingOfferTerms;
/**
 * The two signatures let a caller who surely has terms get terms back, without a check for
 * undefined.
 */
export function marketingOfferTermsForProduct(
  terms: MarketingOfferTerms | undefined,
  productId: number,
): MarketingOfferTerms | undefined;
export function marketingOfferTermsForProduct(terms: MarketingOfferTerms | undefined, productId: number) {
  // If a product is listed twice, its first choice wins.
  const choice = terms?.productChoices?.find((each) => each.productId === productId);
  if (!terms || !choice) return terms;
  // The product changes places with the main one. With main product 5, additional 7 and 8, and 7
  // chosen, the set 5, 7, 8 loses 7, so the result has main product 7 and additional 5 and 8. The
  // set also removes duplicates.
  const offered = new Set([terms.productId ?? productId, ...(terms.additionalProductIds ?? [])]);
  offered.delete(productId);
  // What the choice leaves out becomes empty rather than inherited, so option rules meant for
  // another product don't carry over.
  return {
    ...terms,
    productId,
    additionalProductIds: [...offered],
    toppingGroupId: choice.toppingGroupId ?? null,
    toppingIds: choice.toppingIds ?? [],
    modifierRules: choice.modifierRules ?? [],
    requiredModifierGroups: choice.requiredModifierGroups ?? [],
    addonRules: choice.addonRules ?? [],
  };
}

/**
 * Undefined says that no rule names the variant. That has to stay distinct from
 * CHARGED_SEPARATELY, because in a required group the first is refused and the second admitted.
 */
function ruledTreatment(terms: Terms, groupId: number | undefined, variantId: number): OfferTreatment | undefined {
  return terms?.modifierRules?.find((rule) => rule.groupId === groupId && rule.variantId === variantId)?.treatment;
}

export function offerModifierTreatment(terms: Terms, groupId: number | undefined, variantId: number): OfferTreatment {
  return ruledTreatment(terms, groupId, variantId) ?? 'CHARGED_SEPARATELY';
}

/** A required group admits only what a rule names; any other group admits all that no rule excludes. */
export function isVariantAllowed(terms: Terms, groupId: number | undefined, variantId: number): boolean {
  const treatment = ruledTreatment(terms, groupId, variantId);
  if (treatment) return treatment !== 'EXCLUDED';
  // A variant without a group can't belong to a required one, so it is admitted.
  return groupId === undefined || !terms?.requiredModifierGroups?.includes(groupId);
}

/**
 * The null check matters: with both ids undefined the comparison alone would be true, and any
 * variant without a group would count as a topping.
 */
export function isToppingGroup(terms: Terms, groupId: number | undefined): boolean {
  return terms?.toppingGroupId != null && terms.toppingGroupId === groupId;
}

/**
 * Tells only the price. A topping that isn't on the offer's list counts as free here too, so the
 * list has to be checked separately.
 */
export function isVariantFree(terms: Terms, { groupId, variantId }: { groupId?: number; variantId: number }): boolean {
  return isToppingGroup(terms, groupId) || offerModifierTreatment(terms, groupId, variantId) === 'INCLUDED';
}

/**
 * An add-on without a rule is neither INCLUDED nor EXCLUDED, so both questions give false and it
 * stays available at its own price.
 */
export function hasAddonRule(terms: Terms, addonId: number | undefined, treatment: OfferTreatment): boolean {
  return terms?.addonRules?.some((rule) => rule.addonId === addonId && rule.treatment === treatment) ?? false;
}

/**
 * A free companion that needs a purchase of the given offer's products. Its own product is still to be chosen.
 * No caller in the app.
 */
export function complimentaryPersonalOffer<Config extends MarketingOfferTerms>(
  config: Config,
  redemptionGroup: string,
  allowedOrderTypes: readonly string[],
): Config {
  // The given offer's products become the purchase that the companion needs: main product 5 with
  // additional 7 gives qualifying products 5 and 7, while the companion's own product is 0 until
  // one is chosen.
  const { productId, additionalProductIds } = config;
  const changes: MarketingOfferTerms = {
    productId: 0,
    price: 0,
    channels: ['IN_STORE'],
    allowedOrderTypes: [...allowedOrderTypes],
    redemptionGroup,
    qualifyingProductIds: [...(productId == null ? [] : [productId]), ...(additionalProductIds ?? [])],
    maxUsesPerGuest: 0,
    quantityEach: false,
    toppingGroupId: null,
    toppingIds: [],
    modifierRules: [],
    requiredModifierGroups: [],
    addonRules: [],
    additionalProductIds: [],
    customerWording: null,
  };
  // The changes come last so that they win. What they don't name, such as dates, hours or a
  // minimum spend, carries over from the given offer.
  const companion = { ...config, ...changes };
  // Choices left in place would bring the old products' option rules back once the terms are
  // narrowed. The deletion touches the copy, not the given config.
  delete companion.productChoices;
  return companion;
}
