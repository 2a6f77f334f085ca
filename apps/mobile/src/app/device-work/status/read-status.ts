/*
 * Gathers one snapshot of the device's unfinished work from the checkpoints, the outbox, the print
 * queue and the payment service. The reads run side by side, and if one rejects the whole snapshot
 * rejects, so a caller does not get partial counts.
 */
import { device } from '@brivel/device';
import { offlineOrderQueue, readRestaurantCheckpoints } from '@brivel/offline';
import { getStripeOfflineReconcileService, getTerminalService } from '@brivel/payments';
import { mobilePrintQueue } from '@brivel/printing';
import type { RestaurantCheckpoint } from '@brivel/records';

export interface RestaurantDeviceStatus {
  /** Newest first. */
  readonly drafts: readonly RestaurantCheckpoint[];
  /** These three count the outbox's operations, of every cashier. */
  readonly queued: number;
  readonly syncing: number;
  readonly failed: number;
  /** Why they failed. */
  readonly failures: readonly string[];
  /** How many of them wait for another cashier, station or drawer. */
  readonly ofOthers: number;
  /** This cashier's reader payments that the service has not recorded. */
  readonly payments: number;
  /**
   * Includes jobs that are printing now.
   */
  readonly printQueued: number;
  readonly printFailed: number;
  /**
   * Overlaps the other two: a failed job that requires review counts here and in printFailed.
   * Succeeded jobs are left out.
   */
  readonly printReview: number;
  readonly reader: 'unavailable' | 'connected' | 'disconnected';
  readonly checkedAt: number;
}

function readerState(): RestaurantDeviceStatus['reader'] {
  const terminal = getTerminalService();
  // No terminal service at all is told apart from a service without a reader.
  if (!terminal) return 'unavailable';
  return terminal.getConnectedReader() ? 'connected' : 'disconnected';
}

export async function readStatus(): Promise<RestaurantDeviceStatus> {
  const reconcile = getStripeOfflineReconcileService();
  // The last promise has no name on the left because its result is not used. It is awaited so that
  // the payment service has loaded before its outstanding and failed payments are counted below.
  const [drafts, operations, failures, ofOthers, jobs] = await Promise.all([
    readRestaurantCheckpoints(),
    offlineOrderQueue.countOperations(),
    offlineOrderQueue.getFailures(),
    offlineOrderQueue.countOfOthers(),
    mobilePrintQueue.getQueue(),
    reconcile.load(),
  ]);
  return {
    drafts,
    queued: operations.pending,
    syncing: operations.syncing,
    failed: operations.failed,
    failures,
    ofOthers,
    payments: reconcile.getOutstandingCount() + reconcile.getFailed().length,
    printQueued: jobs.filter(({ status }) => status === 'queued' || status === 'printing').length,
    printFailed: jobs.filter(({ status }) => status === 'failed').length,
    printReview: jobs.filter(({ status, requiresReview }) => requiresReview && status !== 'succeeded').length,
    reader: readerState(),
    checkedAt: device.clock.now(),
  };
}
