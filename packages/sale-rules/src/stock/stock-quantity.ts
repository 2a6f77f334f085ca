import type { CannabisRecord } from '@brivel/records';
import { optionalNumber } from '../payload-values';
import { isSalesStock } from './stock-rooms';

export interface StockedProduct {
  stockRoom?: string | null;
  quantity?: number | string | null;
  productCannabisModel?: CannabisRecord | null;
  productCannabis?: CannabisRecord | null;
}

/** How many units may still be sold, or null when that isn't known. Only cannabis stock is counted exactly. */
export function authoritativeProductStockQuantity(product: StockedProduct): number | null {
  if (!isSalesStock(product)) return 0;
  const model = product.productCannabisModel ?? product.productCannabis;
  if (!model) return null;
  const counted = model.storeAvailableQuantity ?? model.rldAvailableQuantity ?? model.remainingQuantity;
  return optionalNumber(counted ?? product.quantity) ?? null;
}

/** For a cart that asks for more than there is. */
export function productStockWarning(product: StockedProduct & { name: string }): string {
  const quantity = authoritativeProductStockQuantity(product);
  if (quantity === null) return `Stock availability for ${product.name} could not be confirmed.`;
  return quantity <= 0 ? `${product.name} is out of stock.` : `${product.name} only has ${quantity} remaining.`;
}
