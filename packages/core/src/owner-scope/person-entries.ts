import { device } from '@brivel/device';
import { clearAuthToken } from '../account/auth-token';
import { finishAll } from '../sequencing';
import { DEVICE_ENTRIES, type PersonEntry } from './device-entries';
import { sessionStorageKey } from './scope-holder';

function forget(entry: PersonEntry, prefix: string): Promise<void> {
  const key = `${prefix}${entry}`;
  return entry === 'token' ? clearAuthToken(key) : device.storage.removeItem(key);
}

/**
 * Each is tried, whatever becomes of the others. A demo leaves the real register's alone; for work that waits before it
 * forgets, take the prefix first.
 */
export function forgetPersonEntries(prefix = sessionStorageKey('')): Promise<void> {
  return finishAll(DEVICE_ENTRIES.person.map((entry) => forget(entry, prefix)));
}
