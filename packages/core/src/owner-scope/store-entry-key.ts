import { device, type Stop } from '@brivel/device';
import { authStore } from '../account/auth-store';
import { asRecord, parseJson, trimmedText } from '../values';
import type { StoreEntry } from './device-entries';
import { sessionStorageKey } from './scope-holder';

const FIRST_OWNER_KEY = 'brivel_hardware_first_owner';

/**
 * Where the device keeps an entry of the store that is signed in. A tablet that changes hands must not print one
 * business's papers at the other, and finds its own printers when it comes back. The first store has the plain names, and
 * with them whatever earlier versions stored without an owner.
 */
export async function storeEntryKey(entry: StoreEntry): Promise<string> {
  const key = sessionStorageKey(entry);
  const { tenantSlug, storeId } = authStore.getState();
  const tenant = trimmedText(tenantSlug).toLowerCase();
  // A demo's entries are its own already, and it must not be taken for the first store.
  if (key !== entry || !tenant) return key;

  const first = asRecord(parseJson(await device.storage.getItem(FIRST_OWNER_KEY)));
  if (!first.tenant || (first.tenant === tenant && first.storeId === null)) {
    // A slow profile brings the store later, and it must find the plain names then.
    await device.storage.setItem(FIRST_OWNER_KEY, JSON.stringify({ tenant, storeId }));
    return entry;
  }
  const isFirst = first.tenant === tenant && (storeId === null || first.storeId === storeId);
  return isFirst ? entry : `${entry}:${tenant}:${storeId ?? ''}`;
}

/** For the app's root. Otherwise the older entries would go to the first who prints, and not to the first who signs in. */
export const giveOlderEntriesToFirstSignIn = (): Stop =>
  authStore.subscribe(({ isAuthenticated, storeId }, previous) => {
    if (!isAuthenticated || storeId === null || storeId === previous.storeId) return;
    // Then the first who uses one gets them.
    storeEntryKey('printers').catch(() => undefined);
  });
