/*
 * Presents sales from the native cash ledger as outbox orders, so that both kinds can be listed
 * together.
 */
import type { OfflineRuntimeScope } from '@brivel/core';
import { type NativeCashLedger, type NativeCashRow, offlineCashLedger } from '../ledgers';
import { hasLedgers } from '../ledgers/owner-ledgers';
import type { OfflineOrder } from './outbox.types';

/**
 * Null when the scope has no ledgers, so callers must handle a missing ledger.
 */
export const cashLedgerOf = async (scope: OfflineRuntimeScope): Promise<NativeCashLedger | null> =>
  hasLedgers(scope) ? offlineCashLedger(scope) : null;

/** The collected ones among the ledger's sales, in the outbox's form. */
export function cashOrders(rows: readonly NativeCashRow[], ownerKey: string): OfflineOrder[] {
  // A receipt alone makes a sale synced, with the capture time as its sync time. Cents become
  // units: 750 gives 7.5.
  return rows
    .filter(({ state }) => state === 'CASH_COLLECTED')
    .map(({ localId, sale, receipt }) => ({
      storageEngine: 'native_cash',
      ownerKey,
      localId,
      serverId: receipt?.orderId ?? null,
      syncStatus: receipt ? 'synced' : 'pending',
      idempotencyKey: sale.idempotencyKey,
      orderPayload: sale.payload,
      paymentType: 'cash',
      cashTendered: sale.cashTenderedCents / 100,
      changeDue: sale.changeDueCents / 100,
      createdAt: sale.capturedAt,
      syncedAt: receipt ? sale.capturedAt : null,
    }));
}
