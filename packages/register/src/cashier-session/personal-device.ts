import { cashierApi, type StationRecord, type StoreReader } from '@brivel/api';
import {
  authStore,
  getInstallDeviceId,
  getStoredValue,
  removeStoredValue,
  setActiveCashierSession,
  setStoredValue,
} from '@brivel/core';
import { isRecord, parseJson } from '@brivel/core/values';
import { seedStationPrinters } from './station-printers';

const STORAGE_KEY = 'brivel_personal_device';

export interface PersonalDeviceState {
  readonly registered: boolean;
  readonly stationId?: number;
  readonly employeeId?: number;
  readonly storeId?: number;
  readonly readerDeviceCode?: string;
  readonly readerStationId?: number;
}

export interface PersonalDeviceChoice {
  readonly employeeId: number;
  readonly station: StationRecord;
  readonly storeId: number;
  readonly reader?: StoreReader | null;
}

const isRegistration = (value: unknown): value is PersonalDeviceState => isRecord(value) && value.registered === true;

/** A phone that changes hands is the handheld of each business that has registered it, and of no other. */
function storageKey(): string | null {
  const { tenantSlug } = authStore.getState();
  return tenantSlug && `${STORAGE_KEY}:${tenantSlug}`;
}

async function readState(key: string): Promise<PersonalDeviceState | null> {
  const stored = parseJson(await getStoredValue(key));
  return isRegistration(stored) ? stored : null;
}

/** Earlier versions didn't store whose registration it is: it goes to whoever is signed in when it is found. */
async function adoptState(key: string): Promise<PersonalDeviceState | null> {
  const state = await readState(STORAGE_KEY);
  if (!state) return null;
  await setStoredValue(key, JSON.stringify(state));
  await removeStoredValue(STORAGE_KEY);
  return state;
}

async function getState(): Promise<PersonalDeviceState> {
  const key = storageKey();
  const state = key && ((await readState(key)) ?? (await adoptState(key)));
  return state || { registered: false };
}

/** A phone that is one employee's handheld for one station. */
export const personalDeviceRepository = {
  getState,

  async hydrate(): Promise<PersonalDeviceState> {
    const state = await getState();
    const { registered, stationId: id, storeId = 0 } = state;
    setActiveCashierSession({ personalDevice: registered });
    if (id != null) await seedStationPrinters({ id, stationName: `Station ${id}`, storeId, stationType: 'MOBILE' });
    return state;
  },

  /** Empty too when they can't be read: a handheld can be registered without a reader. */
  async listStoreReaders(storeId: number): Promise<StoreReader[]> {
    const readers = await cashierApi.devices.getStoreReaders(storeId).catch(() => null);
    return Array.isArray(readers) ? readers : [];
  },

  /** Stored last, so that after any failure the phone is still unregistered. */
  async register({ employeeId, station, storeId, reader }: PersonalDeviceChoice): Promise<void> {
    const key = storageKey();
    if (!key) throw new Error('Sign in before registering this phone.');
    const place = { employeeId, stationId: station.id, storeId };
    await cashierApi.devices.registerPersonal({
      deviceId: await getInstallDeviceId(),
      ...place,
      platform: 'android',
      readerDeviceCode: reader?.deviceCode ?? null,
      readerDeviceType: reader?.deviceType ?? null,
      readerStationId: reader?.stationId ?? null,
    });
    await seedStationPrinters(station);
    const state: PersonalDeviceState = {
      registered: true,
      ...place,
      readerDeviceCode: reader?.deviceCode,
      readerStationId: reader?.stationId ?? undefined,
    };
    await setStoredValue(key, JSON.stringify(state));
    setActiveCashierSession({ personalDevice: true });
  },

  async unregister(): Promise<void> {
    const key = storageKey();
    // The phone must be able to leave also when the service can't be told.
    await cashierApi.devices.unregisterPersonal(await getInstallDeviceId()).catch(() => undefined);
    if (key) await removeStoredValue(key);
    setActiveCashierSession({ personalDevice: false });
  },
};
