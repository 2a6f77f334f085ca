import { cashierApi, mobilePlatformAdapter } from '@brivel/api';
import { captureOfflineOwner, offlineStorage } from '@brivel/core';
import { errorMessage, recordsIn } from '@brivel/core/values';
import { device } from '@brivel/device';
import { listReply } from '../start-data/list-reply';
import { notifyCatalogUpdated } from './catalog-updates';
import { type LoadLiveCatalog, loadUsableLiveCatalog } from './live-catalog';
import { type CatalogCacheMeta, catalogKeys, toCachedCategory, toCachedProduct } from './stored-catalog';

export type CatalogSyncResult = { readonly success: true } | { readonly success: false; readonly error: string };

const PAGE_SIZE = 50;
const SYNC_FAILED = 'Catalog sync failed';

const sessionTenant = (): string => mobilePlatformAdapter.getSession().tenantName ?? '';

async function fetchAllProducts(menuId: number, check: () => void): Promise<unknown[]> {
  const products: unknown[] = [];
  for (let pageIndex = 0; ; pageIndex++) {
    check();
    const query = { menuId, pageSize: PAGE_SIZE, pageIndex, search: '', refresh: true };
    const page = listReply(await cashierApi.menu.getProducts(query), SYNC_FAILED);
    products.push(...page);
    if (page.length !== PAGE_SIZE) return products;
  }
}

async function runPass(
  loadLive: LoadLiveCatalog,
  storeId: number,
  menuId: number,
  assertScope?: () => void,
): Promise<void> {
  const owner = captureOfflineOwner();
  const tenantName = sessionTenant();
  function check(): void {
    owner.assertCurrent();
    assertScope?.();
  }
  function store(key: string, value: unknown): Promise<void> {
    check();
    return offlineStorage.set(key, value, owner.scope);
  }

  check();
  const live = await loadUsableLiveCatalog(storeId, menuId, { refresh: true, assertScope: check }, loadLive);
  check();
  const categories = live?.categories?.length
    ? live.categories
    : listReply(await cashierApi.menu.getCategories(menuId, true), SYNC_FAILED);
  const products = live ? live.products : await fetchAllProducts(menuId, check);

  // Only now that every page has come: half a catalog must never replace a whole one.
  const keys = catalogKeys(storeId, menuId);
  const cachedCategories = recordsIn(categories).map((category) => toCachedCategory(category, menuId));
  const cachedProducts = recordsIn(products).map(toCachedProduct);
  await store(keys.categories, cachedCategories);
  await store(keys.products, cachedProducts);
  const meta: CatalogCacheMeta = {
    storeId,
    menuId,
    lastSyncedAt: device.clock.now(),
    isOfflineReady: true,
    categoryCount: cachedCategories.length,
    productCount: cachedProducts.length,
  };
  await store(keys.meta, meta);

  check();
  if (sessionTenant() === tenantName) notifyCatalogUpdated({ storeId, menuId, tenantName, categories, products });
}

/** Fetches, stores and announces the whole catalog. `assertScope` runs between the steps and may end the pass. */
export async function runCatalogPass(
  loadLive: LoadLiveCatalog,
  storeId: number,
  menuId: number,
  assertScope?: () => void,
): Promise<CatalogSyncResult> {
  try {
    await runPass(loadLive, storeId, menuId, assertScope);
    return { success: true };
  } catch (error) {
    return { success: false, error: errorMessage(error, SYNC_FAILED) };
  }
}
