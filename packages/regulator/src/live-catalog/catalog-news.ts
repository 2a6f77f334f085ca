import { createChangeSignal } from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import type { RldCatalogSync, RldCatalogUpdate } from './live-catalog.types';

/** Tells the screens which loads are running and when a new catalog is ready. */
export function createCatalogNews() {
  const updateListeners = new Set<(update: RldCatalogUpdate) => void>();
  const syncChanges = createChangeSignal();
  let syncs: readonly RldCatalogSync[] = [];

  function publish(next: readonly RldCatalogSync[]): void {
    syncs = next;
    try {
      syncChanges.notify();
    } catch (error) {
      device.log.warn('Unable to show the mobile DAV2I catalog sync.', error);
    }
  }

  return {
    /** A new list at every change, and the same one otherwise. */
    activeSyncs: () => syncs,
    subscribeToSyncs: syncChanges.subscribe,
    /** Gives the way to end it. */
    beginSync({ storeId, menuId, tenantName }: RldCatalogSync): () => void {
      const sync = { storeId, menuId, tenantName };
      publish([...syncs, sync]);
      return () => publish(syncs.filter((other) => other !== sync));
    },
    onUpdated: (listener: (update: RldCatalogUpdate) => void): Stop => {
      updateListeners.add(listener);
      return () => void updateListeners.delete(listener);
    },
    announce(update: RldCatalogUpdate): void {
      for (const listener of Array.from(updateListeners)) {
        try {
          listener(update);
        } catch (error) {
          device.log.warn('Unable to update the mobile DAV2I catalog view.', error);
        }
      }
    },
  };
}
