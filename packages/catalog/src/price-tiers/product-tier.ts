import { productPriceTierId } from '@brivel/api';
import type { PriceTier, ProductDetail } from '@brivel/records';
import { listedRecords, productMenuId } from '../product/product-facts';
import { outletCatalogApi } from './outlet-catalog-api';

/** An `id` without a `tier` is a product that must not be sold: its base price is not its price. */
export interface ProductPriceTier {
  readonly id: number | null;
  readonly tier: PriceTier | null;
}

function tierWithId(tiers: readonly PriceTier[] | null | undefined, id: number | null): PriceTier | null {
  return listedRecords(tiers).find((tier) => Number(tier.id) === id) ?? null;
}

/** The product's own tier, when its record carries it. */
export function embeddedProductPriceTier(product: ProductDetail | null | undefined): PriceTier | null {
  return tierWithId(product?.priceTierModelList, productPriceTierId(product));
}

export async function fetchMenuPriceTier(menuId: number, tierId: number): Promise<PriceTier | null> {
  return tierWithId(await outletCatalogApi.priceTiers.list(menuId), tierId);
}

/** Fails only when the menu's tiers are needed and can't be read. */
export async function loadProductPriceTierForRecord(
  product: ProductDetail,
  menuId?: number | null,
): Promise<ProductPriceTier> {
  const id = productPriceTierId(product);
  const embedded = embeddedProductPriceTier(product);
  const menu = menuId ?? productMenuId(product);
  if (id === null || embedded || !menu) return { id, tier: embedded };
  return { id, tier: await fetchMenuPriceTier(menu, id) };
}
