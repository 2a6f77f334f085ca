import { brivelApi, cashierApi } from '@brivel/api';
import { captureOfflineOwner, connectivityStore, type OfflineOwner } from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import type { BootstrapSnapshot, PosCategory, PosProduct, ProductDetail } from '@brivel/records';
import {
  applyMobileRldBrowseStock,
  applyRldLocalStock,
  isRldCatalogProductAvailable,
  mobileLocalRldStock,
  type RldLocalStock,
} from '@brivel/regulator';
import { isCannabisBusiness, POS_CATEGORY_NEEDS_PRICE } from '@brivel/sale-rules';
import { catalogEdits } from '../offline-catalog/catalog-edits';
import { placeHere } from '../offline-catalog/catalog-place';
import { loadUsableLiveCatalog, productsWithEdits } from '../offline-catalog/live-catalog';
import { changedProducts } from '../offline-catalog/product-change';
import { savedStartData } from '../offline-catalog/saved-start-data';
import { productsIn } from '../product/product-facts';
import {
  type CatalogPageOptions,
  filterAndPageCatalogProducts,
  isRealCategory,
  prepareSearch,
  searchTextOf,
} from '../shelves/product-page';
import { listReply } from '../start-data/list-reply';
import { mapCategories, mapProducts } from '../start-data/products';
import { onlineOrSaved } from './online-or-saved';

export interface CatalogPageQuery extends CatalogPageOptions {
  readonly menuId: number;
  readonly storeId?: number | null;
  /** Past every cache. */
  readonly refresh?: boolean;
}

export interface OfflineCatalogState {
  readonly categories: PosCategory[];
  readonly products: readonly PosProduct[];
}

interface StockedProducts {
  readonly stock: RldLocalStock;
  readonly products: readonly PosProduct[];
}

// The very same list until the next sale: every other one has to be made ready for searching.
const stockedLists = new WeakMap<readonly PosProduct[], StockedProducts>();

function withLocalStock(products: readonly PosProduct[], stock: RldLocalStock): readonly PosProduct[] {
  let stocked = stockedLists.get(products);
  if (stocked?.stock !== stock) {
    stocked = { stock, products: applyRldLocalStock(products, stock) };
    stockedLists.set(products, stocked);
  }
  return stocked.products;
}

/** Only a dispensary's sales are taken off its stock on the device. */
async function savedProducts(snapshot: BootstrapSnapshot): Promise<readonly PosProduct[]> {
  const { storeContext, businessType, initialProducts } = snapshot;
  if (!storeContext || !isCannabisBusiness(storeContext.businessType ?? businessType)) return initialProducts;
  return withLocalStock(initialProducts, await mobileLocalRldStock(storeContext.id));
}

/** Fails when `owner` is no longer the one at the register. */
export async function loadSavedSnapshot(owner: OfflineOwner): Promise<BootstrapSnapshot | null> {
  const record = await savedStartData.loadFor(owner);
  owner.assertCurrent();
  return record && record.snapshot;
}

async function loadSaved(owner: OfflineOwner) {
  const snapshot = await loadSavedSnapshot(owner);
  if (!snapshot) return null;
  const products = await savedProducts(snapshot);
  owner.assertCurrent();
  prepareSearch(products);
  return { snapshot, products };
}

/** The saved start data. A register that opens from it spares its first keystroke the reads. */
export async function loadSnapshotForOffline(): Promise<BootstrapSnapshot | null> {
  const saved = await loadSaved(captureOfflineOwner());
  return saved && saved.snapshot;
}

/** With the products that can't be sold. */
async function savedCatalog(menuId: number): Promise<OfflineCatalogState> {
  const saved = await loadSaved(captureOfflineOwner());
  if (!saved?.snapshot.storeContext?.menuId || saved.snapshot.storeContext.menuId !== menuId)
    return { categories: [], products: [] };
  return { categories: saved.snapshot.categories ?? [], products: saved.products };
}

/** What can be sold from the saved start data; null while the device is connected. No caller in the app. */
export async function getCatalogStateForOffline(menuId: number): Promise<OfflineCatalogState | null> {
  if (connectivityStore.isConnected()) return null;
  const saved = await savedCatalog(menuId);
  return { ...saved, products: saved.products.filter(isRldCatalogProductAvailable) };
}

export function getCategories(menuId: number, refresh = false): Promise<PosCategory[]> {
  return onlineOrSaved(
    async () => {
      const reply = await cashierApi.menu.getCategories(menuId, refresh);
      return mapCategories(listReply(reply, 'The categories could not be loaded.'));
    },
    async () => (await savedCatalog(menuId)).categories,
  );
}

// Every keystroke of a search goes through the whole live catalog, whose records stay the same until it is reloaded.
const mappedLiveProducts = new WeakMap<object, PosProduct[]>();

function mapLiveProduct(record: object): PosProduct[] {
  let mapped = mappedLiveProducts.get(record);
  if (!mapped) {
    mapped = mapProducts([record]);
    mappedLiveProducts.set(record, mapped);
    // Paid for with the first page, not with the first keystroke.
    mapped.forEach(searchTextOf);
  }
  return mapped;
}

async function liveProducts({ storeId, menuId, refresh = false }: CatalogPageQuery) {
  if (!storeId) return null;
  const catalog = await loadUsableLiveCatalog(storeId, menuId, { background: !refresh, refresh });
  return catalog && productsWithEdits(storeId, menuId, catalog).flatMap(mapLiveProduct);
}

async function withLiveStock({ storeId, menuId }: CatalogPageQuery, rows: ProductDetail[]): Promise<PosProduct[]> {
  return mapProducts(storeId ? await applyMobileRldBrowseStock(storeId, menuId, rows) : rows);
}

/** The service has no page of the products that need a price, so they are picked from the whole menu. */
async function wholeMenu(query: CatalogPageQuery): Promise<PosProduct[]> {
  const { menuId, storeId, refresh } = query;
  const catalog = await brivelApi.catalog.fetchPosCatalog(menuId, { storeId, refresh });
  return withLiveStock(query, productsIn(asRecord(catalog).products));
}

async function menuPage(query: CatalogPageQuery): Promise<PosProduct[]> {
  const { menuId, categoryId, pageIndex, pageSize, search, refresh } = query;
  const page = { menuId, pageIndex, pageSize, search, refresh };
  const reply = isRealCategory(categoryId)
    ? await cashierApi.menu.getProductsByCategory({ ...page, categoryId })
    : await cashierApi.menu.getProducts(page);
  const rows = productsIn(listReply(reply, 'The products could not be loaded.'));
  return withLiveStock(query, rows);
}

async function onlinePage(query: CatalogPageQuery): Promise<PosProduct[]> {
  const place = query.storeId ? placeHere(query.storeId, query.menuId) : null;
  const mark = catalogEdits.mark();
  const live = await liveProducts(query);
  if (live) return filterAndPageCatalogProducts(live, query);
  const needsPrice = query.categoryId === POS_CATEGORY_NEEDS_PRICE;
  const read = await (needsPrice ? wholeMenu(query) : menuPage(query));
  // The reply may have been on its way when one of its products was edited.
  const products = place ? changedProducts(read, catalogEdits.since(place, mark)) : read;
  return needsPrice
    ? filterAndPageCatalogProducts(products, query)
    : products.filter((product) => isRldCatalogProductAvailable(product));
}

/** A page of the service's menu loses its unavailable products after paging, so a short one need not be the last. */
export function getProducts(query: CatalogPageQuery): Promise<PosProduct[]> {
  return onlineOrSaved(
    () => onlinePage(query),
    // Paging asks only the products that match whether they can be sold, which spares a keystroke the others.
    async () => filterAndPageCatalogProducts((await savedCatalog(query.menuId)).products, query),
  );
}
