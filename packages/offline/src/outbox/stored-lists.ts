import { type OfflineRuntimeScope, offlineStorage } from '@brivel/core';
import { asList, isRecord } from '@brivel/core/values';
import type { OfflineOrder, OfflineQueueOperation } from './outbox.types';

function storedList<Entry>(key: string, isEntry: (value: unknown) => value is Entry) {
  const entriesIn = (stored: unknown): Entry[] => asList(stored).filter(isEntry);
  return {
    /** Fails when storage does. Every change starts from this read, or it would write over the waiting tickets. */
    read: async (scope: OfflineRuntimeScope) => entriesIn(await offlineStorage.getOrFail(key, scope)),
    /** Never fails: only for looking. */
    peek: async (scope: OfflineRuntimeScope) => entriesIn(await offlineStorage.get(key, scope)),
    write: (entries: readonly Entry[], scope: OfflineRuntimeScope) => offlineStorage.set(key, entries, scope),
  };
}

export const storedOperations = storedList(
  'sync_queue',
  (value): value is OfflineQueueOperation => isRecord(value) && typeof value.id === 'string',
);

export const storedOrders = storedList(
  'offline_orders',
  (value): value is OfflineOrder => isRecord(value) && typeof value.localId === 'number',
);
