/*
 * Reshapes a catalog product into what a guest may pick under an offer. The terms are narrowed to
 * the product first, then the offer's price is set and the toppings are cut down, and last the
 * modifier and add-on rules are applied to that result. Allowed and free are decided by the same
 * functions that price the cart line, so sheet and cart agree. Changes are made on copies, so the
 * catalog's product stays as it was.
 */
import { withoutAbsent } from '@brivel/core/values';
import type { MarketingOffer, ProductAddOn, ProductDetail, ProductVariant, ProductVariantGroup } from '@brivel/records';
import {
  hasAddonRule,
  isToppingGroup,
  isVariantAllowed,
  marketingOfferTermsForProduct,
  offerModifierTreatment,
  type Terms,
} from './offer-terms';

/**
 * The id of the variant's model goes before the variant's own. It has to be a number because the
 * rules and topping lists are compared strictly; a variant without an id becomes 0.
 */
const variantIdOf = (variant: ProductVariant) => Number(variant.variantModel?.id ?? variant.id ?? 0);
/**
 * A price is held in two fields, and both must be 0 or a reader of the other one would still
 * charge.
 */
const free = (variant: ProductVariant): ProductVariant => ({ ...variant, price: 0, variantPrice: 0 });

/** A group lists its variants under two names, and the sheet may read either. */
function withVariants(group: ProductVariantGroup, change: (list: ProductVariant[]) => ProductVariant[]) {
  // Both lists get the same change so that they can't disagree. A list that the group lacks is
  // skipped.
  const { productVariants, variantList } = group;
  return withoutAbsent<ProductVariantGroup>({
    ...group,
    productVariants: productVariants && change(productVariants),
    variantList: variantList && change(variantList),
  });
}

/**
 * Only the topping group is touched. With an empty topping list even that group stays whole and
 * keeps its prices.
 */
function withOfferedToppings(group: ProductVariantGroup, terms: Terms): ProductVariantGroup {
  const toppingIds = terms?.toppingIds;
  if (!isToppingGroup(terms, group.id) || !toppingIds?.length) return group;
  return withVariants(group, (list) => list.filter((variant) => toppingIds.includes(variantIdOf(variant))).map(free));
}

/**
 * A refused variant vanishes, an included one becomes free, and any other is passed on as it came.
 * So a topping that was already set to 0 stays free without a rule of its own.
 */
function withModifierRules(group: ProductVariantGroup, terms: Terms): ProductVariantGroup {
  return withVariants(group, (list) =>
    list.flatMap((variant): ProductVariant[] => {
      const id = variantIdOf(variant);
      if (!isVariantAllowed(terms, group.id, id)) return [];
      return offerModifierTreatment(terms, group.id, id) === 'INCLUDED' ? [free(variant)] : [variant];
    }),
  );
}

/**
 * An add-on without a rule passes through at its own price; an included one gets 0 in both of its
 * price fields.
 */
function withAddonRules(addOns: ProductAddOn[], terms: Terms): ProductAddOn[] {
  return addOns
    .filter(({ id }) => !hasAddonRule(terms, id, 'EXCLUDED'))
    .map((addOn) => (hasAddonRule(terms, addOn.id, 'INCLUDED') ? { ...addOn, addOnPrice: 0, price: 0 } : addOn));
}

/** The older form, which knows only the offer's price and its toppings. */
export function legacyMarketingOfferProductForSelection(product: ProductDetail, offer: MarketingOffer): ProductDetail {
  // The one price goes into all the price fields, cash and card alike, so it doesn't matter which
  // one the sheet reads.
  const price = Number(offer.price);
  return withoutAbsent<ProductDetail>({
    ...product,
    basePrice: price,
    price,
    cashPrice: price,
    cardPrice: price,
    explicitCardPrice: price,
    pricing: product.pricing && { ...product.pricing, cashPrice: price, cardPrice: price },
    productVariantGroups: product.productVariantGroups?.map((group) => withOfferedToppings(group, offer.terms)),
  });
}

/** The product as the detail sheet shows it under the offer: its price, and only the options that it allows. */
export function marketingOfferProductForSelection(product: ProductDetail, offer: MarketingOffer): ProductDetail {
  const terms = marketingOfferTermsForProduct(offer.terms, product.id ?? offer.productId);
  // The narrowed terms are handed on with the offer, so the toppings too follow the choice for
  // this very product. The steps below must build on this result: starting again from the product
  // would bring back the toppings just removed and their prices.
  const priced = legacyMarketingOfferProductForSelection(product, { ...offer, terms });
  return withoutAbsent<ProductDetail>({
    ...priced,
    productVariantGroups: priced.productVariantGroups?.map((group) => withModifierRules(group, terms)),
    productAddOnList: priced.productAddOnList && withAddonRules(priced.productAddOnList, terms),
  });
}

/** The allowed toppings, in the catalog's order. */
export function marketingOfferToppingNames(product: ProductDetail, { terms }: MarketingOffer): string[] {
  // Works on the terms as they come, without narrowing them to the product.
  const group = product.productVariantGroups?.find(({ id }) => isToppingGroup(terms, id));
  return (group?.productVariants ?? group?.variantList ?? [])
    .filter((variant) => terms?.toppingIds?.includes(variantIdOf(variant)))
    .flatMap(({ variantModel, variantName, name }) => {
      // An empty name is passed over for the next one, and a variant with no name at all adds
      // nothing, because flatMap drops the empty list.
      return variantModel?.variantName || variantModel?.name || variantName || name || [];
    });
}
