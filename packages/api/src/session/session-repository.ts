import {
  type AuthState,
  authStore,
  buildLegacyIdentityKey,
  captureSessionEntries,
  clearLegacySessionStorage,
  currentRegisterScope,
  finishAll,
  getActiveCashierSession,
  getStoredValue,
  holdCashierSession,
  legacySessionKeys,
  nativeRegisterAuthorized,
  readPatiently,
  removeStoredValue,
  resetActiveCashierSession,
  selectedStoreStorageKey,
  sessionStorageKey,
  setActiveCashierSession,
  setLookedUpTenant,
  setStoredValue,
  workspaceStore,
} from '@brivel/core';
import { isFiniteNumber, isRecord, numberOr, parseJson, trimmedText } from '@brivel/core/values';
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

const NO_SESSION: StoredSession = { token: null, actingCashier: null, activeDrawer: null, savedStation: null };

/** Call it before a wait. The test it gives fails once the register is another's, and while a demo takes its place. */
function captureStoredSession(): () => boolean {
  const entries = captureSessionEntries();
  const isSameSession = holdCashierSession();
  return () => isSameSession() && entries.areCurrent();
}

/** A slow write must not bring its cashier into the session that follows. */
async function applyOnceStored(write: Promise<void>, apply: () => unknown): Promise<void> {
  const isSameSession = captureStoredSession();
  await write;
  if (isSameSession()) apply();
}

const isIdentified = (value: unknown): value is IdentifiedRecord => isRecord(value) && isFiniteNumber(value.id);

async function readRecord(key: string): Promise<IdentifiedRecord | null> {
  const record = parseJson(await getStoredValue(key));
  return isIdentified(record) ? record : null;
}

function storeOrRemove(key: string, value: string | null): Promise<void> {
  return value === null ? removeStoredValue(key) : setStoredValue(key, value);
}

/** Null while the register knows no tenant. */
function selectedStoreKey({ id, userName }: SessionIdentity): string | null {
  const { tenantName } = getActiveCashierSession();
  return tenantName && selectedStoreStorageKey(tenantName, buildLegacyIdentityKey(id, userName));
}

/** Staff may have typed it. */
const businessNamed = (slug: string | null) => trimmedText(slug).toLowerCase();

/** Earlier versions stored a token here too. It may be older than the account's, and the business tells whose they are. */
async function adoptEarlierEntries({ token, tenantSlug }: AuthState): Promise<void> {
  const earlier = await getStoredValue(legacySessionKeys.token);
  if (!earlier) return;
  const business = businessNamed(await getStoredValue(legacySessionKeys.tenant));
  const areOwn = earlier === token || (business !== '' && business === businessNamed(tenantSlug));
  await (areOwn ? removeStoredValue(legacySessionKeys.token) : clearLegacySessionStorage());
}

/**
 * Read after the workspace. A register may be open without them here: so earlier versions left it, and so it opens when the
 * line is lost during the first start after a sign-in. Its cash must find its till all the same.
 */
async function readPlace(): Promise<Pick<StoredSession, 'activeDrawer' | 'savedStation'>> {
  const [activeDrawer, savedStation] = await Promise.all([
    readRecord(legacySessionKeys.activeDrawer),
    readRecord(legacySessionKeys.savedStation),
  ]);
  const { isWorkspaceReady, selectedDrawerId, selectedStationId } = workspaceStore.getState();
  if (activeDrawer || savedStation || !isWorkspaceReady) return { activeDrawer, savedStation };
  return {
    activeDrawer: selectedDrawerId === null ? null : { id: selectedDrawerId },
    savedStation: selectedStationId === null ? null : { id: selectedStationId },
  };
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
 * register never works as someone whom a restart would forget. Only at a full disk does the workday gate go around it.
 */
export const sessionRepository = {
  /** Finds nothing, and changes nothing, when the session ends while it is read. */
  async hydrateStoredSession(): Promise<StoredSession> {
    const isSameSession = captureStoredSession();
    const account = authStore.getState();
    const { token } = account;
    if (!token) return NO_SESSION;
    const [cleared, tenantName, actingCashier, place] = await readPatiently(async () => {
      await adoptEarlierEntries(account);
      return Promise.all([
        getStoredValue(legacySessionKeys.cleared),
        getStoredValue(legacySessionKeys.tenant),
        readRecord(legacySessionKeys.actingCashier),
        readPlace(),
      ]);
    });
    if (!isSameSession()) return NO_SESSION;
    if (cleared) {
      if (getActiveCashierSession().bearerToken) resetActiveCashierSession();
      setLookedUpTenant(tenantName);
      return NO_SESSION;
    }
    const { cashierId } = getActiveCashierSession();
    // On a full disk whoever works here could not be stored.
    const isAtWork = cashierId !== null && nativeRegisterAuthorized(currentRegisterScope(), cashierId);
    setActiveCashierSession({
      ...(isAtWork ? {} : cashierFields(actingCashier)),
      ...drawerFields(place.activeDrawer),
      ...stationFields(place.savedStation),
    });
    return { token, actingCashier, ...place };
  },

  /** For the sign-in that follows. A blank slug removes the tenant. */
  async saveTenantSlug(slug: string): Promise<void> {
    const tenantName = slug.trim() || null;
    await applyOnceStored(storeOrRemove(legacySessionKeys.tenant, tenantName), () => setLookedUpTenant(tenantName));
  },

  async setActingCashier(cashier: UserRecord | null): Promise<void> {
    const write = finishAll([
      storeOrRemove(legacySessionKeys.actingCashier, cashier && cashierEntry(cashier)),
      storeOrRemove(legacySessionKeys.selectedCashierId, cashier && String(cashier.id)),
      storeOrRemove(legacySessionKeys.cashierSelectionCompleted, cashier && 'true'),
    ]);
    await applyOnceStored(write, () => setActiveCashierSession(cashierFields(cashier)));
  },

  async setActiveDrawer(drawer: DrawerRecord | null): Promise<void> {
    const write = storeOrRemove(legacySessionKeys.activeDrawer, drawer && JSON.stringify(drawer));
    await applyOnceStored(write, () => setActiveCashierSession(drawerFields(drawer)));
  },

  async setSelectedStation(station: StationRecord | null): Promise<void> {
    const write = storeOrRemove(legacySessionKeys.savedStation, station && JSON.stringify(station));
    await applyOnceStored(write, () => setActiveCashierSession(stationFields(station)));
  },

  /** Nobody sells at this register until the next sign-in, also after a restart. The account may stay signed in. */
  async clearSession(): Promise<void> {
    const isSameSession = captureStoredSession();
    // The wizards' flags are the device's, so a demo must leave them to the real business.
    const inDemo = sessionStorageKey('') !== '';
    await finishAll([clearLegacySessionStorage(), ...(inDemo ? [] : [onboardingRepository.resetCompletionFlags()])]);
    if (isSameSession() && authStore.getState().token) await setStoredValue(legacySessionKeys.cleared, 'true');
    if (isSameSession()) resetActiveCashierSession();
  },

  /** Signs in at the tenant that was looked up. No caller in the app. */
  saveBearerToken: (token: string): Promise<void> =>
    authStore.setAuth(token, getActiveCashierSession().tenantName ?? ''),

  /** No caller in the app. */
  async getScopedSelectedStoreId(identity: SessionIdentity): Promise<number | null> {
    const key = selectedStoreKey(identity);
    const storeId = key && (await getStoredValue(key));
    return storeId ? numberOr(storeId, null) : null;
  },

  /** No caller in the app. */
  async setScopedSelectedStoreId(identity: SessionIdentity, storeId: number): Promise<void> {
    const key = selectedStoreKey(identity);
    if (key) await setStoredValue(key, String(storeId));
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
