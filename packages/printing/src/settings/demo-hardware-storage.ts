import { authStore, getLocalDemoSession } from '@brivel/core';
import { asRecord, parseJson, trimmedText } from '@brivel/core/values';
import { device, type KeyValueStorage } from '@brivel/device';
import { demoHardwareSeed } from './demo-hardware-seed';

export type HardwareStorage = Pick<KeyValueStorage, 'getItem' | 'setItem' | 'removeItem'>;

const FIRST_OWNER_KEY = 'brivel_hardware_first_owner';

/**
 * Where the device keeps an entry about the hardware of the store that is signed in. A tablet that changes hands must
 * not print one business's papers at the other, and finds its own printers when it comes back. The first store has the
 * plain keys, and with them whatever earlier versions stored without an owner.
 */
export async function hardwareKey(key: string): Promise<string> {
  const { tenantSlug, storeId } = authStore.getState();
  const tenant = trimmedText(tenantSlug).toLowerCase();
  if (!tenant) return key;

  const first = asRecord(parseJson(await device.storage.getItem(FIRST_OWNER_KEY)));
  if (!first.tenant) {
    // A slow profile brings the store later, and it must find the plain keys then.
    if (storeId !== null) await device.storage.setItem(FIRST_OWNER_KEY, JSON.stringify({ tenant, storeId }));
    return key;
  }
  const isFirst = first.tenant === tenant && (storeId === null || first.storeId === storeId);
  return isFirst ? key : `${key}:${tenant}:${storeId ?? ''}`;
}

const storeHardware: HardwareStorage = {
  getItem: async (key) => device.storage.getItem(await hardwareKey(key)),
  setItem: async (key, text) => device.storage.setItem(await hardwareKey(key), text),
  removeItem: async (key) => device.storage.removeItem(await hardwareKey(key)),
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
