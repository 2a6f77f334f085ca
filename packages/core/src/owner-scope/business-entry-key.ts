import { device, type Stop } from '@brivel/device';
import { authStore } from '../account/auth-store';
import { asRecord, parseJson, trimmedText } from '../values';
import type { BusinessEntry } from './device-entries';
import { sessionStorageKey } from './scope-holder';

const FIRST_OWNER_KEY = 'brivel_hardware_first_owner';

/**
 * Where the device keeps an entry of the business that is signed in, whichever of its stores is open. A tablet that
 * changes hands must not print one business's papers at the other, and finds its own printers when it comes back. The
 * first business has the plain names, and with them whatever earlier versions stored without an owner.
 */
export async function businessEntryKey(entry: BusinessEntry): Promise<string> {
  const key = sessionStorageKey(entry);
  const tenant = trimmedText(authStore.getState().tenantSlug).toLowerCase();
  // A demo's entries are its own already, and it must not be taken for the first business.
  if (key !== entry || !tenant) return key;

  const first = asRecord(parseJson(await device.storage.getItem(FIRST_OWNER_KEY))).tenant;
  if (!first) await device.storage.setItem(FIRST_OWNER_KEY, JSON.stringify({ tenant }));
  return !first || first === tenant ? entry : `${entry}:${tenant}`;
}

/** For the app's root. Otherwise the older entries would go to the first who prints, and not to the first who signs in. */
export const giveOlderEntriesToFirstSignIn = (): Stop =>
  authStore.subscribe(({ isAuthenticated, tenantSlug }, previous) => {
    if (!isAuthenticated || (previous.isAuthenticated && tenantSlug === previous.tenantSlug)) return;
    // Then the first who uses one gets them.
    businessEntryKey('printers').catch(() => undefined);
  });
