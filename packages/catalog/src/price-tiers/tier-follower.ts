import { productPriceTierId } from '@brivel/api';
import { rldTierPriceLabel } from '@brivel/cannabis';
import { createLatest, createStore } from '@brivel/core';
import type { PriceTier, ProductDetail } from '@brivel/records';
import { productMenuId } from '../product/product-facts';
import { embeddedProductPriceTier, fetchMenuPriceTier, type ProductPriceTier } from './product-tier';

export interface PriceTierStatus extends ProductPriceTier {
  readonly loading: boolean;
  /** The product's weight prices are not on the menu, or could not be read. */
  readonly unavailable: boolean;
}

interface TierRequest {
  readonly productId: number;
  readonly id: number;
  readonly menuId: number;
}

export interface PriceTierLoad extends TierRequest {
  readonly tier: PriceTier | null;
}

/** Null when there is nothing to ask the service, or no menu to ask about. */
function requestFor(product: ProductDetail | null): TierRequest | null {
  const id = productPriceTierId(product);
  const menuId = product && productMenuId(product);
  if (!product || id === null || !menuId || embeddedProductPriceTier(product)) return null;
  return { productId: product.id, id, menuId };
}

function sameRequest(a: TierRequest | null, b: TierRequest | null): boolean {
  return a?.productId === b?.productId && a?.id === b?.id && a?.menuId === b?.menuId;
}

/** A load counts only for the product that it was made for, so the next product never shows the last one's prices. */
export function priceTierStatus(product: ProductDetail | null, load: PriceTierLoad | null): PriceTierStatus {
  const id = productPriceTierId(product);
  const request = requestFor(product);
  const counted = sameRequest(request, load) ? load : null;
  const tier = embeddedProductPriceTier(product) ?? counted?.tier ?? null;
  const loading = request !== null && counted === null;
  // The shelf's record, which stands in for a detail that can't be read, names no tier and has a base price of 0.
  const hasTier = id !== null || rldTierPriceLabel(product?.pricing?.source) !== null;
  return { id, tier, loading, unavailable: hasTier && tier === null && !loading };
}

/** Loads the tier of whichever product a sheet shows. Read the answer with `priceTierStatus`. */
export function createPriceTierFollower() {
  const store = createStore<{ readonly load: PriceTierLoad | null }>({ load: null });
  const runs = createLatest();
  let followed: TierRequest | null = null;

  async function run(): Promise<void> {
    const isCurrent = runs.begin();
    const request = followed;
    if (store.getState().load) store.setState({ load: null });
    if (!request) return;
    // A tier that can't be read is as unavailable as one that is gone, and `retry` is the way out of both.
    const tier = await fetchMenuPriceTier(request.menuId, request.id).catch(() => null);
    if (isCurrent()) store.setState({ load: { ...request, tier } });
  }

  /** May be called at every change: the same product is not loaded again. */
  function follow(product: ProductDetail | null, enabled: boolean): void {
    const request = enabled ? requestFor(product) : null;
    if (sameRequest(request, followed)) return;
    followed = request;
    void run();
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    follow,
    retry: (): void => void run(),
    stop: (): void => follow(null, false),
  };
}
