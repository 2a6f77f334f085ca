import { authStore, getActiveOfflineRuntimeScope, isOfflineRuntimeScopeActive } from '@brivel/core';
import type { Stop } from '@brivel/device';
import { loadMobileRldCatalog } from '@brivel/regulator';
import { type CatalogSyncResult, runCatalogPass } from './catalog-pass';
import type { LoadLiveCatalog } from './live-catalog';
import {
  getCachedProductDetail,
  getCachedProductDetailIds,
  invalidateProductDetails,
  setCachedProductDetail,
  syncProductDetails,
} from './product-details';
import { getCachedCategories, getCachedProducts, getMeta, searchCachedProducts } from './stored-catalog';

const AUTO_SYNC_PERIOD_MS = 300_000;

export interface CatalogSyncParts {
  readonly loadLiveCatalog: LoadLiveCatalog;
}

/** The owner's copy of a store's catalog, for the time without a connection. */
export function createCatalogSyncService({ loadLiveCatalog }: CatalogSyncParts) {
  let stopRunning: Stop | null = null;

  function syncCatalog(storeId: number, menuId: number, assertScope?: () => void): Promise<CatalogSyncResult> {
    return runCatalogPass(loadLiveCatalog, storeId, menuId, assertScope);
  }

  function stopAutoSync(): void {
    stopRunning?.();
    stopRunning = null;
  }

  /** One pass now and one every five minutes. A pass that fails leaves the last copy for the next to replace. */
  function startAutoSync(storeId: number, menuId: number): void {
    stopAutoSync();
    const scope = getActiveOfflineRuntimeScope();
    // A timer that outlived its owner would fetch this store's catalog into the next owner's copy.
    // A change of store or a demo that begins is no sign-out, so each tick looks for itself too.
    const timer = setInterval(() => {
      if (isOfflineRuntimeScopeActive(scope)) void syncCatalog(storeId, menuId);
      else stopAutoSync();
    }, AUTO_SYNC_PERIOD_MS);
    const stopWatching = authStore.subscribe(({ token }) => {
      if (!token) stopAutoSync();
    });
    stopRunning = () => {
      clearInterval(timer);
      stopWatching();
    };
    void syncCatalog(storeId, menuId);
  }

  return {
    syncCatalog,
    startAutoSync,
    stopAutoSync,
    getMeta,
    getCachedCategories,
    getCachedProducts,
    searchCachedProducts,
    syncProductDetails,
    getCachedProductDetail,
    getCachedProductDetailIds,
    setCachedProductDetail,
    invalidateProductDetails,
  };
}

export const catalogSyncService = createCatalogSyncService({ loadLiveCatalog: loadMobileRldCatalog });
