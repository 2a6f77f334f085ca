import { cashierApi } from '@brivel/api';
import { cannabisProductClassification } from '@brivel/cannabis';
import { captureOfflineOwner, connectivityStore, type OfflineOwner } from '@brivel/core';
import { withoutAbsent } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';
import { getCachedProductDetail, setCachedProductDetail } from '../offline-catalog/product-details';
import { enrichProductRecord, hasAddOns, hasVariantGroups } from '../options/menu-modifiers';
import { listedRecords, productCannabisRecord, requireProduct } from '../product/product-facts';
import { isListReply } from '../start-data/list-reply';
import { loadSavedSnapshot } from './saved-bootstrap';

/** One product's entry in the owner's detail cache. Without a store and a menu there is none. */
function cacheEntry(owner: OfflineOwner, storeId: number | undefined, menuId: number | undefined, productId: number) {
  return {
    async read(): Promise<ProductDetail | null> {
      const cached = storeId && menuId ? await getCachedProductDetail(storeId, menuId, productId) : null;
      owner.assertCurrent();
      return cached;
    },
    async keep(detail: ProductDetail): Promise<ProductDetail> {
      if (!storeId || !menuId) return detail;
      owner.assertCurrent();
      // A full storage must not fail the read: the register would sell the bare card, without options or tier.
      await setCachedProductDetail(storeId, menuId, productId, detail, owner.scope).catch(() => {});
      owner.assertCurrent();
      return detail;
    },
  };
}

function onMenu(detail: ProductDetail, menuId: number | undefined): ProductDetail {
  return withoutAbsent({ ...detail, menuId: detail.menuId ?? menuId });
}

/** Null when the menu could not be read. */
async function filledFromMenu(product: ProductDetail, menuId: number): Promise<ProductDetail | null> {
  try {
    const [groups, addOns] = await Promise.all([
      hasVariantGroups(product) ? [] : cashierApi.menu.getVariantGroups(menuId),
      hasAddOns(product) ? [] : cashierApi.menu.getAddOns(menuId),
    ]);
    // Taken for an empty list, a reply that is no list would strip the kept record of its options or add-ons.
    if (![groups, addOns].every(isListReply)) return null;
    return enrichProductRecord(product, listedRecords(groups), listedRecords(addOns));
  } catch {
    return null;
  }
}

/** An empty list beside links to the menu is one that was not filled in, not a product that lost its options. */
function freshOrCached<List extends readonly unknown[]>(
  fresh: List | null | undefined,
  links: readonly unknown[] | null | undefined,
  cached: List | null | undefined,
): List | null | undefined {
  return fresh?.length === 0 && links?.length ? (cached ?? fresh) : (fresh ?? cached);
}

function overCached(fresh: ProductDetail, cached: ProductDetail): ProductDetail {
  const cannabis = productCannabisRecord(fresh);
  const wasRegulated = cannabisProductClassification(cached) === 'REGULATED';
  return withoutAbsent({
    ...cached,
    ...fresh,
    cannabisClassification: wasRegulated
      ? 'REGULATED'
      : (fresh.cannabisClassification ?? cached.cannabisClassification),
    ...(cannabis && { productCannabisModel: cannabis, productCannabis: cannabis }),
    productVariantGroups: freshOrCached(fresh.productVariantGroups, fresh.variantMappings, cached.productVariantGroups),
    productAddOnList: freshOrCached(fresh.productAddOnList, fresh.addOnIds, cached.productAddOnList),
  });
}

/** Always the service's present record while there is a connection, and then kept for the time without one. */
export async function getProductById(productId: number, menuId?: number | null): Promise<ProductDetail> {
  const owner = captureOfflineOwner();
  const store = (await loadSavedSnapshot(owner))?.storeContext;
  const menu = menuId ?? store?.menuId ?? undefined;
  const cache = cacheEntry(owner, store?.id, menu, productId);

  if (!connectivityStore.isConnected()) {
    const cached = await cache.read();
    if (!cached) throw new Error('Product details are not cached for offline use.');
    return onMenu(cached, menu);
  }

  const reply = await cashierApi.menu.getProductDetailForPos(productId);
  owner.assertCurrent();
  const fresh = onMenu(requireProduct(reply), menu);
  const filled = menu ? await filledFromMenu(fresh, menu) : fresh;
  owner.assertCurrent();
  if (filled) return cache.keep(filled);

  // Not kept as it is: offline it would pass for a product without options.
  const cached = await cache.read();
  return cached ? cache.keep(overCached(fresh, cached)) : fresh;
}
