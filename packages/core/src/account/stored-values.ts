import { device } from '@brivel/device';
import type { PersonEntry } from '../owner-scope/device-entries';
import { sessionStorageKey } from '../owner-scope/scope-holder';
import { finishAll } from '../sequencing';
import { isFiniteNumber, trimmedText } from '../values';
import { clearAuthToken, readAuthToken, writeAuthToken } from './auth-token';

/** The entries of the register's stored session. The token rests in the secure store, the others in plain storage. */
export const legacySessionKeys = {
  /** Written by earlier versions only: the token is the account's. */
  token: 'token',
  /** The one that was looked up for a sign-in. */
  tenant: 'tenant',
  /** Nobody sells here until the register's own sign-in. */
  cleared: 'session_cleared',
  actingCashier: 'acting_cashier',
  activeDrawer: 'active_drawer',
  savedStation: 'saved_station',
  selectedCashierId: 'selected_cashier_id',
  cashierSelectionCompleted: 'cashier_selection_completed',
  // Sales without money: whoever signs in next must not find it switched on.
  testMode: 'brivel_pos_test_mode_enabled',
} as const satisfies Record<string, PersonEntry>;

export function getStoredValue(key: string): Promise<string | null> {
  const storageKey = sessionStorageKey(key);
  return key === legacySessionKeys.token ? readAuthToken(storageKey) : device.storage.getItem(storageKey);
}

export function setStoredValue(key: string, value: string): Promise<void> {
  const storageKey = sessionStorageKey(key);
  return key === legacySessionKeys.token
    ? writeAuthToken(storageKey, value)
    : device.storage.setItem(storageKey, value);
}

export function removeStoredValue(key: string): Promise<void> {
  const storageKey = sessionStorageKey(key);
  return key === legacySessionKeys.token ? clearAuthToken(storageKey) : device.storage.removeItem(storageKey);
}

export function clearLegacySessionStorage(): Promise<void> {
  return finishAll(Object.values(legacySessionKeys).map(removeStoredValue));
}

export function buildLegacyIdentityKey(userId?: unknown, userName?: string | null): string {
  const id = isFiniteNumber(userId) ? Math.trunc(userId) : 'anon';
  return `${id}:${trimmedText(userName) || 'default'}`;
}

export function selectedStoreStorageKey(tenantName: string | null | undefined, identityKey: string): string {
  return `selected_store_id:${trimmedText(tenantName).toUpperCase() || 'UNKNOWN_TENANT'}:${identityKey}`;
}
