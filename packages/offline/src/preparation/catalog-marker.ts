import { type OfflineRuntimeScope, offlineStorage, sha256Namespace } from '@brivel/core';
import type { BootstrapSnapshot } from '@brivel/records';

/** Where it is noted that a catalog has been prepared, and the identity of its content. */
export interface CatalogMarker {
  readonly key: string;
  readonly identity: string;
}

export function createCatalogMarkers() {
  // Readiness is asked before every offline sale, and writing out and hashing a whole catalog takes a tablet noticeably
  // long. A snapshot is replaced, never changed.
  const known = new WeakMap<BootstrapSnapshot, CatalogMarker>();
  let last = { content: '', identity: '' };

  function markerOf({ initialProducts, storeContext, pricingPolicy }: BootstrapSnapshot): CatalogMarker {
    const content = JSON.stringify([initialProducts, storeContext, pricingPolicy]);
    if (content !== last.content) last = { content, identity: sha256Namespace(content) };
    return { key: `native_catalog_prepared:${storeContext?.id}:${storeContext?.menuId}`, identity: last.identity };
  }

  return (snapshot: BootstrapSnapshot): CatalogMarker => {
    const marker = known.get(snapshot) ?? markerOf(snapshot);
    known.set(snapshot, marker);
    return marker;
  };
}

export const catalogMarkerOf = createCatalogMarkers();

export async function isCatalogPrepared(
  { key, identity }: CatalogMarker,
  scope: OfflineRuntimeScope,
): Promise<boolean> {
  return (await offlineStorage.get(key, scope)) === identity;
}
