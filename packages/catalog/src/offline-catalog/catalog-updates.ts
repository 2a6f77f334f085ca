import { createListeners, type Stop } from '@brivel/device';
import type { ProductChanges } from './product-change';

interface CatalogNews {
  readonly storeId: number;
  readonly menuId: number;
  readonly tenantName: string;
}

/** A fresh catalog in the service's own records; each listener maps what it needs. */
export interface CatalogUpdatedEvent extends CatalogNews {
  readonly categories: readonly unknown[];
  readonly products: readonly unknown[];
}

/** An edit that the service has taken. Apply it with `changedProducts`. */
export interface ProductsEditedEvent extends CatalogNews {
  readonly changes: ProductChanges;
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

const productEdits = createListeners<ProductsEditedEvent>();

export const onProductsEdited = productEdits.subscribe;
export const notifyProductsEdited = productEdits.emit;
