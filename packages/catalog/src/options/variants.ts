import { numberOr, textOf } from '@brivel/core/values';
import type { ProductVariant, ProductVariantGroup } from '@brivel/records';
import { listedRecords } from '../product/product-facts';

// An option comes flat, or as a link around a `variantModel`. A link's own `id` is not the variant's.

export function mobileVariantId(variant: ProductVariant): number {
  return Number(variant.variantModel?.id ?? variant.id);
}

export function mobileVariantName({ variantModel, variantName, name }: ProductVariant): string {
  return textOf(variantModel?.variantName ?? variantModel?.name ?? variantName ?? name);
}

export function mobileVariantPrice(variant: ProductVariant): number {
  return numberOr(variant.variantPrice ?? variant.price, 0);
}

export function isVariantActive(variant: ProductVariant): boolean {
  return variant.active !== false && variant.variantModel?.active !== false;
}

/** The options that the group offers, in its order. */
export function mobileGroupChildren(group: ProductVariantGroup): ProductVariant[] {
  return listedRecords(group.variantList ?? group.productVariants).filter(isVariantActive);
}

/** The one group of a product whose options belong to none. */
export function ungroupedOptions(options: ProductVariant[]): ProductVariantGroup {
  return {
    id: 0,
    variantName: 'Options',
    variantList: options,
    productVariants: options,
    multiSelected: true,
    active: true,
  };
}
