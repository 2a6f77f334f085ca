/*
 * Keeps storage and secrets in maps. A test can pass in `entries` to fill them beforehand, look
 * inside, or share them between two instances.
 */
import type { KeyValueStorage, Secrets } from '../device.types';

export function createMemoryStorage(entries = new Map<string, string>()): KeyValueStorage {
  return {
    getItem: async (key) => entries.get(key) ?? null,
    setItem: async (key, value) => void entries.set(key, value),
    removeItem: async (key) => void entries.delete(key),
    getAllKeys: async () => [...entries.keys()],
    removeMany: async (keys) => keys.forEach((key) => entries.delete(key)),
  };
}

export function createMemorySecrets(entries = new Map<string, string>()): Secrets {
  // Apart from `entries`, so `getItem` never returns a PIN.
  const pins = new Map<string, string>();
  return {
    getItem: async (key) => entries.get(key) ?? null,
    setItem: async (key, value) => void entries.set(key, value),
    async removeItem(key) {
      entries.delete(key);
      // Removing a secret also forgets the PIN under that key.
      pins.delete(key);
    },
    saveOfflinePin: async (key, pin) => void pins.set(key, pin),
    // With no PIN saved, the lookup gives undefined, which equals no string.
    verifyOfflinePin: async (key, pin) => pins.get(key) === pin,
  };
}
