import type { Stop } from '@brivel/device';

/** A fresh catalog in the service's own records; each listener maps what it needs. */
export interface CatalogUpdatedEvent {
  readonly storeId: number;
  readonly menuId: number;
  readonly tenantName: string;
  readonly categories: readonly unknown[];
  readonly products: readonly unknown[];
}

type CatalogListener = (event: CatalogUpdatedEvent) => void;

const listeners = new Set<CatalogListener>();

/** A listener that is added twice is called once. */
export function onCatalogUpdated(listener: CatalogListener): Stop {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function notifyCatalogUpdated(event: CatalogUpdatedEvent): void {
  // A copy, so that a listener which subscribes again is not called for the same event.
  for (const listener of Array.from(listeners)) if (listeners.has(listener)) listener(event);
}
