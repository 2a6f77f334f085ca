import { device } from '@brivel/device';
import { parseJson } from '../values';
import { getActiveOfflineRuntimeScope, scopedOfflineStorageKey } from './active-scope';
import { captureOfflineOwner } from './offline-owner';
import type { OfflineRuntimeScope } from './scope-holder';

async function deviceKeysStartingWith(prefix: string): Promise<string[]> {
  const keys = await device.storage.getAllKeys();
  return keys.filter((key) => key.startsWith(prefix));
}

/** JSON values of one owner. Work that reads and then writes should pass the same scope to both. */
export const offlineStorage = {
  /** Never fails. Without a scope it gives null when nobody is fully signed in or the owner changed during the read. */
  async get(key: string, scope?: OfflineRuntimeScope): Promise<unknown> {
    try {
      const owner = captureOfflineOwner();
      const text = await device.storage.getItem(scopedOfflineStorageKey(key, scope ?? owner.scope));
      return scope || owner.isCurrent() ? (parseJson(text) ?? null) : null;
    } catch {
      // Callers treat an entry that can't be read like one that was never written.
      return null;
    }
  },

  /** For whoever writes the value back: a failure of storage must not pass for "nothing stored". Damaged JSON is null. */
  async getOrFail(key: string, scope: OfflineRuntimeScope): Promise<unknown> {
    return parseJson(await device.storage.getItem(scopedOfflineStorageKey(key, scope))) ?? null;
  },

  async set(key: string, value: unknown, scope = getActiveOfflineRuntimeScope()): Promise<void> {
    await device.storage.setItem(scopedOfflineStorageKey(key, scope), JSON.stringify(value ?? null));
  },

  async remove(key: string, scope = getActiveOfflineRuntimeScope()): Promise<void> {
    await device.storage.removeItem(scopedOfflineStorageKey(key, scope));
  },

  /** The scope's keys that begin with `prefix`, in the form that `get` takes. */
  async getAllKeys(prefix = '', scope = getActiveOfflineRuntimeScope()): Promise<string[]> {
    const keys = await deviceKeysStartingWith(scopedOfflineStorageKey(prefix, scope));
    return keys.map((key) => key.slice(scope.storagePrefix.length));
  },

  async clear(scope = getActiveOfflineRuntimeScope()): Promise<void> {
    const keys = await deviceKeysStartingWith(scope.storagePrefix);
    if (keys.length > 0) await device.storage.removeMany(keys);
  },
};
