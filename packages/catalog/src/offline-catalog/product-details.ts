import { createWriteChain, getActiveOfflineRuntimeScope, type OfflineRuntimeScope, offlineStorage } from '@brivel/core';
import { withoutAbsent } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';
import { isProductDetail } from '../product/product-facts';
import { catalogEdits } from './catalog-edits';
import { type CatalogPlace, placeKey, whenSignedOut } from './catalog-place';
import { overKeptDetail, type ReadDetail } from './complete-detail';
import type { ProductChange } from './product-change';
import { catalogKeys } from './stored-catalog';

function detailKey(storeId: number, menuId: number, productId: number): string {
  return `${catalogKeys(storeId, menuId).detailPrefix}${productId}`;
}

export async function getCachedProductDetail(
  storeId: number,
  menuId: number,
  productId: number,
  scope?: OfflineRuntimeScope,
): Promise<ProductDetail | null> {
  const detail = await offlineStorage.get(detailKey(storeId, menuId, productId), scope);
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

// An edit and a read that began before it may both be writing.
const inTurn = createWriteChain();

/** Of the newest read of each product that was kept. */
const keptMarks = new Map<string, number>();
whenSignedOut(() => keptMarks.clear());

/**
 * Keeps what was read, with what was edited since the read began, unless a read that began later has been kept. Answers
 * with the product as it is kept.
 */
export function keepDetail(
  place: CatalogPlace,
  productId: number,
  { detail, mark }: Pick<ReadDetail, 'detail' | 'mark'>,
): Promise<ProductDetail> {
  return inTurn(async () => {
    const name = `${placeKey(place)}:${productId}`;
    const kept = await getCachedProductDetail(place.storeId, place.menuId, productId, place.scope);
    if (kept && (keptMarks.get(name) ?? 0) > mark) return kept;
    keptMarks.set(name, mark);
    // They are missing when they could not be read.
    const tagged = withoutAbsent({ ...detail, controlledTags: detail.controlledTags ?? kept?.controlledTags });
    const missed = catalogEdits.since(place, mark).get(productId);
    const current = missed ? overKeptDetail(missed, tagged) : tagged;
    await setCachedProductDetail(place.storeId, place.menuId, productId, current, place.scope);
    return current;
  });
}

/** For an edit that has been noted. */
export function changeDetail({ storeId, menuId, scope }: CatalogPlace, productId: number, change: ProductChange) {
  return inTurn(async () => {
    const kept = await getCachedProductDetail(storeId, menuId, productId, scope);
    if (kept) await setCachedProductDetail(storeId, menuId, productId, overKeptDetail(change, kept), scope);
  });
}

export function removeCachedProductDetail(
  storeId: number,
  menuId: number,
  productId: number,
  scope: OfflineRuntimeScope,
): Promise<void> {
  return offlineStorage.remove(detailKey(storeId, menuId, productId), scope);
}
