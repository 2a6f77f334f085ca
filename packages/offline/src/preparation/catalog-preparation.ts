import { catalogSyncService } from '@brivel/catalog';
import type { BootstrapSnapshot } from '@brivel/records';
import { prepareOfflineCardPolicy } from './card-policy';

/** Readies the start data for selling without a connection, and saves it once it is ready. */
export async function prepareOfflineCatalog(snapshot: BootstrapSnapshot): Promise<void> {
  if (!snapshot.initialProductsComplete || !snapshot.storeContext?.menuId) return;
  await catalogSyncService.prepare(snapshot);
  // Many stores have no reader. Without the policy cards are refused offline, and cash still works.
  await prepareOfflineCardPolicy(snapshot).catch(() => undefined);
}
