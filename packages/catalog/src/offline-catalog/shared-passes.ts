import { captureOfflineOwner, isOfflineRuntimeScopeActive } from '@brivel/core';
import { type CatalogPlace, placeKey } from './catalog-place';
import { type CatalogSyncResult, runCatalogPass } from './catalog-pass';
import type { LoadLiveCatalog } from './live-catalog';

interface Passes {
  readonly running: Promise<CatalogSyncResult>;
  /** False once another cashier has taken over, which ends the running one without a result. */
  readonly isCurrent: () => boolean;
  /** Begins when the running one has ended, for everybody who has asked since that one began. */
  next?: Promise<CatalogSyncResult>;
}

/** One pass of a menu at a time, however many ask for it. */
export function createSharedPasses(loadLiveCatalog: LoadLiveCatalog) {
  const passes = new Map<string, Passes>();

  function begin(place: CatalogPlace): Promise<CatalogSyncResult> {
    const key = placeKey(place);
    const { isCurrent } = captureOfflineOwner();
    const running = runCatalogPass(loadLiveCatalog, place.storeId, place.menuId).finally(() => {
      if (passes.get(key) === entry && !entry.next) passes.delete(key);
    });
    const entry: Passes = { running, isCurrent };
    passes.set(key, entry);
    return running;
  }

  return {
    isRunning: (place: CatalogPlace): boolean => passes.get(placeKey(place))?.isCurrent() ?? false,

    /** A pass that begins now, or as soon as the running one has ended: that one may have missed the caller's news. */
    run(place: CatalogPlace): Promise<CatalogSyncResult> {
      const earlier = passes.get(placeKey(place));
      if (!earlier) return begin(place);
      earlier.next ??= earlier.running.then(() => {
        if (isOfflineRuntimeScopeActive(place.scope)) return begin(place);
        passes.delete(placeKey(place));
        return { success: false, error: 'The signed-in offline workspace changed.' };
      });
      return earlier.next;
    },
  };
}
