import { numberOr, withoutAbsent } from '@brivel/core/values';
import type {
  ProductAddOn,
  ProductDetail,
  ProductVariant,
  ProductVariantGroup,
  ProductVariantMapping,
} from '@brivel/records';
import { listedRecords } from '../product/product-facts';
import { isVariantActive, mobileVariantId, mobileVariantName, mobileVariantPrice, ungroupedOptions } from './variants';

export const hasVariantGroups = (product: ProductDetail): boolean => Boolean(product.productVariantGroups?.length);
export const hasAddOns = (product: ProductDetail): boolean => Boolean(product.productAddOnList?.length);

/** What the product itself says of an option, where it says anything. */
type OwnTerms = Pick<ProductVariant, 'variantPrice' | 'defaultSelected'>;

/** By variant id, of every option that the product links to. The first link decides. */
function ownTermsOf(mappings: readonly ProductVariantMapping[]): Map<number, OwnTerms> {
  const terms = new Map<number, OwnTerms>();
  for (const mapping of mappings) {
    for (const link of listedRecords(mapping.measurements)) {
      const variantId = Number(link.variantId);
      if (!(variantId > 0) || terms.has(variantId)) continue;
      terms.set(variantId, {
        variantPrice: mapping.variantPrice ?? mapping.price ?? link.variantPrice,
        defaultSelected: mapping.defaultSelected ?? link.defaultSelected,
      });
    }
  }
  return terms;
}

/** Oat milk costs 1.25 on the menu and 0.75 on the latte: the latte's own terms come first. */
function flatOption(option: ProductVariant, own: OwnTerms): ProductVariant {
  return withoutAbsent({
    id: mobileVariantId(option),
    variantName: mobileVariantName(option),
    price: own.variantPrice ?? mobileVariantPrice(option),
    active: isVariantActive(option),
    defaultSelected: own.defaultSelected ?? option.defaultSelected,
  });
}

function linkedMenuGroups(
  mappings: readonly ProductVariantMapping[],
  menuGroups: readonly ProductVariantGroup[],
): ProductVariantGroup[] {
  const linked = ownTermsOf(mappings);
  return menuGroups.flatMap((group) => {
    const options = listedRecords(group.productVariants ?? group.variantList).flatMap((option) => {
      const own = linked.get(mobileVariantId(option));
      return own ? [flatOption(option, own)] : [];
    });
    if (group.active === false || options.length === 0) return [];
    return { ...group, productVariants: options, variantList: options };
  });
}

/** Without the menu's groups the options have ids and prices, but no names. */
function numberedOptions(mappings: readonly ProductVariantMapping[]): ProductVariantGroup[] {
  const options = mappings
    .map((mapping) => {
      const [first] = listedRecords(mapping.measurements);
      const id = numberOr(first ? first.variantId : mapping.groupVariantMappingId, 0);
      const { variantPrice, defaultSelected } = mapping;
      return withoutAbsent({ id, price: numberOr(variantPrice, 0), active: true, defaultSelected });
    })
    .filter((option) => option.id > 0)
    .map((option, index) => ({ ...option, variantName: `Option ${index + 1}` }));
  return options.length > 0 ? [ungroupedOptions(options)] : [];
}

function missingGroups(product: ProductDetail, menuGroups: readonly ProductVariantGroup[]): ProductVariantGroup[] {
  if (hasVariantGroups(product)) return [];
  const mappings = listedRecords(product.variantMappings);
  return menuGroups.length > 0 ? linkedMenuGroups(mappings, menuGroups) : numberedOptions(mappings);
}

function missingAddOns(product: ProductDetail, menuAddOns: readonly ProductAddOn[]): ProductAddOn[] {
  if (hasAddOns(product)) return [];
  const ids = new Set(product.addOnIds?.map(Number));
  return menuAddOns.filter((addOn) => ids.has(Number(addOn.id)));
}

/** The product with the options and add-ons that it names by id only taken from the menu. */
export function enrichProductRecord(
  product: ProductDetail,
  menuGroups: readonly ProductVariantGroup[],
  menuAddOns: readonly ProductAddOn[],
): ProductDetail {
  const groups = missingGroups(product, menuGroups);
  const addOns = missingAddOns(product, menuAddOns);
  if (groups.length === 0 && addOns.length === 0) return product;
  return {
    ...product,
    ...(groups.length > 0 && { productVariantGroups: groups }),
    ...(addOns.length > 0 && { productAddOnList: addOns }),
  };
}
