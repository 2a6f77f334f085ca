/*
 * Decides which products a bundle may hold and whether one slot option covers a given product.
 * Eligibility pools the bundle's own rules with the options of every slot, so a product passes
 * when its id or its category is named anywhere in the bundle.
 */
import type { BundleSlotOption } from '@brivel/records';
import type { ParsedBundle } from './bundle-row';

/** A product as the service sends it. Its category is read from `categoryModel` alone. */
export interface BundleProduct {
  id: number;
  active?: boolean;
  categoryModel?: { id?: number } | null;
}

export type BundleRules = Partial<Pick<ParsedBundle, 'productRules' | 'categoryRules' | 'slots'>>;

/**
 * A product id on the option decides alone: an option for product 4 and category 20 does not cover
 * product 1 of category 20.
 */
export function optionNamesProduct(option: BundleSlotOption, product: BundleProduct): boolean {
  if (option.productId != null) return option.productId === Number(product.id);
  return option.categoryId != null && option.categoryId === Number(product.categoryModel?.id);
}

/** The products that the bundle may hold, in the order given. */
export function getEligibleProductsForBundle<Product extends BundleProduct>(
  { productRules = [], categoryRules = [], slots = [] }: BundleRules,
  products: readonly (Product | null | undefined)[] | null | undefined,
): Product[] {
  const options = slots.flatMap((slot) => slot.options);
  // Rules without a product id put undefined in this set, which matches nothing because the lookup
  // uses Number().
  const productIds = new Set([...productRules, ...options].map((rule) => rule.productId));
  const categoryIds = new Set([...categoryRules, ...options].map((rule) => rule.categoryId));

  return (products ?? []).filter((product): product is Product => {
    // Only an explicit false excludes a product; a missing flag counts as active.
    if (!product || product.active === false) return false;
    return productIds.has(Number(product.id)) || categoryIds.has(Number(product.categoryModel?.id));
  });
}
