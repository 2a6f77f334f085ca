import { device } from '@brivel/device';
import { localDemoStorageKey } from '../local-demo/local-demo-session';
import { setActiveCashierSession } from '../register/cashier-session';
import { readPatiently } from '../sequencing';

/** Not used in the app. */
export const isMobilePlatform = true;

const INSTALL_ID_KEY = 'brivel_device_install_id';

// Both by storage key: an app that starts in a local demo must not carry the demo's id into the real register.
const knownIds = new Map<string, string>();
const runningLoads = new Map<string, Promise<string>>();

const randomFragment = (): string => Math.random().toString(36).slice(2, 10);

async function loadOrCreateId(key: string): Promise<string> {
  let id = (await readPatiently(() => device.storage.getItem(key)))?.trim();
  if (!id) {
    id = `android-${device.clock.now().toString(36)}-${randomFragment()}${randomFragment()}`;
    await device.storage.setItem(key, id);
  }
  knownIds.set(key, id);
  return id;
}

/** The id if it has been loaded; never touches storage. */
export function peekInstallDeviceId(): string | null {
  return knownIds.get(INSTALL_ID_KEY) ?? knownIds.get(localDemoStorageKey(INSTALL_ID_KEY)) ?? null;
}

/** Calls that overlap share one load, or the first launch would make two ids. */
export async function getInstallDeviceId(): Promise<string> {
  const known = peekInstallDeviceId();
  if (known) return known;
  const key = localDemoStorageKey(INSTALL_ID_KEY);
  const load = runningLoads.get(key) ?? loadOrCreateId(key).finally(() => runningLoads.delete(key));
  runningLoads.set(key, load);
  return load;
}

export async function primeDeviceIdentity(): Promise<string> {
  const deviceId = await getInstallDeviceId();
  setActiveCashierSession({ deviceId });
  return deviceId;
}

/** What a restart does; for tests. */
export function forgetInstallDeviceId(): void {
  knownIds.clear();
  runningLoads.clear();
}
