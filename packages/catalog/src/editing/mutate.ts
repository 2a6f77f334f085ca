import { wasRefused } from '@brivel/api';
import { connectivityStore, getActiveOfflineRuntimeScope, isOfflineRuntimeScopeActive } from '@brivel/core';
import { catalogSyncService } from '../offline-catalog/catalog-sync-service';
import type { CatalogEdit } from '../offline-catalog/edited-products';

/** A store's or a menu's id. Without both, a change is sent but the device's copy stays as it is. */
export type CatalogPlaceId = number | null | undefined;

/** Sends a change, and hands it to the keeper of the device's copy once the service has taken it. */
export async function mutate<Result>(
  storeId: CatalogPlaceId,
  menuId: CatalogPlaceId,
  operation: () => Promise<Result>,
  editOf: (result: Result) => CatalogEdit,
  assertScope?: () => void,
): Promise<Result> {
  assertScope?.();
  if (!connectivityStore.isConnected())
    throw new Error('Catalog edits require a connection. Reconnect, then try again.');
  const scope = getActiveOfflineRuntimeScope();
  async function take(edited: CatalogEdit): Promise<void> {
    if (storeId && menuId && isOfflineRuntimeScopeActive(scope))
      await catalogSyncService.takeEdit(storeId, menuId, edited);
  }

  let result: Result;
  try {
    result = await operation();
  } catch (failure) {
    // The service may have taken it all the same. Its menu will tell.
    if (!wasRefused(failure)) await take('lists');
    throw failure;
  }
  assertScope?.();
  await take(editOf(result));
  assertScope?.();
  return result;
}

/** The service's operation as an edit, which takes the store and the menu before its own arguments. */
export function edit<Arguments extends unknown[], Result>(
  operation: (...given: Arguments) => Promise<Result>,
  editOf: (result: Result, given: NoInfer<Arguments>) => CatalogEdit,
) {
  return (storeId: CatalogPlaceId, menuId: CatalogPlaceId, ...given: Arguments): Promise<Result> =>
    mutate(
      storeId,
      menuId,
      () => operation(...given),
      (result) => editOf(result, given),
    );
}

/** For a service operation that names the store too: it gets null when there is none. */
export function storeEdit<Arguments extends unknown[], Result>(
  operation: (storeId: number | null, ...given: Arguments) => Promise<Result>,
  editOf: (result: Result, given: NoInfer<Arguments>) => CatalogEdit,
) {
  return (storeId: CatalogPlaceId, menuId: CatalogPlaceId, ...given: Arguments): Promise<Result> =>
    mutate(
      storeId,
      menuId,
      () => operation(storeId ?? null, ...given),
      (result) => editOf(result, given),
    );
}
