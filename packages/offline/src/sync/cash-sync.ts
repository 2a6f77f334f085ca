import { brivelApi } from '@brivel/api';
import { captureOfflineOwner, createExclusive, type OfflineOwner } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { type NativeCashLedger, type NativeCashRow, offlineCashLedger } from '../ledgers';
import { hasLedgers } from '../ledgers/owner-ledgers';
import { readOfflineGrant } from '../operator';

/** Counts of sales. */
export interface CashSyncResult {
  readonly processed: number;
  readonly failed: number;
}

/** Answers why, for each episode that the service still doesn't know. Only the sales of those must wait. */
async function uploadEpisodes(ledger: NativeCashLedger, owner: OfflineOwner): Promise<ReadonlyMap<string, unknown>> {
  const failures = new Map<string, unknown>();
  for (const episode of await ledger.pendingEpisodes()) {
    try {
      const { authorizationToken } = await readOfflineGrant(episode.grantId);
      owner.assertCurrent();
      await brivelApi.nativeOffline.acknowledge(episode, authorizationToken);
      await ledger.acknowledgeEpisode(episode.activationId);
    } catch (error) {
      owner.assertCurrent();
      failures.set(episode.activationId, error);
    }
  }
  return failures;
}

/** A sale whose reply was lost goes again under its stored key, and the service answers with the one it holds. */
async function fetchReceipt({ sale, receipt }: NativeCashRow, owner: OfflineOwner): Promise<unknown> {
  const { authorizationToken } = await readOfflineGrant(sale.grantId);
  owner.assertCurrent();
  return receipt
    ? brivelApi.nativeOffline.status(sale.clientSaleId, sale.deviceId)
    : brivelApi.nativeOffline.recordCash(sale, authorizationToken);
}

async function runPass(owner: OfflineOwner): Promise<CashSyncResult> {
  const ledger = await offlineCashLedger(owner.scope);
  const unknownEpisodes = await uploadEpisodes(ledger, owner);

  const counts = { processed: 0, failed: 0 };
  for (const row of await ledger.pending()) {
    const saleId = row.sale.clientSaleId;
    try {
      if (unknownEpisodes.has(row.sale.activationId)) throw unknownEpisodes.get(row.sale.activationId);
      await ledger.recordReceipt(saleId, await fetchReceipt(row, owner));
      counts.processed += 1;
    } catch (error) {
      // A change of owner ends the pass, and is nothing to hold against the sale.
      owner.assertCurrent();
      await ledger.failed(saleId, errorMessage(error, 'Offline sale synchronization failed.'));
      counts.failed += 1;
    }
  }
  owner.assertCurrent();
  return counts;
}

export function createCashSync() {
  const passes = createExclusive();

  /** One pass: the episodes, then the sales that are due. While another runs it does nothing. */
  return async function synchronizeNativeCash(): Promise<CashSyncResult> {
    const owner = captureOfflineOwner();
    const release = owner.isCurrent() && hasLedgers(owner.scope) ? passes.take() : null;
    return release ? runPass(owner).finally(release) : { processed: 0, failed: 0 };
  };
}

export const synchronizeNativeCash = createCashSync();
