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

/** The service must know an episode before any of its sales, so a failure here ends the pass. */
async function uploadEpisodes(ledger: NativeCashLedger, owner: OfflineOwner): Promise<void> {
  for (const episode of await ledger.pendingEpisodes()) {
    const { authorizationToken } = await readOfflineGrant(episode.grantId);
    owner.assertCurrent();
    await brivelApi.nativeOffline.acknowledge(episode, authorizationToken);
    await ledger.acknowledgeEpisode(episode.activationId);
  }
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
  await uploadEpisodes(ledger, owner);

  const counts = { processed: 0, failed: 0 };
  for (const row of await ledger.pending()) {
    const saleId = row.sale.clientSaleId;
    try {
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
