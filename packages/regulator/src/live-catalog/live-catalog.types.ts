import type { RldInventoryItem } from '@brivel/api';
import type { UnknownRecord } from '@brivel/core/values';

/** A store's catalog narrowed to the regulator's live inventory, in the service's own records. */
export interface RldLiveCatalog {
  readonly locationId: number | null;
  /** The very list of the daily cache from which it was built. */
  readonly inventory: readonly RldInventoryItem[];
  readonly categories?: UnknownRecord[];
  readonly products: UnknownRecord[];
  /** When the service was asked for the products, on the monotonic clock. After failures that is long ago. */
  readonly readAt: number;
}

export interface RldCatalogLoadOptions {
  /** Throws when the caller's workspace has changed. Called before and after every wait. */
  readonly assertScope?: () => void;
  /** Asks the service anew. A caller that joins a running load gets that load's result all the same. */
  readonly refresh?: boolean;
  /** Fetches the inventory even when it is fresh, and lets no failure fall back to the cached catalog. */
  readonly refreshInventory?: boolean;
  /** Answers at once from memory; the new catalog reaches the update listeners. */
  readonly background?: boolean;
  /** A list that the caller has just retrieved, and the epoch milliseconds at which it began to. */
  readonly inventorySnapshot?: { readonly inventory: readonly RldInventoryItem[]; readonly startedAt: number };
}

/** One running load. */
export interface RldCatalogSync {
  readonly storeId: number;
  readonly menuId: number;
  readonly tenantName: string;
}

export interface RldCatalogUpdate extends RldCatalogSync {
  readonly catalog: RldLiveCatalog;
}
