import {
  authStore,
  captureOfflineOwner,
  connectivityStore,
  createChangeSignal,
  createLatest,
  type OfflineRuntimeScope,
  offlineStorage,
} from '@brivel/core';
import { isRecord, trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { BootstrapSnapshot } from '@brivel/records';
import { preparedOfflineOperator } from '../operator';
import { catalogMarkerOf, isCatalogPrepared } from './catalog-marker';

const BOOTSTRAP_KEY = 'offline_bootstrap';

export interface OfflineBootstrapRecord {
  readonly ownerKey: string;
  readonly snapshot: BootstrapSnapshot;
  readonly savedAt: number;
  readonly tenantSlug: string;
}

export interface OfflineReadiness {
  readonly ready: boolean;
  /** In words for the cashier. */
  readonly missing: readonly string[];
}

const changes = createChangeSignal();

/** Reads the stored record; while there is no connection only once, for every sale asks, and a large menu takes long. */
function createStoredRecord() {
  let held: { readonly scopeKey: string; readonly record: unknown } | null = null;
  const saves = createLatest();
  // First of all listeners, so that the others find the new one.
  changes.subscribe(() => {
    held = null;
    saves.cancel();
  });

  return async (scope: OfflineRuntimeScope): Promise<unknown> => {
    if (held?.scopeKey === scope.key) return held.record;
    const isNewest = saves.hold();
    const record = await offlineStorage.get(BOOTSTRAP_KEY, scope);
    // Online the register has a menu of its own, and a second one would only fill the memory.
    if (record !== null && isNewest() && !connectivityStore.isConnected()) held = { scopeKey: scope.key, record };
    return record;
  };
}

const storedRecord = createStoredRecord();

const ownerKeyOf = (scope: OfflineRuntimeScope): string => scope.ownerKey ?? scope.key;

const isSignedInTenant = (tenantSlug: string): boolean =>
  trimmedText(tenantSlug).toLowerCase() === trimmedText(authStore.getState().tenantSlug).toLowerCase();

function isBootstrapRecord(value: unknown): value is OfflineBootstrapRecord {
  if (!isRecord(value) || !isRecord(value.snapshot)) return false;
  return Array.isArray(value.snapshot.categories) && Array.isArray(value.snapshot.initialProducts);
}

/** Does nothing for another business than the signed-in one. */
async function save(snapshot: BootstrapSnapshot, tenantSlug: string): Promise<void> {
  const { scope, assertCurrent } = captureOfflineOwner();
  assertCurrent();
  if (!isSignedInTenant(tenantSlug)) return;
  const record: OfflineBootstrapRecord = {
    ownerKey: ownerKeyOf(scope),
    snapshot,
    savedAt: device.clock.now(),
    tenantSlug,
  };
  await offlineStorage.set(BOOTSTRAP_KEY, record, scope);
  changes.notify();
}

/** Null unless it was saved by this owner for this store, and can be read. */
async function load(): Promise<OfflineBootstrapRecord | null> {
  const { scope, isCurrent } = captureOfflineOwner();
  if (!isCurrent()) return null;
  const record = await storedRecord(scope);
  if (!isCurrent() || !isBootstrapRecord(record)) return null;
  const isOurs = record.ownerKey === ownerKeyOf(scope) && isSignedInTenant(record.tenantSlug);
  return isOurs && record.snapshot.storeContext?.id === authStore.getState().storeId ? record : null;
}

async function getReadiness(): Promise<OfflineReadiness> {
  const { scope } = captureOfflineOwner();
  const snapshot = (await load())?.snapshot;
  if (!snapshot) return { ready: false, missing: ['No bootstrap snapshot saved'] };

  const store = snapshot.storeContext;
  const needs: [name: string, present: unknown][] = [
    ['Store context', store],
    ['Categories', snapshot.categories.length],
    ['Complete menu', snapshot.initialProductsComplete && snapshot.initialProducts.length],
    ['Product options and checkout fields', await isCatalogPrepared(catalogMarkerOf(snapshot), scope)],
    // A secure store that can't be read authorizes nobody.
    ['Unexpired offline operator authorization', await preparedOfflineOperator().catch(() => null)],
    ['Payment methods', store?.paymentCapabilities?.length],
    ['Order types', store?.orderTypes?.length],
  ];
  const missing = needs.filter(([, present]) => !present).map(([name]) => name);
  return { ready: missing.length === 0, missing };
}

/** The register's start data, kept for a start without a connection. */
export const offlineBootstrap = {
  save,
  load,
  clear: (): Promise<void> => offlineStorage.remove(BOOTSTRAP_KEY).then(changes.notify),
  /** For whoever holds a loaded record: the listener is called after a save and after a clear. */
  subscribe: changes.subscribe,
  getReadiness,
  isReady: async (): Promise<boolean> => (await getReadiness()).ready,
};
