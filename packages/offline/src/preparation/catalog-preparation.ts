import { catalogSyncService, orderContextRepository } from '@brivel/catalog';
import { authStore, captureOfflineOwner, connectivityStore, type OfflineOwner, offlineStorage } from '@brivel/core';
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
  /** True once this menu's preparation has been asked for with other content. */
  readonly isOvertaken: () => boolean;
}

async function fetchDetails({ store, menuId, owner }: Preparation, productIds: readonly number[]): Promise<void> {
  const { failed } = await catalogSyncService.syncProductDetails(store.id, menuId, productIds);
  owner.assertCurrent();
  if (failed > 0) throw new Error(`${failed} product option records could not be prepared.`);
}

/** Refreshing the menu by hand empties the stored details, also where the catalog's content stays the same. */
async function restoreDetails(preparation: Preparation): Promise<void> {
  const { snapshot, store, menuId, owner } = preparation;
  const kept = await catalogSyncService.getCachedProductDetailIds(store.id, menuId, owner.scope);
  owner.assertCurrent();
  const productIds = snapshot.initialProducts.map(({ id }) => id);
  await fetchDetails(
    preparation,
    productIds.filter((id) => !kept.has(id)),
  );
}

async function fetchCatalog(preparation: Preparation): Promise<void> {
  const { snapshot, store, marker, owner, isOvertaken } = preparation;
  const productIds = snapshot.initialProducts.map(({ id }) => id);
  await fetchDetails(preparation, productIds);

  for (const orderType of store.orderTypes) {
    // Reading them is what keeps them on the device. Offline the read would answer "none" and fetch nothing.
    if (!connectivityStore.isConnected()) throw new Error('The connection was lost.');
    await orderContextRepository.getCheckoutFields(orderType.id);
    owner.assertCurrent();
  }
  // A slow run must not put yesterday's prices back over the newer snapshot.
  if (isOvertaken()) return;
  await offlineStorage.set(marker.key, marker.identity, owner.scope);
  owner.assertCurrent();
  if (!isOvertaken()) await offlineBootstrap.save(snapshot, authStore.getState().tenantSlug ?? '');
  owner.assertCurrent();
}

async function prepare(preparation: Preparation): Promise<void> {
  const { snapshot, marker, owner } = preparation;
  owner.assertCurrent();
  const prepared = await isCatalogPrepared(marker, owner.scope);
  owner.assertCurrent();
  await (prepared ? restoreDetails(preparation) : fetchCatalog(preparation));
  // Many stores have no reader. Without the policy cards are refused offline, and cash still works.
  await prepareOfflineCardPolicy(snapshot).catch(() => undefined);
}

export function createCatalogPreparation() {
  const running = new Map<string, { readonly run: Promise<void>; readonly owner: OfflineOwner }>();
  const newestIdentity = new Map<string, string>();

  /** Fetches what selling this catalog offline needs, once for each content. A call during its run joins that run. */
  return async function prepareOfflineCatalog(snapshot: BootstrapSnapshot): Promise<void> {
    const store = snapshot.storeContext;
    if (!snapshot.initialProductsComplete || !store?.menuId) return;

    const owner = captureOfflineOwner();
    const marker = catalogMarkerOf(snapshot);
    const menu = `${owner.scope.key}:${marker.key}`;
    const name = `${menu}:${marker.identity}`;
    newestIdentity.set(menu, marker.identity);
    const earlier = running.get(name);
    if (earlier?.owner.isCurrent()) return earlier.run;

    const isOvertaken = () => newestIdentity.get(menu) !== marker.identity;
    const preparation = { snapshot, store, menuId: store.menuId, marker, owner, isOvertaken };
    // The last cashier's run is bound to end without a result, so this one follows it instead of joining it.
    const run: Promise<void> = Promise.allSettled([earlier?.run])
      .then(() => prepare(preparation))
      .finally(() => running.get(name)?.run === run && running.delete(name));
    running.set(name, { run, owner });
    return run;
  };
}

export const prepareOfflineCatalog = createCatalogPreparation();
