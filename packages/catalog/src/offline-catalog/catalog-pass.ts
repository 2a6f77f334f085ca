import { cashierApi, mobilePlatformAdapter } from '@brivel/api';
import { captureOfflineOwner, offlineStorage } from '@brivel/core';
import { asRecord, errorMessage, recordsIn } from '@brivel/core/values';
import { device } from '@brivel/device';
import { listReply } from '../start-data/list-reply';
import { catalogEdits } from './catalog-edits';
import { notifyCatalogUpdated } from './catalog-updates';
import { type LoadLiveCatalog, loadUsableLiveCatalog } from './live-catalog';
import { changedRecords } from './product-change';
import { type CatalogCacheMeta, catalogKeys, toCachedCategory, toCachedProduct } from './stored-catalog';

export type CatalogSyncResult = { readonly success: true } | { readonly success: false; readonly error: string };

const PAGE_SIZE = 50;
const SYNC_FAILED = 'Catalog sync failed';

const sessionTenant = (): string => mobilePlatformAdapter.getSession().tenantName ?? '';

/** Each product once: one that is added meanwhile moves another to the next page, where it comes again. */
async function fetchAllProducts(menuId: number, check: () => void): Promise<unknown[]> {
  const products = new Map<unknown, unknown>();
  for (let pageIndex = 0; ; pageIndex++) {
    check();
    const query = { menuId, pageSize: PAGE_SIZE, pageIndex, search: '', refresh: true };
    const reply: unknown = await cashierApi.menu.getProducts(query);
    // No content ends the list. As the first page it would leave the device nothing to sell.
    if (reply == null && pageIndex === 0) throw new Error(SYNC_FAILED);
    const page = listReply(reply, SYNC_FAILED);
    const knownBefore = products.size;
    for (const product of page) products.set(asRecord(product).id, product);
    if (page.length !== PAGE_SIZE) return [...products.values()];
    // An earlier page once more: nothing tells where the list ends, and the next pages may be the same for ever.
    if (products.size === knownBefore) throw new Error(SYNC_FAILED);
  }
}

async function runPass(
  loadLive: LoadLiveCatalog,
  storeId: number,
  menuId: number,
  assertScope?: () => void,
): Promise<void> {
  const owner = captureOfflineOwner();
  const place = { storeId, menuId, scope: owner.scope };
  const tenantName = sessionTenant();
  const mark = catalogEdits.mark();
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
  const fetched = live ? live.products : await fetchAllProducts(menuId, check);
  // The page of a product that was edited meanwhile may have been on its way already. A live catalog may be much older:
  // a load that was running is joined, and one that fails answers with the last.
  const products = () => changedRecords(fetched, catalogEdits.since(place, live?.readAt ?? mark));

  // Only now that every page has come: half a catalog must never replace a whole one.
  const keys = catalogKeys(storeId, menuId);
  const cachedCategories = recordsIn(categories).map((category) => toCachedCategory(category, menuId));
  const cachedProducts = recordsIn(products()).map(toCachedProduct);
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
  const event = { storeId, menuId, tenantName, categories, products: products() };
  if (sessionTenant() === tenantName) notifyCatalogUpdated(event);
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
