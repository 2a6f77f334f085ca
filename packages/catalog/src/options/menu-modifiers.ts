import { numberOr } from '@brivel/core/values';
import type {
  ProductAddOn,
  ProductDetail,
  ProductVariant,
  ProductVariantGroup,
  ProductVariantMapping,
} from '@brivel/records';
import { listedRecords } from '../product/product-facts';
import { mobileVariantPrice, ungroupedOptions } from './variants';

export const hasVariantGroups = (product: ProductDetail): boolean => Boolean(product.productVariantGroups?.length);
export const hasAddOns = (product: ProductDetail): boolean => Boolean(product.productAddOnList?.length);

function flatOption(option: ProductVariant): ProductVariant {
  return {
    id: Number(option.id),
    variantName: option.variantName ?? option.name ?? '',
    price: mobileVariantPrice(option),
    active: option.active !== false,
  };
}

function linkedMenuGroups(
  mappings: readonly ProductVariantMapping[],
  menuGroups: readonly ProductVariantGroup[],
): ProductVariantGroup[] {
  const variantIds = mappings
    .flatMap((mapping) => listedRecords(mapping.measurements))
    .map((link) => Number(link.variantId));
  const linked = new Set(variantIds.filter((id) => id > 0));
  return menuGroups.flatMap((group) => {
    const options = listedRecords(group.productVariants ?? group.variantList)
      .filter((option) => linked.has(Number(option.id)))
      .map(flatOption);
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
      return { id, price: numberOr(mapping.variantPrice, 0), active: true };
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
