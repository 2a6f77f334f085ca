/*
 * Holds the single list of stock rooms with their labels, tests unknown values against it, and
 * reads a product's room, where a missing room counts as the sales floor.
 */
import type { StockRoom } from '@brivel/records';

export const STOCK_ROOMS: readonly { readonly value: StockRoom; readonly label: string }[] = [
  { value: 'SALES', label: 'Sales Floor' },
  { value: 'BACK_STOCK', label: 'Back Stock' },
  { value: 'WASTE', label: 'Waste Stock' },
];

export function isStockRoom(value: unknown): value is StockRoom {
  return STOCK_ROOMS.some((room) => room.value === value);
}

export function productStockRoom(product: { stockRoom?: string | null }): string {
  // Only null and undefined fall back to SALES; an empty string stays empty and so is not sales
  // stock.
  return product.stockRoom ?? 'SALES';
}

/** Only what stands on the sales floor can be sold. */
export function isSalesStock(product: { stockRoom?: string | null }): boolean {
  return productStockRoom(product) === 'SALES';
}
