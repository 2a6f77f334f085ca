import type { ReadableStore } from '@brivel/core';
import type { ProductDetail } from '@brivel/records';
import type { SheetState } from './sheet-state';

/**
 * The two checks between the add button and the ticket. The sheet keeps its button busy while one runs. A gate that
 * stops the add opens a sheet of its own, which goes on with `finalizeAdd`. After each wait a gate asks `isCurrent`,
 * and on false it changes nothing.
 */
export interface CannabisGates {
  /**
   * For every line of a regulator's product, and for a new line of other cannabis that carries no strain tag.
   * Answers with the record to sell, or null to stop.
   */
  readonly prepareForSale: (record: ProductDetail, isCurrent: () => boolean) => Promise<ProductDetail | null>;
  /** For a new cannabis line that is in stock. Answers whether it goes on to the ticket. */
  readonly checkPurchaseCost: (record: ProductDetail, isCurrent: () => boolean) => Promise<boolean>;
}

/** The sheet as the gates see it. Their own sheets close whenever its `configuration` changes. */
export interface GatedSheet extends ReadableStore<SheetState> {
  readonly update: (change: Partial<Pick<SheetState, 'error' | 'finalizedProduct'>>) => void;
  /** Answers whether the cart was accepted. */
  readonly finalizeAdd: (record: ProductDetail, skipPurchaseCost?: boolean) => Promise<boolean>;
  readonly closeDetails: () => void;
}
