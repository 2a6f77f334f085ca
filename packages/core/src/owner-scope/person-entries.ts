import { device } from '@brivel/device';
import { clearAuthToken } from '../account/auth-token';
import { finishAll } from '../sequencing';
import { asRecord, parseJson, trimmedText } from '../values';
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

/** The register that was open, but not who stood at it. */
const PLACE: readonly PersonEntry[] = [
  'saved_station',
  'active_drawer',
  'brivel_ws_cashier',
  'brivel_ws_station',
  'brivel_ws_drawer',
  'brivel_ws_ready',
];
const LEFT_REGISTER_KEY = 'brivel_left_register';

export interface RegisterPlace {
  readonly tenantSlug: string | null;
  readonly storeId: number | null;
}

/** A business may be written in either case. */
const keyOf = ({ tenantSlug, storeId }: RegisterPlace) =>
  JSON.stringify([trimmedText(tenantSlug).toLowerCase(), storeId]);

/** Before an expired sign-in is forgotten: whoever signs in again at the same store goes on there. */
export async function keepLeftRegister(place: RegisterPlace, prefix: string): Promise<void> {
  const values = await Promise.all(PLACE.map((entry) => device.storage.getItem(`${prefix}${entry}`)));
  const entries = PLACE.flatMap((entry, at) => (values[at] == null ? [] : [[entry, values[at]]]));
  if (entries.length === 0) return;
  const left = { place: keyOf(place), entries: Object.fromEntries(entries) };
  await device.storage.setItem(`${prefix}${LEFT_REGISTER_KEY}`, JSON.stringify(left));
}

/** After a sign-out nobody finds it, nor once another register is open. */
export const forgetLeftRegister = (): Promise<void> => device.storage.removeItem(sessionStorageKey(LEFT_REGISTER_KEY));

/** Puts the entries back and says so, if it was left here. Any other place ends it. */
export async function restoreLeftRegister(place: RegisterPlace): Promise<boolean> {
  const prefix = sessionStorageKey('');
  const text = await device.storage.getItem(`${prefix}${LEFT_REGISTER_KEY}`);
  if (!text) return false;
  const left = asRecord(parseJson(text));
  const isHere = left.place === keyOf(place);
  const entries = Object.entries(asRecord(left.entries));
  if (isHere)
    await finishAll(entries.map(([entry, value]) => device.storage.setItem(`${prefix}${entry}`, String(value))));
  await device.storage.removeItem(`${prefix}${LEFT_REGISTER_KEY}`);
  return isHere;
}
