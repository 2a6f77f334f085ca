import { getLocalDemoSession } from '@brivel/core';
import { device, type KeyValueStorage } from '@brivel/device';
import { demoHardwareSeed } from './demo-hardware-seed';

export type HardwareStorage = Pick<KeyValueStorage, 'getItem' | 'setItem' | 'removeItem'>;

/** Each local demo gets made-up hardware of its own, in memory, and neither sees nor changes the shop's. */
export function createDemoHardwareStorage(): HardwareStorage {
  const demos = new Map<string, Map<string, string>>();

  function storageNow(): HardwareStorage {
    const sessionId = getLocalDemoSession()?.sessionId;
    if (sessionId === undefined) return device.storage;
    const entries = demos.get(sessionId) ?? demoHardwareSeed();
    demos.set(sessionId, entries);
    return {
      getItem: async (key) => entries.get(key) ?? null,
      setItem: async (key, text) => void entries.set(key, text),
      removeItem: async (key) => void entries.delete(key),
    };
  }

  return {
    getItem: (key) => storageNow().getItem(key),
    setItem: (key, text) => storageNow().setItem(key, text),
    removeItem: (key) => storageNow().removeItem(key),
  };
}

export const demoHardwareStorage = createDemoHardwareStorage();
