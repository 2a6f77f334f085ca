import { waitAtMost, WAIT_MS } from '@brivel/api';
import {
  connectivityStore,
  getActiveOfflineRuntimeScope,
  isOfflineRuntimeScopeActive,
  offlineStorage,
} from '@brivel/core';
import { isRecord } from '@brivel/core/values';

/** Enough for a reply that the client has kept. One that it hasn't fails only after seven seconds of retries. */
const OFFLINE_PATIENCE_MS = 150;

/** For a read with a substitute: a print must not wait for it as long as staff wait for a screen. */
export function withinPatience<Value>(read: Promise<Value>, hasSubstitute = true): Promise<Value> {
  if (!connectivityStore.isConnected()) return waitAtMost(OFFLINE_PATIENCE_MS, read);
  return waitAtMost(hasSubstitute ? WAIT_MS.optional : WAIT_MS.staff, read);
}

export const orAbsent = <Value>(read: Promise<Value>): Promise<Value | undefined> =>
  withinPatience(read).catch(() => undefined);

const STORED_UNDER = 'print-setting:';

/** Only a copy: a full disk must not keep the value from this print. */
export const keepSetting = (name: string, value: unknown, scope = getActiveOfflineRuntimeScope()) =>
  offlineStorage.set(STORED_UNDER + name, { value }, scope).catch(() => undefined);

/** Undefined when it has never been read. */
export async function lastKeptSetting(name: string): Promise<unknown> {
  const kept = await offlineStorage.get(STORED_UNDER + name);
  return isRecord(kept) ? kept.value : undefined;
}

/**
 * A setting of the service that printing can go on without. One that isn't answered in time has the value that was last
 * read for this business; a late answer is kept for the next print. Undefined when it has never been read.
 */
export async function readKeptSetting(name: string, ask: () => Promise<unknown>): Promise<unknown> {
  const scope = getActiveOfflineRuntimeScope();
  const last = await lastKeptSetting(name);
  // Else whoever has signed in meanwhile would be asked, and the answer be kept as this business's.
  if (!isOfflineRuntimeScopeActive(scope)) return undefined;
  if (last !== undefined && !connectivityStore.isConnected()) return last;

  async function askAndKeep(): Promise<unknown> {
    const value = (await ask()) ?? null;
    if (JSON.stringify(value) !== JSON.stringify(last)) await keepSetting(name, value, scope);
    return value;
  }
  return withinPatience(askAndKeep(), last !== undefined).catch(() => last);
}
