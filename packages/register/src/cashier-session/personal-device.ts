/*
 * Keeps the record that makes a phone one employee's handheld for one station, in device storage,
 * and mirrors it to the active cashier session as `personalDevice`. Registering goes to the
 * service first, then the printers, then storage; hydrating reads the record back, and
 * unregistering removes it. The register scope is taken before the slow calls and compared after
 * them, so that a change of sign-in on the way doesn't flag the wrong session.
 */
import { cashierApi, type StationRecord, type StoreReader } from '@brivel/api';
import {
  authStore,
  businessEntryKey,
  currentRegisterScope,
  getInstallDeviceId,
  setActiveCashierSession,
} from '@brivel/core';
import { isRecord, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';
import { seedStationPrinters } from './station-printers';

const ENTRY = 'brivel_personal_device';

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

const NOT_REGISTERED: PersonalDeviceState = { registered: false };
/**
 * Checks the flag alone. The other fields are taken as they were stored, which is why readers
 * still have to allow for a missing `stationId`.
 */
const isRegistration = (value: unknown): value is PersonalDeviceState => isRecord(value) && value.registered === true;

/** It is the handheld of the store that it was registered for, and of no other. */
async function getState(): Promise<PersonalDeviceState> {
  const { tenantSlug, storeId } = authStore.getState();
  const state = tenantSlug ? parseJson(await device.storage.getItem(await businessEntryKey(ENTRY))) : null;
  // A record made for store 4 reads as not registered while store 5 is signed in. It isn't
  // deleted, so going back to store 4 finds it again.
  return isRegistration(state) && state.storeId === storeId ? state : NOT_REGISTERED;
}

/** A phone that is one employee's handheld for one station. */
export const personalDeviceRepository = {
  getState,

  async hydrate(): Promise<PersonalDeviceState> {
    const scope = currentRegisterScope();
    const state = await getState();
    // What was read belongs to the earlier sign-in, so it is dropped before it can touch the
    // present session.
    if (currentRegisterScope() !== scope) return NOT_REGISTERED;
    const { registered, stationId: id, storeId = 0 } = state;
    // Also written when false, so that a flag left from before is cleared.
    setActiveCashierSession({ personalDevice: registered });
    if (id != null) {
      // The record holds only the station's id, so a bare station is made from it: id 7 becomes
      // "Station 7" without a kitchen printer. The `true` makes seeding use the kitchen printer
      // that the device already knows instead.
      await seedStationPrinters({ id, stationName: `Station ${id}`, storeId, stationType: 'MOBILE' }, true);
    }
    return state;
  },

  /** Empty too when they can't be read: a handheld can be registered without a reader. */
  async listStoreReaders(storeId: number): Promise<StoreReader[]> {
    const readers = await cashierApi.devices.getStoreReaders(storeId).catch(() => null);
    return Array.isArray(readers) ? readers : [];
  },

  /** Stored last, so that after any failure the phone is still unregistered. */
  async register({ employeeId, station, storeId, reader }: PersonalDeviceChoice): Promise<void> {
    // `getState` reports no registration without a tenant, so a record stored now couldn't be read
    // back.
    if (!authStore.getState().tenantSlug) throw new Error('Sign in before registering this phone.');
    const scope = currentRegisterScope();
    // Worked out before the service is called, so that the record is stored under this key even if
    // the sign-in changes during the calls below.
    const key = await businessEntryKey(ENTRY);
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
    // The service is sent null for a missing reader, but the record takes undefined, which
    // `JSON.stringify` leaves out.
    const state: PersonalDeviceState = {
      registered: true,
      ...place,
      readerDeviceCode: reader?.deviceCode,
      readerStationId: reader?.stationId ?? undefined,
    };
    await device.storage.setItem(key, JSON.stringify(state));
    if (currentRegisterScope() === scope) setActiveCashierSession({ personalDevice: true });
  },

  async unregister(): Promise<void> {
    const key = await businessEntryKey(ENTRY);
    // The phone must be able to leave also when the service can't be told.
    await cashierApi.devices.unregisterPersonal(await getInstallDeviceId()).catch(() => undefined);
    await device.storage.removeItem(key);
    setActiveCashierSession({ personalDevice: false });
  },
};
