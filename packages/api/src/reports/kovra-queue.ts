import { getActiveOfflineRuntimeScope, isOfflineRuntimeScopeActive, type OfflineRuntimeScope } from '@brivel/core';
import { asRecord, textOf, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { reportInBackground } from './in-background';
import type { KovraBugRecord, QueueFlushResult, ReportDelivery, ReportSender } from './reports.types';
import { maskSecrets, sanitizeRecord } from './sanitize';
import {
  createStoredQueue,
  deliveryErrorText,
  fingerprintOf,
  isQueueEntry,
  newQueueEntry,
  type QueueEntry,
  withChanged,
} from './stored-queue';

export interface KovraQueueEntry extends QueueEntry {
  /** "syncing" while a flush has claimed the entry. */
  readonly status: 'pending' | 'syncing' | 'failed';
  readonly lastSeenAt: number;
  readonly lastAttemptAt: number | null;
}

const MAX_ENTRIES = 100;
const MAX_ATTEMPTS = 8;
const BATCH_SIZE = 5;
const FIRST_RETRY_DELAY_MS = 5000;
const MAX_RETRY_DELAY_MS = 900_000;

const FREE_TEXT_FIELDS = [
  'description',
  'stepsToReproduce',
  'expectedVsActual',
  'rootCause',
  'resolutionPlan',
  'note',
  'stackTrace',
];

const oldestFirst = (entries: readonly KovraQueueEntry[]) => [...entries].sort((a, b) => a.createdAt - b.createdAt);
const errorText = (error: unknown): string => deliveryErrorText(error, 'Unknown KOVRA delivery error');

const queue = createStoredQueue({
  key: 'kovra_runtime_queue_v1',
  isEntry: (value): value is KovraQueueEntry => isQueueEntry(value) && 'status' in value,
  keep: (entries) => (entries.length > MAX_ENTRIES ? oldestFirst(entries).slice(-MAX_ENTRIES) : entries),
});

function sanitizeBugPayload(record: KovraBugRecord | UnknownRecord): UnknownRecord {
  const payload: UnknownRecord = { ...record, runtimeContext: sanitizeRecord(record.runtimeContext) };
  for (const field of FREE_TEXT_FIELDS) {
    const text = payload[field];
    if (typeof text === 'string') payload[field] = maskSecrets(text);
  }
  return payload;
}

function fingerprintPayload(payload: UnknownRecord): string {
  const { featureArea, linkedActiveFeature, title, description, stackTrace } = payload;
  const { scope, kind, paymentIntentId } = asRecord(payload.runtimeContext);
  const texts = [featureArea, linkedActiveFeature, title, description, stackTrace];
  return fingerprintOf([
    ...texts.map((part) => (typeof part === 'string' ? part : '')),
    ...[scope, kind, paymentIntentId].map((part) => (typeof part === 'object' ? '' : textOf(part))),
  ]);
}

function withRepeat(entry: KovraQueueEntry, payload: UnknownRecord, lastError: string | null): KovraQueueEntry {
  const now = device.clock.now();
  const occurrenceCount = entry.occurrenceCount + 1;
  const runtimeContext = {
    ...asRecord(payload.runtimeContext),
    kovraQueuedOccurrences: occurrenceCount,
    kovraFirstQueuedAt: entry.createdAt,
    kovraLastQueuedAt: now,
  };
  return {
    ...entry,
    payload: { ...payload, runtimeContext },
    status: entry.status === 'syncing' ? 'pending' : entry.status,
    updatedAt: now,
    lastSeenAt: now,
    lastError: lastError ?? entry.lastError,
    occurrenceCount,
  };
}

function enqueue(scope: OfflineRuntimeScope, payload: UnknownRecord, error: unknown): Promise<KovraQueueEntry> {
  const fingerprint = fingerprintPayload(payload);
  const lastError = error == null ? null : errorText(error);

  return queue.change(scope, (entries) => {
    const earlier = entries.find((entry) => entry.fingerprint === fingerprint && entry.attemptCount < MAX_ATTEMPTS);
    if (earlier) {
      const merged = withRepeat(earlier, payload, lastError);
      return { entries: withChanged(entries, [merged]), result: merged };
    }
    const base = newQueueEntry('kovra', fingerprint, payload);
    const entry: KovraQueueEntry = {
      ...base,
      status: 'pending',
      lastSeenAt: base.createdAt,
      lastAttemptAt: null,
      lastError,
    };
    return { entries: [...entries, entry], result: entry };
  });
}

function isReady({ status, attemptCount, lastAttemptAt }: KovraQueueEntry, now: number): boolean {
  if (attemptCount >= MAX_ATTEMPTS || status === 'syncing') return false;
  if (status === 'pending' || attemptCount === 0 || !lastAttemptAt) return true;
  return now - lastAttemptAt >= Math.min(MAX_RETRY_DELAY_MS, FIRST_RETRY_DELAY_MS * 2 ** (attemptCount - 1));
}

/** Rewrites the entries that `revise` gives back, and answers them. */
function reviseSome(
  scope: OfflineRuntimeScope,
  revise: (entries: KovraQueueEntry[], now: number) => KovraQueueEntry[],
) {
  return queue.change(scope, (entries) => {
    const revised = revise(entries, device.clock.now());
    return { entries: revised.length > 0 ? withChanged(entries, revised) : undefined, result: revised };
  });
}

async function recoverInterrupted(scope: OfflineRuntimeScope): Promise<number> {
  const recovered = await reviseSome(scope, (entries, now) =>
    entries
      .filter(({ status }) => status === 'syncing')
      .map((entry) => ({ ...entry, status: 'pending', updatedAt: now, lastError: 'Recovered after app restart' })),
  );
  return recovered.length;
}

function claimReadyBatch(scope: OfflineRuntimeScope, limit: number): Promise<KovraQueueEntry[]> {
  return reviseSome(scope, (entries, now) =>
    oldestFirst(entries.filter((entry) => isReady(entry, now)))
      .slice(0, limit)
      .map((entry) => ({
        ...entry,
        status: 'syncing',
        attemptCount: entry.attemptCount + 1,
        lastAttemptAt: now,
        updatedAt: now,
        lastError: null,
      })),
  );
}

function markFailed(scope: OfflineRuntimeScope, id: string, error: unknown): Promise<void> {
  return queue.update(scope, id, (entry) => ({
    ...entry,
    status: 'failed',
    updatedAt: device.clock.now(),
    lastError: errorText(error),
  }));
}

async function flush(scope: OfflineRuntimeScope, send: ReportSender, limit: number): Promise<QueueFlushResult> {
  const isSameList = queue.hold(scope);
  await recoverInterrupted(scope);
  const claimed = await claimReadyBatch(scope, limit);
  const result = { queued: claimed.length, sent: 0, failed: 0 };
  for (const { id, payload } of claimed) {
    // What stays claimed is recovered by the owner's next flush.
    if (!isOfflineRuntimeScopeActive(scope) || !isSameList()) break;
    try {
      await send(sanitizeBugPayload(payload));
      await queue.remove(scope, id);
      result.sent += 1;
    } catch (error) {
      await markFailed(scope, id, error);
      result.failed += 1;
    }
  }
  return result;
}

/** Bug records are sent first. Only those that could not be sent are kept, and retried with a growing delay. */
export const mobileKovraRuntimeQueue = {
  getQueue: (): Promise<KovraQueueEntry[]> => queue.read(getActiveOfflineRuntimeScope()),
  enqueue: async (record: KovraBugRecord, error?: unknown): Promise<KovraQueueEntry> =>
    enqueue(getActiveOfflineRuntimeScope(), sanitizeBugPayload(record), error),
  recoverInterrupted: (): Promise<number> => recoverInterrupted(getActiveOfflineRuntimeScope()),
  claimReadyBatch: (limit = BATCH_SIZE): Promise<KovraQueueEntry[]> =>
    claimReadyBatch(getActiveOfflineRuntimeScope(), limit),
  markFailed: (id: string, error?: unknown): Promise<void> => markFailed(getActiveOfflineRuntimeScope(), id, error),
  dropOwnerless: queue.dropOwnerless,
  markSent: (id: string): Promise<void> => queue.remove(getActiveOfflineRuntimeScope(), id),

  /** Fails only when the storage does. */
  async sendOrQueue(record: KovraBugRecord, send: ReportSender): Promise<ReportDelivery> {
    const scope = getActiveOfflineRuntimeScope();
    const payload = sanitizeBugPayload(record);
    const isSameList = queue.hold(scope);
    try {
      await send(payload);
    } catch (error) {
      if (!isSameList()) return 'dropped';
      await enqueue(scope, payload, error);
      return 'queued';
    }
    // The service answers again, so this is a good moment for what has been waiting.
    if (isOfflineRuntimeScopeActive(scope)) reportInBackground(queue.flushOnce(() => flush(scope, send, BATCH_SIZE)));
    return 'sent';
  },

  /** A failure doesn't stop the rest of the batch. */
  flush: (send: ReportSender, limit = BATCH_SIZE): Promise<QueueFlushResult> =>
    queue.flushOnce(() => flush(getActiveOfflineRuntimeScope(), send, limit)),
};
