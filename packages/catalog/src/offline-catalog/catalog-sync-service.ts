import { authStore, getActiveOfflineRuntimeScope, isOfflineRuntimeScopeActive } from '@brivel/core';
import { isFiniteNumber } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { loadMobileRldCatalog } from '@brivel/regulator';
import { placeHere } from './catalog-place';
import { type CatalogSyncResult, runCatalogPass } from './catalog-pass';
import { createEditedProducts } from './edited-products';
import { type LoadLiveCatalog, productsWithEdits } from './live-catalog';
import { getCachedProductDetail, setCachedProductDetail } from './product-details';
import { createProductPreparation } from './product-preparation';
import { createSharedPasses } from './shared-passes';
import { getCachedCategories, getCachedProducts, getMeta, searchCachedProducts, tellNotKept } from './stored-catalog';

const AUTO_SYNC_PERIOD_MS = 300_000;

export interface CatalogSyncParts {
  readonly loadLiveCatalog: LoadLiveCatalog;
}

export interface ProductDetailSyncResult {
  readonly synced: number;
  readonly failed: number;
}

/**
 * The keeper of the device's copy of a store's catalog. It alone reads, completes, renews and stores products, and
 * readies them for the time without a connection.
 */
export function createCatalogSyncService({ loadLiveCatalog }: CatalogSyncParts) {
  const passes = createSharedPasses(loadLiveCatalog);
  const preparation = createProductPreparation();
  const { takeEdit, renewDetails } = createEditedProducts(preparation, (place) => void passes.run(place));
  let stopRunning: Stop | null = null;

  /** A caller's own check ends its own pass alone, so that one is not shared. */
  function syncCatalog(storeId: number, menuId: number, assertScope?: () => void): Promise<CatalogSyncResult> {
    if (assertScope) return runCatalogPass(loadLiveCatalog, storeId, menuId, assertScope);
    return passes.run(placeHere(storeId, menuId));
  }

  function stopAutoSync(): void {
    stopRunning?.();
    stopRunning = null;
  }

  /** One pass now and one every five minutes. A pass that fails leaves the last copy for the next to replace. */
  function startAutoSync(storeId: number, menuId: number): void {
    stopAutoSync();
    const place = { storeId, menuId, scope: getActiveOfflineRuntimeScope() };
    // The register and its screen both start it.
    const renew = () => {
      if (!passes.isRunning(place)) void passes.run(place);
    };
    // A timer that outlived its owner would fetch this store's catalog into the next owner's copy.
    // A change of store or a demo that begins is no sign-out, so each tick looks for itself too.
    const timer = setInterval(() => {
      if (isOfflineRuntimeScopeActive(place.scope)) renew();
      else stopAutoSync();
    }, AUTO_SYNC_PERIOD_MS);
    const stopWatching = authStore.subscribe(({ token }) => {
      if (!token) stopAutoSync();
    });
    stopRunning = () => {
      clearInterval(timer);
      stopWatching();
    };
    renew();
  }

  return {
    syncCatalog,
    startAutoSync,
    stopAutoSync,
    takeEdit,
    getMeta,
    getCachedCategories,
    getCachedProducts,
    searchCachedProducts,
    getCachedProductDetail,
    setCachedProductDetail,

    /** Reads the details again, and keeps the old one of a product that can't be read. Never fails. */
    async syncProductDetails(
      storeId: number,
      menuId: number,
      productIds: readonly number[],
    ): Promise<ProductDetailSyncResult> {
      const wanted = new Set(productIds.filter((id) => isFiniteNumber(id) && id > 0));
      const { length: failed } = await renewDetails(placeHere(storeId, menuId), wanted);
      return { synced: wanted.size - failed, failed };
    },

    /** The next preparation reads every detail again. Until then the old ones serve. */
    async invalidateProductDetails(storeId: number, menuId: number): Promise<void> {
      const details = await preparation.log.open(placeHere(storeId, menuId));
      details.outdate();
      // A full storage must not keep the menu from being refreshed.
      await details.save().catch(tellNotKept);
    },

    /** Readies the start data's products for selling without a connection, and saves it then. */
    prepare: preparation.prepare,

    productsWithEdits,
  };
}

export const catalogSyncService = createCatalogSyncService({ loadLiveCatalog: loadMobileRldCatalog });
