import { getActiveOfflineRuntimeScope, isOfflineRuntimeScopeActive, type OfflineRuntimeScope } from '@brivel/core';
import { textOf, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { reportInBackground } from './in-background';
import type { FailureReport, QueueFlushResult, ReportDelivery, ReportSender } from './reports.types';
import { sanitizeRecord } from './sanitize';
import {
  createStoredQueue,
  deliveryErrorText,
  fingerprintOf,
  isQueueEntry,
  newQueueEntry,
  type QueueEntry,
  withChanged,
} from './stored-queue';

export type FailureReportQueueEntry = QueueEntry;

const MAX_ENTRIES = 20;
const FLUSH_LIMIT = 5;

const queue = createStoredQueue({
  key: 'mobile_failure_report_queue_v1',
  isEntry: isQueueEntry,
  keep: (entries) => entries.slice(-MAX_ENTRIES),
});

/** The ids whose send is running. The service can't tell that a second request is the same report. */
const onTheirWay = new Set<string>();

function sanitizeReport(report: FailureReport | UnknownRecord): UnknownRecord {
  return sanitizeRecord(report, (key) => (/stack/i.test(key) ? 24_000 : 2000));
}

async function enqueue(scope: OfflineRuntimeScope, report: FailureReport): Promise<QueueEntry> {
  const payload = sanitizeReport(report);
  const { source, reason, orderId, storeId, message } = payload;
  const fingerprint = fingerprintOf([source, reason, orderId, storeId, message].map(textOf));

  return queue.change(scope, (entries) => {
    const earlier = entries.find((entry) => entry.fingerprint === fingerprint);
    if (!earlier) {
      const entry = newQueueEntry('failure', fingerprint, payload);
      return { entries: [...entries, entry], result: entry };
    }
    const merged = { ...earlier, payload, updatedAt: device.clock.now(), occurrenceCount: earlier.occurrenceCount + 1 };
    return { entries: withChanged(entries, [merged]), result: merged };
  });
}

function markFailed(scope: OfflineRuntimeScope, id: string, error: unknown): Promise<void> {
  return queue.update(scope, id, (entry) => ({
    ...entry,
    attemptCount: entry.attemptCount + 1,
    updatedAt: device.clock.now(),
    lastError: deliveryErrorText(error, 'Unknown failure report delivery error'),
  }));
}

async function deliver(scope: OfflineRuntimeScope, entry: QueueEntry, send: ReportSender): Promise<ReportDelivery> {
  // It would travel with someone else's sign-in, so it waits until its owner is back.
  if (!isOfflineRuntimeScopeActive(scope)) return 'queued';
  onTheirWay.add(entry.id);
  try {
    await send(entry.payload);
    await queue.remove(scope, entry.id);
    return 'sent';
  } catch (error) {
    await markFailed(scope, entry.id, error);
    return 'queued';
  } finally {
    onTheirWay.delete(entry.id);
  }
}

async function flush(scope: OfflineRuntimeScope, send: ReportSender, limit: number): Promise<QueueFlushResult> {
  const isSameList = queue.hold(scope);
  const taken = (await queue.read(scope)).filter(({ id }) => !onTheirWay.has(id)).slice(0, limit);
  const result = { queued: taken.length, sent: 0, failed: 0 };
  for (const entry of taken) {
    if (!isOfflineRuntimeScopeActive(scope) || !isSameList()) break;
    const delivery = await deliver(scope, { ...entry, payload: sanitizeReport(entry.payload) }, send);
    if (delivery === 'queued') return { ...result, failed: 1 };
    result.sent += 1;
  }
  return result;
}

/** The way of every failure report: stored first, and removed once the service has accepted it. */
export const mobileFailureReportQueue = {
  getQueue: (): Promise<FailureReportQueueEntry[]> => queue.read(getActiveOfflineRuntimeScope()),
  enqueue: (report: FailureReport): Promise<FailureReportQueueEntry> => enqueue(getActiveOfflineRuntimeScope(), report),
  dropOwnerless: queue.dropOwnerless,
  markSent: (id: string): Promise<void> => queue.remove(getActiveOfflineRuntimeScope(), id),
  markFailed: (id: string, error?: unknown): Promise<void> => markFailed(getActiveOfflineRuntimeScope(), id, error),

  /** Fails only when the storage does. */
  async sendOrQueue(report: FailureReport, send: ReportSender): Promise<ReportDelivery> {
    const scope = getActiveOfflineRuntimeScope();
    return deliver(scope, await enqueue(scope, report), send);
  },

  /** Answers as soon as the report is stored. */
  async persistBeforeSend(report: FailureReport, send: ReportSender): Promise<{ id: string }> {
    const scope = getActiveOfflineRuntimeScope();
    const entry = await enqueue(scope, report);
    reportInBackground(deliver(scope, entry, send));
    return { id: entry.id };
  },

  /** Oldest first, and only up to the first failure. */
  flush: (send: ReportSender, limit = FLUSH_LIMIT): Promise<QueueFlushResult> =>
    queue.flushOnce(() => flush(getActiveOfflineRuntimeScope(), send, limit)),
};
