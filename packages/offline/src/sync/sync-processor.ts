import { captureOfflineOwner, connectivityStore, tell } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device } from '@brivel/device';
import { offlineOrderQueue, type OfflineOrderQueue, type OfflineQueueOperation } from '../outbox';
import { maySend } from '../outbox/operations';
import { synchronizeNativeCash } from './cash-sync';
import { replayOperation } from './operation-replay';
import { LeftToStaffError, type RefuseNewTotal, type Replay, type ReplayPrinting } from './replay';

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

async function publishCounts({ owner: { scope, isCurrent }, outbox }: Replay): Promise<void> {
  const [pending, failed] = await Promise.all([outbox.getPendingCount(scope), outbox.getFailedCount(scope)]);
  if (isCurrent()) connectivityStore.setSyncCounts(pending, failed);
}

/** Once they have read it, the operation has ended. Cash can't be left to a dialog: its operation stays for review. */
async function tellStaff({ id, localOrderId }: OfflineQueueOperation, left: LeftToStaffError, replay: Replay) {
  const { owner, outbox, told } = replay;
  const operations = await outbox.getQueue(owner.scope);
  const isPaid = operations.some((one) => one.type === 'ORDER_PAYMENT_CAPTURE' && one.localOrderId === localOrderId);
  if (isPaid || told.has(id)) return;
  told.add(id);
  await tell(left.title, `It was left as it is. On this device, this had been saved:\n${left.saved}`);
  await outbox.markResult(id, 'synced', null, left.orderId, owner.scope);
  told.delete(id);
  await publishCounts(replay);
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
    if (error instanceof LeftToStaffError) {
      const warn = (reason: unknown) => device.log.warn('A saved ticket could not be ended.', reason);
      void tellStaff(operation, error, replay).catch(warn);
    }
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
      const outcome = maySend(operation, owner) ? await settle(operation, replay) : null;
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
  const told = new Set<string>();

  async function runPass(replay: Replay): Promise<SyncResult> {
    const { scope, isCurrent, assertCurrent } = replay.owner;
    const cash = await synchronizeCash();
    await outbox.recoverInterrupted(scope);
    assertCurrent();
    const counts = await replayOutbox(replay, cash);
    if (!isCurrent()) return counts;

    await publishCounts(replay);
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
      runningPass = runPass({ owner, outbox, printing, refuseNewTotal, told }).finally(() => {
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
