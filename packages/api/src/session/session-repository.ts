import {
  buildLegacyIdentityKey,
  clearLegacySessionStorage,
  finishAll,
  getActiveCashierSession,
  getStoredValue,
  legacySessionKeys,
  removeStoredValue,
  resetActiveCashierSession,
  selectedStoreStorageKey,
  setActiveCashierSession,
  setStoredValue,
} from '@brivel/core';
import { isFiniteNumber, isRecord, numberOr, parseJson } from '@brivel/core/values';
import { cashierApi } from '../cashier';
import type { DrawerRecord, StationRecord, UserRecord } from '../domains';
import type { Id } from '../paths';
import { onboardingRepository } from './onboarding-repository';
import { staffName, staffRole } from './staff-identity';

export interface StoredSession {
  readonly token: string | null;
  readonly actingCashier: UserRecord | null;
  readonly activeDrawer: DrawerRecord | null;
  readonly savedStation: StationRecord | null;
}

/** Whose choice of store it is. */
export interface SessionIdentity {
  readonly id?: number | null;
  readonly userName?: string | null;
}

interface IdentifiedRecord {
  readonly id: number;
  readonly [member: string]: unknown;
}

const isIdentified = (value: unknown): value is IdentifiedRecord => isRecord(value) && isFiniteNumber(value.id);

async function readRecord(key: string): Promise<IdentifiedRecord | null> {
  const record = parseJson(await getStoredValue(key));
  return isIdentified(record) ? record : null;
}

async function readTenant(): Promise<string | null> {
  return (await getStoredValue(legacySessionKeys.tenant))?.trim() || null;
}

function storeOrRemove(key: string, value: string | null): Promise<void> {
  return value === null ? removeStoredValue(key) : setStoredValue(key, value);
}

/** Null while no tenant is stored. */
async function selectedStoreKey({ id, userName }: SessionIdentity): Promise<string | null> {
  const tenant = await readTenant();
  return tenant && selectedStoreStorageKey(tenant, buildLegacyIdentityKey(id, userName));
}

const cashierFields = (cashier: UserRecord | null) => ({
  cashierId: cashier?.id ?? null,
  cashierName: staffName(cashier),
  cashierRole: staffRole(cashier),
});

const drawerFields = (drawer: DrawerRecord | null) => ({
  drawerId: drawer?.id ?? null,
  drawerName: drawer?.name ?? null,
});

const stationFields = (station: StationRecord | null) => ({
  stationId: station?.id ?? null,
  stationName: station?.stationName ?? null,
});

/**
 * The register's stored session. A change reaches the active cashier session only once it is stored, so that the
 * register never works as someone whom a restart would forget.
 */
export const sessionRepository = {
  async hydrateStoredSession(): Promise<StoredSession> {
    const [token, tenantName, actingCashier, activeDrawer, savedStation] = await Promise.all([
      getStoredValue(legacySessionKeys.token),
      readTenant(),
      readRecord(legacySessionKeys.actingCashier),
      readRecord(legacySessionKeys.activeDrawer),
      readRecord(legacySessionKeys.savedStation),
    ]);
    setActiveCashierSession({
      tenantName,
      bearerToken: token,
      ...cashierFields(actingCashier),
      ...drawerFields(activeDrawer),
      ...stationFields(savedStation),
    });
    return { token, actingCashier, activeDrawer, savedStation };
  },

  async saveBearerToken(token: string): Promise<void> {
    await setStoredValue(legacySessionKeys.token, token);
    setActiveCashierSession({ bearerToken: token });
  },

  /** A blank slug removes the tenant. */
  async saveTenantSlug(slug: string): Promise<void> {
    const tenantName = slug.trim() || null;
    await storeOrRemove(legacySessionKeys.tenant, tenantName);
    setActiveCashierSession({ tenantName });
  },

  async setActingCashier(cashier: UserRecord | null): Promise<void> {
    await finishAll([
      storeOrRemove(legacySessionKeys.actingCashier, cashier && JSON.stringify(cashier)),
      storeOrRemove(legacySessionKeys.selectedCashierId, cashier && String(cashier.id)),
      storeOrRemove(legacySessionKeys.cashierSelectionCompleted, cashier && 'true'),
    ]);
    setActiveCashierSession(cashierFields(cashier));
  },

  async setActiveDrawer(drawer: DrawerRecord | null): Promise<void> {
    await storeOrRemove(legacySessionKeys.activeDrawer, drawer && JSON.stringify(drawer));
    setActiveCashierSession(drawerFields(drawer));
  },

  async setSelectedStation(station: StationRecord | null): Promise<void> {
    await storeOrRemove(legacySessionKeys.savedStation, station && JSON.stringify(station));
    setActiveCashierSession(stationFields(station));
  },

  async getScopedSelectedStoreId(identity: SessionIdentity): Promise<number | null> {
    const key = await selectedStoreKey(identity);
    const storeId = key && (await getStoredValue(key));
    return storeId ? numberOr(storeId, null) : null;
  },

  async setScopedSelectedStoreId(identity: SessionIdentity, storeId: number): Promise<void> {
    const key = await selectedStoreKey(identity);
    if (key) await setStoredValue(key, String(storeId));
  },

  /** Each user's choice of store stays for the next sign-in. */
  async clearSession(): Promise<void> {
    await clearLegacySessionStorage();
    await onboardingRepository.resetCompletionFlags();
    resetActiveCashierSession();
  },

  getSessionSnapshot: getActiveCashierSession,

  /** The request leaves before this returns, so a sign-out may clear the session without waiting for it. */
  revokeSession: () => cashierApi.auth.logoutSession(),

  async fetchProfile() {
    const profile = await cashierApi.users.getProfile();
    setActiveCashierSession({
      profileId: profile.id ?? null,
      profileName: staffName(profile),
      profileRole: profile.role || null,
    });
    return profile;
  },

  /** In a dispensary every employee may work the register. */
  fetchCashiers: (storeId: Id, businessType?: string | null) =>
    businessType === 'cannabis' ? cashierApi.users.getEmployees(storeId) : cashierApi.users.getCashiers(storeId),
  fetchStations: (storeId: Id) => cashierApi.workspace.getStations(storeId),
  fetchDrawers: (storeId: Id) => cashierApi.workspace.getDrawers(storeId),

  async assignStationDrawer(stationId: Id, drawerId: Id): Promise<void> {
    await cashierApi.settingsManagement.assignStationDrawer(stationId, drawerId);
  },
};
