import { connectivityStore } from '@brivel/core';
import { catalogSyncService } from '../offline-catalog/catalog-sync-service';

/** A store's or a menu's id. Without both, a change is sent but the device's copy stays as it is. */
export type CatalogPlaceId = number | null | undefined;

/** Sends a change, and answers only once the device's copy of the catalog has been read again. */
export async function mutate<Result>(
  storeId: CatalogPlaceId,
  menuId: CatalogPlaceId,
  operation: () => Promise<Result>,
  assertScope?: () => void,
): Promise<Result> {
  assertScope?.();
  if (!connectivityStore.isConnected())
    throw new Error('Catalog edits require a connection. Reconnect, then try again.');
  const result = await operation();
  assertScope?.();
  // The change stands whatever becomes of this pass, and the next pass makes up for it.
  if (storeId && menuId) await catalogSyncService.syncCatalog(storeId, menuId, assertScope);
  assertScope?.();
  return result;
}

/** The service's operation as an edit, which takes the store and the menu before its own arguments. */
export function edit<Arguments extends unknown[], Result>(operation: (...given: Arguments) => Promise<Result>) {
  return (storeId: CatalogPlaceId, menuId: CatalogPlaceId, ...given: Arguments): Promise<Result> =>
    mutate(storeId, menuId, () => operation(...given));
}

/** For a service operation that names the store too: it gets null when there is none. */
export function storeEdit<Arguments extends unknown[], Result>(
  operation: (storeId: number | null, ...given: Arguments) => Promise<Result>,
) {
  return (storeId: CatalogPlaceId, menuId: CatalogPlaceId, ...given: Arguments): Promise<Result> =>
    mutate(storeId, menuId, () => operation(storeId ?? null, ...given));
}
