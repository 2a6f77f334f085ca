import { getLocalDemoSession, type StoreEntry, storeEntryKey } from '@brivel/core';
import { device } from '@brivel/device';
import { demoHardwareSeed } from './demo-hardware-seed';

/** What the device knows of the hardware at the store that is signed in. */
export interface HardwareStorage {
  getItem(entry: StoreEntry): Promise<string | null>;
  setItem(entry: StoreEntry, text: string): Promise<void>;
  removeItem(entry: StoreEntry): Promise<void>;
}

const storeHardware: HardwareStorage = {
  getItem: async (key) => device.storage.getItem(await storeEntryKey(key)),
  setItem: async (key, text) => device.storage.setItem(await storeEntryKey(key), text),
  removeItem: async (key) => device.storage.removeItem(await storeEntryKey(key)),
};

/** Each local demo gets made-up hardware of its own, in memory, and neither sees nor changes the shop's. */
export function createDemoHardwareStorage(): HardwareStorage {
  const demos = new Map<string, Map<string, string>>();

  function storageNow(): HardwareStorage {
    const sessionId = getLocalDemoSession()?.sessionId;
    if (sessionId === undefined) return storeHardware;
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
