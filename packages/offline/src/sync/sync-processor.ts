import { captureOfflineOwner, connectivityStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device } from '@brivel/device';
import { offlineOrderQueue, type OfflineOrderQueue, type OfflineQueueOperation } from '../outbox';
import { synchronizeNativeCash } from './cash-sync';
import { replayOperation } from './operation-replay';
import type { RefuseNewTotal, Replay, ReplayPrinting } from './replay';

const BATCH_SIZE = 5;

/** Cash sales and outbox operations together. */
export interface SyncResult {
  readonly processed: number;
  readonly failed: number;
}

interface SyncProcessorParts {
  readonly outbox: OfflineOrderQueue;
  readonly synchronizeCash: () => Promise<SyncResult>;
}

/** Null when the owner changed under a failure: the operation stays claimed, and goes again with its key. */
async function settle(operation: OfflineQueueOperation, replay: Replay): Promise<keyof SyncResult | null> {
  const { owner, outbox, printing } = replay;
  let orderId: number | null;
  try {
    orderId = await replayOperation(operation, replay);
  } catch (error) {
    if (!owner.isCurrent()) return null;
    await outbox.markResult(operation.id, 'failed', errorMessage(error, '') || 'Sync failed', null, owner.scope);
    return 'failed';
  }

  await outbox.markResult(operation.id, 'synced', null, orderId, owner.scope);
  if (orderId && owner.isCurrent()) {
    // The order is on the service, whatever becomes of the number on its print jobs.
    await printing
      ?.updateOrderMapping(operation.localOrderId, orderId)
      .catch((error: unknown) => device.log.warn('Print jobs could not be given their order number.', error));
  }
  return 'processed';
}

async function replayOutbox(replay: Replay, before: SyncResult): Promise<SyncResult> {
  const { owner, outbox } = replay;
  const counts = { ...before };
  while (owner.isCurrent()) {
    const batch = await outbox.claimNextBatch(BATCH_SIZE, owner.scope);
    if (batch.length === 0) break;
    for (const operation of batch) {
      if (!owner.isCurrent()) break;
      const outcome = operation.ownerKey === owner.ownerKey ? await settle(operation, replay) : null;
      if (outcome) counts[outcome] += 1;
    }
  }
  return counts;
}

/** Sends what was done offline, one pass at a time: the cash ledger first, then the outbox. */
export function createSyncProcessor({ outbox, synchronizeCash }: SyncProcessorParts) {
  let printing: ReplayPrinting | null = null;
  let refuseNewTotal: RefuseNewTotal | null = null;
  let runningPass: Promise<SyncResult> | null = null;

  async function runPass(replay: Replay): Promise<SyncResult> {
    const { scope, isCurrent, assertCurrent } = replay.owner;
    const cash = await synchronizeCash();
    await outbox.recoverInterrupted(scope);
    assertCurrent();
    const counts = await replayOutbox(replay, cash);
    if (!isCurrent()) return counts;

    const [pending, failed] = await Promise.all([outbox.getPendingCount(scope), outbox.getFailedCount(scope)]);
    if (isCurrent()) connectivityStore.setSyncCounts(pending, failed);
    await outbox.clearSynced(scope);
    return counts;
  }

  return {
    /** For start-up. */
    connectPrinting(given: ReplayPrinting): void {
      printing = given;
    },

    /** For start-up. */
    connectPayments(given: RefuseNewTotal): void {
      refuseNewTotal = given;
    },

    /** Does nothing while a pass runs, while offline, or without an owner. */
    async startSync(): Promise<SyncResult> {
      const owner = captureOfflineOwner();
      if (runningPass || !connectivityStore.isConnected() || !owner.isCurrent()) return { processed: 0, failed: 0 };
      runningPass = runPass({ owner, outbox, printing, refuseNewTotal }).finally(() => {
        runningPass = null;
      });
      return runningPass;
    },

    /** Never fails: how the pass ended is for whoever started it. */
    async waitUntilIdle(): Promise<void> {
      await Promise.allSettled([runningPass]);
    },
  };
}

export const syncProcessor = createSyncProcessor({ outbox: offlineOrderQueue, synchronizeCash: synchronizeNativeCash });
