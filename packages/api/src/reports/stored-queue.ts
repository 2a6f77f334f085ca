import {
  createLatest,
  createWriteChain,
  offlineStorage,
  type OfflineRuntimeScope,
  UNAVAILABLE_SCOPE,
} from '@brivel/core';
import { asList, errorMessage, isFiniteNumber, isRecord, textOf, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { QueueFlushResult } from './reports.types';

export interface QueueEntry {
  readonly id: string;
  /** Equal for repeats of one failure. */
  readonly fingerprint: string;
  /** The latest occurrence, sanitised. */
  readonly payload: UnknownRecord;
  readonly createdAt: number;
  readonly updatedAt: number;
  readonly attemptCount: number;
  readonly occurrenceCount: number;
  readonly lastError: string | null;
}

export function isQueueEntry(value: unknown): value is QueueEntry {
  if (!isRecord(value) || typeof value.id !== 'string' || !isRecord(value.payload)) return false;
  return [value.createdAt, value.attemptCount, value.occurrenceCount].every(isFiniteNumber);
}

export function newQueueEntry(idPrefix: string, fingerprint: string, payload: UnknownRecord): QueueEntry {
  const now = device.clock.now();
  const random = Math.random().toString(36).slice(2, 9).padEnd(7, '0');
  return {
    id: `${idPrefix}_${now}_${random}`,
    fingerprint,
    payload,
    createdAt: now,
    updatedAt: now,
    attemptCount: 0,
    occurrenceCount: 1,
    lastError: null,
  };
}

export function fingerprintOf(parts: readonly string[]): string {
  return parts.map((part) => part.trim().replace(/\s+/g, ' ').slice(0, 500)).join('|');
}

export function deliveryErrorText(error: unknown, whenAbsent: string): string {
  return error == null ? whenAbsent : errorMessage(error, textOf(error));
}

/** The list with each of `changed` in the place of the entry that has its id. */
export function withChanged<Entry extends QueueEntry>(entries: readonly Entry[], changed: readonly Entry[]): Entry[] {
  return entries.map((entry) => changed.find(({ id }) => id === entry.id) ?? entry);
}

interface StoredQueueRules<Entry> {
  readonly key: string;
  readonly isEntry: (value: unknown) => value is Entry;
  /** Which entries a write keeps. */
  readonly keep: (entries: Entry[]) => Entry[];
}

/**
 * One list for each owner, read and rewritten whole. Changes take turns and name their scope, so that neither an
 * overlapping change nor a change of owner overwrites entries. Nothing is sent during a turn.
 */
export function createStoredQueue<Entry extends QueueEntry>({ key, isEntry, keep }: StoredQueueRules<Entry>) {
  const inTurn = createWriteChain();
  const emptying = createLatest();
  let runningFlush: Promise<QueueFlushResult> | null = null;

  /** An `edit` that gives no `entries` writes nothing. */
  function change<Result>(
    scope: OfflineRuntimeScope,
    edit: (entries: Entry[]) => { entries?: Entry[]; result: Result },
  ): Promise<Result> {
    return inTurn(async () => {
      const { entries, result } = edit(asList(await offlineStorage.getOrFail(key, scope)).filter(isEntry));
      if (entries) await offlineStorage.set(key, keep(entries), scope);
      return result;
    });
  }

  return {
    change,

    read: (scope: OfflineRuntimeScope): Promise<Entry[]> => change(scope, (entries) => ({ result: entries })),

    update: (scope: OfflineRuntimeScope, id: string, revise: (entry: Entry) => Entry): Promise<void> =>
      change(scope, (entries) => {
        const entry = entries.find((each) => each.id === id);
        return { entries: entry && withChanged(entries, [revise(entry)]), result: undefined };
      }),

    remove: (scope: OfflineRuntimeScope, id: string): Promise<void> =>
      change(scope, (entries) => ({ entries: entries.filter((entry) => entry.id !== id), result: undefined })),

    /** Empties the list that everyone without a store shares. */
    dropOwnerless(): Promise<void> {
      emptying.begin();
      return change(UNAVAILABLE_SCOPE, (entries) => ({
        entries: entries.length > 0 ? [] : undefined,
        result: undefined,
      }));
    },

    /** Call it before a wait. The test fails once the list was dropped: it has the same name, but is someone else's. */
    hold: (scope: OfflineRuntimeScope): (() => boolean) =>
      scope.key === UNAVAILABLE_SCOPE.key ? emptying.hold() : () => true,

    /** Starts `flush`, unless one is running: then that one's result is shared. */
    flushOnce(flush: () => Promise<QueueFlushResult>): Promise<QueueFlushResult> {
      runningFlush ??= flush().finally(() => {
        runningFlush = null;
      });
      return runningFlush;
    },
  };
}
