import { brivelApi } from '@brivel/api';
import { asRecord, isRecord, numberOr, trimmedText } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';
import { loadMobileRldCatalog, selectRldCatalogProductsForAdministration } from '@brivel/regulator';
import { listReply } from '../start-data/list-reply';
import { normalizeProducts } from './editor-lists';

export interface EditorProductOptions {
  /** Also what can't be sold: back stock, waste and inactive products. */
  readonly includeAllStockRooms?: boolean;
  readonly isCannabis?: boolean;
}

const NOT_LOADED = 'The products could not be loaded.';
const LINK_CHECK_MS = 10_000;
const LINK_UNCHECKED = 'Your store catalog details could not be checked. Please retry before editing products.';

async function pagedProducts(menuId: number, pageSize: number, mostPages: number): Promise<ProductDetail[]> {
  const pages: unknown[][] = [];
  for (let pageIndex = 0; pageIndex < mostPages; pageIndex++) {
    const request = { menuId, categoryId: 0, pageSize, pageIndex, onlyActive: false };
    const reply = await brivelApi.catalog.fetchProductsPaged(request);
    const page = listReply(isRecord(reply) && 'content' in reply ? reply.content : reply, NOT_LOADED);
    pages.push(page);
    if (page.length < pageSize) break;
  }
  return normalizeProducts(pages.flat());
}

export function fetchProductsIncludingInactive(menuId: number): Promise<ProductDetail[]> {
  return pagedProducts(menuId, 2000, 10);
}

/** The first two sources are only quicker than the pages, so their failures fail nothing. */
async function productsOnSale(menuId: number, storeId: number | null | undefined): Promise<ProductDetail[]> {
  const live = storeId ? await loadMobileRldCatalog(storeId, menuId).catch(() => null) : null;
  if (live) return normalizeProducts(live.products);
  const { products } = asRecord(await brivelApi.catalog.fetchPosCatalog(menuId).catch(() => null));
  return Array.isArray(products) ? normalizeProducts(products) : pagedProducts(menuId, 50, 200);
}

/** Stores may share a menu, and one store's editor must not change the batches of another's location. */
async function productsOfOwnLocation(menuId: number, storeId: number): Promise<ProductDetail[]> {
  const request = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeUp = new Promise<never>((_, fail) => {
    timer = setTimeout(() => {
      fail(new Error(LINK_UNCHECKED));
      request.abort();
    }, LINK_CHECK_MS);
  });
  const [products, status] = await Promise.all([
    fetchProductsIncludingInactive(menuId),
    Promise.race([timeUp, brivelApi.cannabisCompliance.transitionStatus(storeId, request.signal)]),
  ]).finally(() => clearTimeout(timer));

  const { effectiveProvider, rldLocationId } = asRecord(status);
  if (!['RLD', 'DAV2I'].includes(trimmedText(effectiveProvider).toUpperCase())) return products;
  const locationId = numberOr(rldLocationId, 0);
  if (locationId <= 0) throw new Error(LINK_UNCHECKED);
  return selectRldCatalogProductsForAdministration(products, locationId);
}

export function fetchProducts(
  menuId: number,
  storeId?: number | null,
  { includeAllStockRooms, isCannabis }: EditorProductOptions = {},
): Promise<ProductDetail[]> {
  if (!includeAllStockRooms) return productsOnSale(menuId, storeId);
  return storeId && isCannabis ? productsOfOwnLocation(menuId, storeId) : fetchProductsIncludingInactive(menuId);
}
