// No caller in the app.
import { statedNumber } from '@brivel/core/values';
import { plainDollars } from '@brivel/sale-rules';
import { auditReason } from './audit-reason';

export interface BulkProductPriceChange {
  readonly mode: 'SET' | 'INCREASE' | 'DECREASE';
  readonly unit: 'DOLLARS' | 'PERCENT';
  readonly value: number | string;
  readonly reason: string;
}

export interface BulkModifyProductPriceRequest {
  readonly productIds: readonly number[];
  readonly storeId: number | null;
  readonly priceType: BulkProductPriceChange['mode'];
  readonly percentagePrice?: number;
  readonly fixedPrice?: number;
  readonly reason: string;
  readonly requestKey: string;
  readonly priceApprovalManagerId?: number;
  readonly priceApprovalManagerPin?: string;
}

export function normalizeBulkProductPriceChange(
  change: BulkProductPriceChange,
): (BulkProductPriceChange & { readonly value: number }) | null {
  const value = statedNumber(change.value);
  const reason = auditReason(change.reason);
  if (value === null || value < 0 || reason === null) return null;
  return { mode: change.mode, unit: change.mode === 'SET' ? 'DOLLARS' : change.unit, value, reason };
}

export function buildBulkModifyProductPriceRequest(
  productIds: readonly number[],
  storeId: number | null,
  change: BulkProductPriceChange,
  requestKey: string,
): BulkModifyProductPriceRequest | null {
  const normalized = normalizeBulkProductPriceChange(change);
  const distinctIds = [...new Set(productIds.filter((id) => Number.isFinite(id) && id > 0))];
  if (normalized === null || distinctIds.length === 0 || !requestKey.trim()) return null;
  const { mode, unit, value, reason } = normalized;
  return {
    productIds: distinctIds,
    storeId,
    priceType: mode,
    ...(unit === 'PERCENT' && { percentagePrice: value }),
    ...(unit === 'DOLLARS' && { fixedPrice: value }),
    reason,
    requestKey,
  };
}

export function bulkProductPriceConfirmationMessage(count: number, change: BulkProductPriceChange): string {
  const { mode, unit, value } = normalizeBulkProductPriceChange(change) ?? change;
  const prices = `${count} product price${count === 1 ? '' : 's'}`;
  const amount = unit === 'DOLLARS' ? plainDollars(Number(value)) : `${Number(value)}%`;
  if (mode === 'SET') return `Set ${prices} to ${amount}.`;
  return `${mode === 'INCREASE' ? 'Increase' : 'Decrease'} ${prices} by ${amount}.`;
}
