import { cashierApi, type StationRecord, type StoreReader } from '@brivel/api';
import {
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

async function getState(): Promise<PersonalDeviceState> {
  const stored = parseJson(await getStoredValue(STORAGE_KEY));
  return isRegistration(stored) ? stored : { registered: false };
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
    await setStoredValue(STORAGE_KEY, JSON.stringify(state));
    setActiveCashierSession({ personalDevice: true });
  },

  async unregister(): Promise<void> {
    // The phone must be able to leave also when the service can't be told.
    await cashierApi.devices.unregisterPersonal(await getInstallDeviceId()).catch(() => undefined);
    await removeStoredValue(STORAGE_KEY);
    setActiveCashierSession({ personalDevice: false });
  },
};
