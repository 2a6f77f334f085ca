import { cashierApi } from '@brivel/api';
import { captureOfflineOwner, getActiveOfflineRuntimeScope, offlineStorage } from '@brivel/core';
import { isFiniteNumber } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';
import { isProductDetail, requireProduct } from '../product/product-facts';
import { catalogKeys } from './stored-catalog';

export interface ProductDetailSyncResult {
  readonly synced: number;
  readonly failed: number;
}

function detailKey(storeId: number, menuId: number, productId: number): string {
  return `${catalogKeys(storeId, menuId).detailPrefix}${productId}`;
}

export async function getCachedProductDetail(
  storeId: number,
  menuId: number,
  productId: number,
): Promise<ProductDetail | null> {
  const detail = await offlineStorage.get(detailKey(storeId, menuId, productId));
  return isProductDetail(detail) ? detail : null;
}

/** The products whose details are there. Reading thousands one by one would keep the device busy while the day begins. */
export async function getCachedProductDetailIds(
  storeId: number,
  menuId: number,
  scope = getActiveOfflineRuntimeScope(),
): Promise<ReadonlySet<number>> {
  const { detailPrefix } = catalogKeys(storeId, menuId);
  const keys = await offlineStorage.getAllKeys(detailPrefix, scope);
  return new Set(keys.map((key) => Number(key.slice(detailPrefix.length))));
}

export function setCachedProductDetail(
  storeId: number,
  menuId: number,
  productId: number,
  detail: ProductDetail,
  scope = getActiveOfflineRuntimeScope(),
): Promise<void> {
  return offlineStorage.set(detailKey(storeId, menuId, productId), detail, scope);
}

export async function invalidateProductDetails(storeId: number, menuId: number): Promise<void> {
  const scope = getActiveOfflineRuntimeScope();
  const keys = await offlineStorage.getAllKeys(catalogKeys(storeId, menuId).detailPrefix, scope);
  await Promise.all(keys.map((key) => offlineStorage.remove(key, scope)));
}

/** Fetches the details afresh, one at a time. Never fails: a product that does is counted. */
export async function syncProductDetails(
  storeId: number,
  menuId: number,
  productIds: readonly number[],
): Promise<ProductDetailSyncResult> {
  const owner = captureOfflineOwner();
  const result = { synced: 0, failed: 0 };
  for (const productId of new Set(productIds.filter((id) => isFiniteNumber(id) && id > 0))) {
    try {
      owner.assertCurrent();
      // Removed first: after an edit, no detail is better than selling at the old one's prices.
      await offlineStorage.remove(detailKey(storeId, menuId, productId), owner.scope);
      const detail = await cashierApi.menu.getProductDetailForPos(productId);
      owner.assertCurrent();
      await setCachedProductDetail(storeId, menuId, productId, requireProduct(detail), owner.scope);
      result.synced += 1;
    } catch {
      result.failed += 1;
    }
  }
  return result;
}
