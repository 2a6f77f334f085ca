// The categories that the register makes up. A store's own have positive ids.

/** The keypad for custom amounts. */
export const POS_VIRTUAL_CATEGORY_KEYPAD = -1;
/** Pack deals, which cannabis stores call bundles. */
export const POS_VIRTUAL_CATEGORY_PACK_DEALS = -2;
/** Cannabis products without a price. Not virtual: the catalog supplies its products. */
export const POS_CATEGORY_NEEDS_PRICE = -4;

/** A virtual category has no catalog products, so no page of them is loaded for it. */
export function isVirtualPosCategory(categoryId: number | null | undefined): boolean {
  return categoryId === POS_VIRTUAL_CATEGORY_KEYPAD || categoryId === POS_VIRTUAL_CATEGORY_PACK_DEALS;
}
