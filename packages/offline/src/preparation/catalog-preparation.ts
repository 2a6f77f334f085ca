import { catalogSyncService, orderContextRepository } from '@brivel/catalog';
import { authStore, captureOfflineOwner, type OfflineOwner, offlineStorage } from '@brivel/core';
import type { BootstrapSnapshot, StoreContext } from '@brivel/records';
import { prepareOfflineCardPolicy } from './card-policy';
import { type CatalogMarker, catalogMarkerOf, isCatalogPrepared } from './catalog-marker';
import { offlineBootstrap } from './offline-bootstrap';

interface Preparation {
  readonly snapshot: BootstrapSnapshot;
  readonly store: StoreContext;
  readonly menuId: number;
  readonly marker: CatalogMarker;
  readonly owner: OfflineOwner;
}

async function fetchCatalog({ snapshot, store, menuId, marker, owner }: Preparation): Promise<void> {
  const productIds = snapshot.initialProducts.map(({ id }) => id);
  const { failed } = await catalogSyncService.syncProductDetails(store.id, menuId, productIds);
  owner.assertCurrent();
  if (failed > 0) throw new Error(`${failed} product option records could not be prepared.`);

  for (const orderType of store.orderTypes) {
    // Reading them is what keeps them on the device.
    await orderContextRepository.getCheckoutFields(orderType.id);
    owner.assertCurrent();
  }
  await offlineStorage.set(marker.key, marker.identity, owner.scope);
  owner.assertCurrent();
  await offlineBootstrap.save(snapshot, authStore.getState().tenantSlug ?? '');
  owner.assertCurrent();
}

async function prepare(preparation: Preparation): Promise<void> {
  const { snapshot, marker, owner } = preparation;
  owner.assertCurrent();
  const prepared = await isCatalogPrepared(marker, owner.scope);
  owner.assertCurrent();
  if (!prepared) await fetchCatalog(preparation);
  // Many stores have no reader. Without the policy cards are refused offline, and cash still works.
  await prepareOfflineCardPolicy(snapshot).catch(() => undefined);
}

export function createCatalogPreparation() {
  const running = new Map<string, Promise<void>>();

  /** Fetches what selling this catalog offline needs, once for each content. A call during its run joins that run. */
  return async function prepareOfflineCatalog(snapshot: BootstrapSnapshot): Promise<void> {
    const store = snapshot.storeContext;
    if (!snapshot.initialProductsComplete || !store?.menuId) return;

    const owner = captureOfflineOwner();
    const marker = catalogMarkerOf(snapshot);
    const name = `${owner.scope.key}:${marker.key}:${marker.identity}`;
    const run =
      running.get(name) ??
      prepare({ snapshot, store, menuId: store.menuId, marker, owner }).finally(() => running.delete(name));
    running.set(name, run);
    return run;
  };
}

export const prepareOfflineCatalog = createCatalogPreparation();
