/*
 * Holds the steps that a discovery runs in order: sync the inventory, reload the catalog on the
 * result, then pick the records whose products are still not there.
 */
import { brivelApi, readRldInventorySync, type RldInventorySyncReply, type RldPendingSetupItem } from '@brivel/api';
import { device } from '@brivel/device';
import { clearMobileRldCatalog, loadMobileRldCatalog, type RldLiveCatalog } from '../live-catalog';
import type { StoreMenu } from './import.types';
import { rldProductsAwaitingImport } from './pending-rows';

export interface InventorySync extends RldInventorySyncReply {
  /** Sales made on this device since then are not in the inventory yet. */
  readonly startedAt: number;
}

export async function syncInventory({ storeId, menuId }: StoreMenu): Promise<InventorySync> {
  // Taken before the request, so that a sale made while the server works counts as later than the
  // inventory.
  const startedAt = device.clock.now();
  const result = await brivelApi.cannabisCompliance.syncRldInventoryAndRetrieve(storeId, { menuId });
  return { ...readRldInventorySync(result), startedAt };
}

/** Builds the live catalog anew on the inventory that the sync has just retrieved. */
export async function reloadCatalog(
  { storeId, menuId }: StoreMenu,
  { inventory, startedAt }: InventorySync,
  assertScope: () => void,
): Promise<RldLiveCatalog | null> {
  // Must come before the clearing, or an outdated run would throw away a catalog that is still in
  // use.
  assertScope();
  clearMobileRldCatalog(storeId, menuId);
  const inventorySnapshot = inventory ? { inventory, startedAt } : undefined;
  const catalog = await loadMobileRldCatalog(storeId, menuId, { refresh: true, assertScope, inventorySnapshot });
  assertScope();
  return catalog;
}

/**
 * Ids become numbers because a set does not match "2" with 2. A null catalog gives an empty set,
 * so only READY records with a product are left out.
 */
export function stillAwaiting({ pendingSetup }: InventorySync, catalog: RldLiveCatalog | null): RldPendingSetupItem[] {
  return rldProductsAwaitingImport(pendingSetup, new Set(catalog?.products.map(({ id }) => Number(id))));
}
