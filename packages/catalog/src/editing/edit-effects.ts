import type { BulkModifyProductPriceRequest, Id } from '@brivel/api';
import { asRecord, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { CatalogEdit } from '../offline-catalog/edited-products';
import { DERIVED_PRICES, type ProductChange } from '../offline-catalog/product-change';

// What an edit did to the products, for the shelf to show it before the catalog is read again.

/** It shows in the menu's lists alone. */
export const menuLists = (): CatalogEdit => 'lists';

/** Any product may refer to what was edited. */
export const sharedOptions = (): CatalogEdit => 'options';

export const changed = (productId: Id, change?: ProductChange): CatalogEdit => ({
  productIds: [Number(productId)],
  ...(change && { change }),
});

export function savedProduct(productId: number, payload: UnknownRecord): CatalogEdit {
  const { basePrice, cashPrice, pricing } = payload;
  // The old prices are still in the payload that brings the new one.
  const isRepriced = basePrice != null && (asRecord(pricing).cashPrice ?? cashPrice) !== basePrice;
  return changed(productId, { ...payload, ...(isRepriced && DERIVED_PRICES) });
}

export const switched = (productIds: readonly Id[], active: boolean): CatalogEdit => ({
  productIds: productIds.map(Number),
  change: { active, catalogActive: active },
});

/** The shortest snooze, until the service's own time has been read. */
const SNOOZE_MS = 4 * 60 * 60 * 1000;

export const snoozed = (productId: Id): CatalogEdit =>
  changed(productId, { snoozeActiveUntil: new Date(device.clock.now() + SNOOZE_MS).toISOString() });

export const repriced = (_: unknown, [request]: readonly [BulkModifyProductPriceRequest]): CatalogEdit => ({
  productIds: request.productIds,
  ...(request.priceType === 'SET' && request.fixedPrice !== undefined && { change: { basePrice: request.fixedPrice } }),
});
