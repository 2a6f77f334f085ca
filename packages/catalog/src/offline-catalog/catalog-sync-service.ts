import { syncCatalog } from './catalog-pass';
import {
  getCachedProductDetail,
  invalidateProductDetails,
  setCachedProductDetail,
  syncProductDetails,
} from './product-details';
import { getCachedCategories, getCachedProducts, getMeta, searchCachedProducts } from './stored-catalog';

const AUTO_SYNC_PERIOD_MS = 300_000;

let intervalId: ReturnType<typeof setInterval> | null = null;

function stopAutoSync(): void {
  if (intervalId !== null) clearInterval(intervalId);
  intervalId = null;
}

/** One pass now and one every five minutes. A pass that fails leaves the last copy for the next to replace. */
function startAutoSync(storeId: number, menuId: number): void {
  stopAutoSync();
  void syncCatalog(storeId, menuId);
  intervalId = setInterval(() => void syncCatalog(storeId, menuId), AUTO_SYNC_PERIOD_MS);
}

/** The owner's copy of a store's catalog, for the time without a connection. */
export const catalogSyncService = {
  syncCatalog,
  startAutoSync,
  stopAutoSync,
  getMeta,
  getCachedCategories,
  getCachedProducts,
  searchCachedProducts,
  syncProductDetails,
  getCachedProductDetail,
  setCachedProductDetail,
  invalidateProductDetails,
};
