import { asRecord } from '@brivel/core/values';
import type { PurchaseCostView } from './inventory.types';

/** Without its batch a cost can't be saved, and without its sale unit it can't be worked out. */
export function isPurchaseCostView(reply: unknown): reply is PurchaseCostView {
  const { batchKey, saleUnit } = asRecord(reply);
  return typeof batchKey === 'string' && typeof saleUnit === 'string';
}
