import { cashierApi } from '@brivel/api';
import { getActiveOfflineRuntimeScope, offlineStorage } from '@brivel/core';
import { isRecord, recordsIn, type UnknownRecord } from '@brivel/core/values';
import type { ProductBundle, ProductDetail } from '@brivel/records';
import { getEligibleProductsForBundle, parseBundleRow, type ParsedBundle } from '@brivel/sale-rules';
import { mapBundleDetail, mapBundleSummary } from '../deals/deal-records';
import { catalogKeys, tellNotKept } from '../offline-catalog/stored-catalog';
import { isProductDetail, productsIn } from '../product/product-facts';
import { listReply } from '../start-data/list-reply';
import { onlineOrSaved } from './online-or-saved';
import { getProductById } from './product-detail';

const PAGE_SIZE = 1000;

const DEALS_UNREAD = 'The deals could not be loaded.';

/** Those that were read last hold until the service answers again, or guests would pay more than they were told. */
export async function getActiveProductBundles(menuId: number, storeId?: number | null): Promise<ProductBundle[]> {
  const scope = getActiveOfflineRuntimeScope();
  const key = catalogKeys(storeId ?? 0, menuId).deals;

  async function fromService(): Promise<unknown[]> {
    const deals = listReply(await cashierApi.bundles.getActiveByMenu(menuId, storeId), DEALS_UNREAD);
    await offlineStorage.set(key, deals, scope).catch(tellNotKept);
    return deals;
  }

  async function saved(failure: unknown = new Error(DEALS_UNREAD)): Promise<unknown[]> {
    const deals = await offlineStorage.get(key, scope);
    if (!Array.isArray(deals)) throw failure;
    return deals;
  }

  const deals = await onlineOrSaved(() => fromService().catch(saved), saved);
  return recordsIn(deals).map(mapBundleSummary);
}

export async function getProductBundleById(bundleId: number): Promise<ProductBundle | null> {
  const row = await cashierApi.bundles.getById(bundleId);
  return isRecord(row) ? mapBundleDetail(row) : null;
}

async function menuProductsById(menuId: number): Promise<Map<number, ProductDetail>> {
  const products = new Map<number, ProductDetail>();
  for (let pageIndex = 0; ; pageIndex++) {
    const reply = await cashierApi.menu.getProducts({ menuId, pageSize: PAGE_SIZE, pageIndex, search: '' });
    const page = listReply(reply, "The deal's products could not be loaded.");
    const knownBefore = products.size;
    for (const product of productsIn(page)) {
      if (!products.has(Number(product.id))) products.set(Number(product.id), product);
    }
    // A service that ignores the page index would send the same full page for ever.
    if (page.length < PAGE_SIZE || products.size === knownBefore) return products;
  }
}

function namedProductIds({ productRules, slots }: ParsedBundle): number[] {
  const namers = [...productRules, ...slots.flatMap((slot) => slot.options)];
  return [...new Set(namers.flatMap(({ productId }) => productId || []))];
}

/** The products that a deal may hold, each with its details where those can be read. */
export async function getBundleProducts(
  bundle: ProductBundle | UnknownRecord,
  menuId: number,
): Promise<ProductDetail[]> {
  const deal = parseBundleRow(bundle);
  if (!deal) return [];

  const products = await menuProductsById(menuId);
  const unlisted = namedProductIds(deal).filter((id) => !products.has(id));
  await Promise.all(
    unlisted.map(async (id) => {
      // A deal may still name a product that is gone; the others can be picked all the same.
      const product = await cashierApi.menu.getProductById(id).catch(() => null);
      if (isProductDetail(product)) products.set(id, product);
    }),
  );

  const eligible = getEligibleProductsForBundle(deal, [...products.values()]);
  return Promise.all(eligible.map((product) => getProductById(product.id, menuId).catch(() => product)));
}
