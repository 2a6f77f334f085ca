/*
 * Counts the entries still open in three stored lists and turns the counts into a guidance result.
 * The three reads run together, and one unreadable or invalid list rejects them all, so the catch
 * answers for the whole inspection. An open entry anywhere gives FAILED with the counts.
 */
import { scopedOfflineStorageKey } from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { GuidanceDeviceResult } from '@brivel/records';

const UNSYNCED = ['pending', 'syncing', 'failed'];
const UNRECONCILED = ['asked', 'pending', 'forwarded', 'failed'];

/** Fails on anything unexpected: a list that can't be read must not count as an empty one. */
async function countPending(name: string, field: string, pending: readonly unknown[], ...done: unknown[]) {
  // A null from storage reads as an empty list and counts as 0, while malformed JSON throws.
  const entries: unknown = JSON.parse((await device.storage.getItem(scopedOfflineStorageKey(name))) ?? '[]');
  if (!Array.isArray(entries)) throw new Error(`${name} is not a list.`);
  // Finished statuses drop out first, so what is left must be a known pending one. Of 'synced',
  // 'failed' and 'odd', two are left, and 'odd' throws in the next check. An entry without the
  // field leaves undefined and throws too.
  const open = entries.map((entry) => asRecord(entry)[field]).filter((status) => !done.includes(status));
  if (!open.every((status) => pending.includes(status))) throw new Error(`${name} holds an unknown status.`);
  return open.length;
}

/** Only reads. It never succeeds, since the database's outbox and the card reader's payments can't be seen from here. */
export async function inspectMobileGuidanceQueues(): Promise<GuidanceDeviceResult> {
  try {
    const [operations, orders, cards] = await Promise.all([
      countPending('sync_queue', 'status', UNSYNCED, 'synced'),
      countPending('offline_orders', 'syncStatus', UNSYNCED, 'synced'),
      countPending('stripe_offline_reconcile', 'status', UNRECONCILED, 'reconciled', 'declined', 'told'),
    ]);
    const message = `Device-wide pending queues: operations ${operations}, orders ${orders}, card reconciliation ${cards}. Legacy rows are not safely attributable to one store.`;
    if (operations + orders + cards > 0) return { outcome: 'FAILED', message };
    return {
      outcome: 'UNSUPPORTED',
      message: `${message} SQLite outbox and Terminal-held payments require the existing device sync screen; their status is unavailable here.`,
    };
  } catch {
    return {
      outcome: 'UNSUPPORTED',
      message:
        'Local queue storage could not be read or validated. Inspect Device Network; no queue was retried or cleared.',
    };
  }
}
