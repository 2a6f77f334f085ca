import {
  type ActiveCashierSession,
  buildLegacyIdentityKey,
  captureSessionEntries,
  clearLegacySessionStorage,
  createLatest,
  finishAll,
  getActiveCashierSession,
  getStoredValue,
  legacySessionKeys,
  readPatiently,
  removeStoredValue,
  resetActiveCashierSession,
  selectedStoreStorageKey,
  sessionStorageKey,
  setActiveCashierSession,
  setStoredValue,
} from '@brivel/core';
import { isFiniteNumber, isRecord, numberOr, parseJson } from '@brivel/core/values';
import { cashierApi } from '../cashier';
import type { DrawerRecord, StationRecord, UserRecord } from '../domains';
import type { Id } from '../paths';
import { dropOwnerlessReports } from '../reports/ownerless-reports';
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

const NO_SESSION: StoredSession = { token: null, actingCashier: null, activeDrawer: null, savedStation: null };

let signOuts = 0;
const savedToken = createLatest();

/** Call it before a wait. The test it gives fails after a sign-out, and once a demo has started, ended or been replaced. */
function captureStoredSession(): () => boolean {
  const entries = captureSessionEntries();
  const signOutsBefore = signOuts;
  return () => signOuts === signOutsBefore && entries.areCurrent();
}

/** A slow write must not bring its cashier or token into the session that follows. */
async function applyOnceStored(write: Promise<void>, change: Partial<ActiveCashierSession>): Promise<void> {
  const isSameSession = captureStoredSession();
  await write;
  if (isSameSession()) setActiveCashierSession(change);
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

/** Null while no tenant is stored, and when the session ended while the tenant was read. */
async function selectedStoreKey({ id, userName }: SessionIdentity): Promise<string | null> {
  const isSameSession = captureStoredSession();
  const tenant = await readTenant();
  return tenant && isSameSession() ? selectedStoreStorageKey(tenant, buildLegacyIdentityKey(id, userName)) : null;
}

/** As much as a restart needs: the service's record may hold more about the person, and plain storage hides nothing. */
function cashierEntry({ id, employeeName, firstName, lastName, role, userRole }: UserRecord): string {
  return JSON.stringify({ id, employeeName, firstName, lastName, role, userRole });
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
  /** Finds nothing, and changes nothing, when the session ends while it is read. */
  async hydrateStoredSession(): Promise<StoredSession> {
    const isSameSession = captureStoredSession();
    const [token, tenantName, actingCashier, activeDrawer, savedStation] = await readPatiently(() =>
      Promise.all([
        getStoredValue(legacySessionKeys.token),
        readTenant(),
        readRecord(legacySessionKeys.actingCashier),
        readRecord(legacySessionKeys.activeDrawer),
        readRecord(legacySessionKeys.savedStation),
      ]),
    );
    if (!isSameSession()) return NO_SESSION;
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
    savedToken.begin();
    await applyOnceStored(setStoredValue(legacySessionKeys.token, token), { bearerToken: token });
  },

  /** A blank slug removes the tenant. */
  async saveTenantSlug(slug: string): Promise<void> {
    const tenantName = slug.trim() || null;
    await applyOnceStored(storeOrRemove(legacySessionKeys.tenant, tenantName), { tenantName });
  },

  async setActingCashier(cashier: UserRecord | null): Promise<void> {
    const write = finishAll([
      storeOrRemove(legacySessionKeys.actingCashier, cashier && cashierEntry(cashier)),
      storeOrRemove(legacySessionKeys.selectedCashierId, cashier && String(cashier.id)),
      storeOrRemove(legacySessionKeys.cashierSelectionCompleted, cashier && 'true'),
    ]);
    await applyOnceStored(write, cashierFields(cashier));
  },

  async setActiveDrawer(drawer: DrawerRecord | null): Promise<void> {
    const write = storeOrRemove(legacySessionKeys.activeDrawer, drawer && JSON.stringify(drawer));
    await applyOnceStored(write, drawerFields(drawer));
  },

  async setSelectedStation(station: StationRecord | null): Promise<void> {
    const write = storeOrRemove(legacySessionKeys.savedStation, station && JSON.stringify(station));
    await applyOnceStored(write, stationFields(station));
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
    signOuts += 1;
    const entries = captureSessionEntries();
    const isSameToken = savedToken.hold();
    // The wizards' flags and the reports are the device's, so a demo must leave them to the real business.
    const inDemo = sessionStorageKey('') !== '';
    await finishAll([
      clearLegacySessionStorage(),
      ...(inDemo ? [] : [onboardingRepository.resetCompletionFlags(), dropOwnerlessReports()]),
    ]);
    if (entries.areCurrent() && isSameToken()) resetActiveCashierSession();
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
  fetchCashiers: (storeId: Id, businessType?: string | null, options?: { readonly skipCache?: boolean }) =>
    businessType === 'cannabis'
      ? cashierApi.users.getEmployees(storeId, options)
      : cashierApi.users.getCashiers(storeId, options),
  fetchStations: (storeId: Id) => cashierApi.workspace.getStations(storeId),
  fetchDrawers: (storeId: Id) => cashierApi.workspace.getDrawers(storeId),

  async assignStationDrawer(stationId: Id, drawerId: Id): Promise<void> {
    await cashierApi.settingsManagement.assignStationDrawer(stationId, drawerId);
  },
};
