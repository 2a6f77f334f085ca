import { type BusinessEntry, businessEntryKey, getLocalDemoSession, sessionStorageKey } from '@brivel/core';
import { device } from '@brivel/device';
import { demoHardwareSeed } from './demo-hardware-seed';

const SCALE = 'brivel:scale:';
export type ScaleEntry = `${typeof SCALE}${string}`;
type HardwareEntry = BusinessEntry | ScaleEntry;

/** What the device knows of the hardware of the business that is signed in. */
export interface HardwareStorage {
  getItem(entry: HardwareEntry): Promise<string | null>;
  setItem(entry: HardwareEntry, text: string): Promise<void>;
  removeItem(entry: HardwareEntry): Promise<void>;
}

const isScale = (entry: HardwareEntry): entry is ScaleEntry => entry.startsWith(SCALE);
/** A scale's entry names its business and its store itself. */
const keyOf = async (entry: HardwareEntry) => (isScale(entry) ? sessionStorageKey(entry) : businessEntryKey(entry));

const businessHardware: HardwareStorage = {
  getItem: async (entry) => device.storage.getItem(await keyOf(entry)),
  setItem: async (entry, text) => device.storage.setItem(await keyOf(entry), text),
  removeItem: async (entry) => device.storage.removeItem(await keyOf(entry)),
};

/** Each local demo gets made-up hardware of its own, in memory, and neither sees nor changes the shop's. */
export function createDemoHardwareStorage(): HardwareStorage {
  const demos = new Map<string, Map<string, string>>();

  function storageNow(): HardwareStorage {
    const sessionId = getLocalDemoSession()?.sessionId;
    if (sessionId === undefined) return businessHardware;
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

/** Outside a demo it keeps the real shop's settings, in spite of its name. */
export const demoHardwareStorage = createDemoHardwareStorage();
