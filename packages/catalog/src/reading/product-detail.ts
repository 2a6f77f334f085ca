import { captureOfflineOwner } from '@brivel/core';
import { withoutAbsent } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';
import { overKeptDetail, readDetail } from '../offline-catalog/complete-detail';
import { getCachedProductDetail, keepDetail } from '../offline-catalog/product-details';
import { loadSavedSnapshot } from './catalog-pages';
import { onlineOrSaved } from './online-or-saved';

/** Always the service's present record while there is a connection, and then kept for the time without one. */
export async function getProductById(productId: number, menuId?: number | null): Promise<ProductDetail> {
  const owner = captureOfflineOwner();
  const store = (await loadSavedSnapshot(owner))?.storeContext;
  const menu = menuId ?? store?.menuId ?? undefined;
  // Without a store and a menu there is no copy.
  const place = store && menu ? { storeId: store.id, menuId: menu, scope: owner.scope } : null;

  async function keptDetail(): Promise<ProductDetail | null> {
    const kept = place && (await getCachedProductDetail(place.storeId, place.menuId, productId, place.scope));
    owner.assertCurrent();
    return kept;
  }

  async function fromService(): Promise<ProductDetail> {
    const { detail, isWhole, mark } = await readDetail(productId, menu);
    owner.assertCurrent();
    // Not kept as it is when something is missing: offline it would pass for a product without options.
    const kept = isWhole ? null : await keptDetail();
    const current = kept ? overKeptDetail(detail, kept) : detail;
    if (!place || !(isWhole || kept)) return current;
    // A full storage must not fail the read: the register would sell the bare card, without options or tier.
    const answer = await keepDetail(place, productId, { detail: current, mark }).catch(() => current);
    owner.assertCurrent();
    return answer;
  }

  return onlineOrSaved(fromService, async () => {
    const kept = await keptDetail();
    if (!kept) throw new Error('Product details are not cached for offline use.');
    return withoutAbsent({ ...kept, menuId: kept.menuId ?? menu });
  });
}
