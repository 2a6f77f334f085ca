import { device } from '@brivel/device';
import { forgetPersonEntries, keepLeftRegister } from '../owner-scope/person-entries';
import { captureSessionEntries, sessionStorageKey } from '../owner-scope/scope-holder';
import { createExclusive, createWriteChain, finishAll, readPatiently } from '../sequencing';
import { createStore } from '../store';
import { clearAuthToken, writeAuthToken } from './auth-token';
import {
  accountKeys,
  NO_PROFILE,
  profileEntry,
  readStoredAccount,
  type Account,
  type AccountProfile,
} from './stored-account';

export interface AuthState extends Account {
  /** New for every sign-in and every start of the app; a renewed token keeps it. */
  readonly loginIdentity: string | null;
  /** The business has just signed up on this device. Never stored. */
  readonly publicMobileSignup: boolean;
  readonly isAuthenticated: boolean;
  readonly isHydrated: boolean;
  /** The stored account could not be read, so somebody may still be signed in. A new sign-in or a sign-out settles it. */
  readonly isUnread: boolean;
}

export interface AuthProfile {
  readonly id: number | null;
  readonly name: string | null;
  readonly role: string | null;
  readonly storeId: number | null;
  /** Without one, the held business type stays. */
  readonly businessType?: string | null;
}

export const SIGNED_OUT_ACCOUNT: Omit<AuthState, 'isHydrated'> = {
  ...NO_PROFILE,
  token: null,
  tenantSlug: null,
  loginIdentity: null,
  publicMobileSignup: false,
  isAuthenticated: false,
  isUnread: false,
};

const store = createStore<AuthState>({ ...SIGNED_OUT_ACCOUNT, isHydrated: false });

// Writes land in call order, so a sign-out also removes what the sign-in before it wrote. Each is queued before the
// state changes, because a listener may answer the change with a write of its own.
const onWriteChain = createWriteChain();

/** Raised by every sign-in and sign-out, so that a slow hydration can't undo them. */
let generation = 0;
let logins = 0;
const renewal = createExclusive();
const newLoginIdentity = (): string => `native-login-${++logins}`;

function changeProfile(change: Partial<AccountProfile>): Promise<void> {
  const key = accountKeys().profile;
  const account = { ...store.getState(), ...change };
  const written = onWriteChain(() => device.storage.setItem(key, profileEntry(account)));
  store.setState(change);
  return written;
}

/** The session goes on from memory; at worst the next start has to ask for the profile again. */
const warnOfUnsavedProfile = (error: unknown): void => device.log.warn('The profile could not be saved.', error);

/**
 * The signed-in account. Changes are announced at once and stored afterwards; `setState` stores nothing. All that the
 * device keeps of the person goes with it.
 */
export const authStore = {
  ...store,

  /** Never fails: with an account that can't be read nobody is signed in for this run, but it stays stored. */
  async hydrate(): Promise<void> {
    const startedIn = generation;
    const entries = captureSessionEntries();
    const account = await readPatiently(readStoredAccount).catch((error: unknown) => {
      device.log.warn('The stored account could not be read.', error);
      return null;
    });
    if (generation !== startedIn || !entries.areCurrent()) return;
    if (!account) return store.setState({ isHydrated: true, isUnread: true });
    const isAuthenticated = account.token !== null;
    const loginIdentity = isAuthenticated ? newLoginIdentity() : null;
    store.setState({ ...account, loginIdentity, isAuthenticated, isHydrated: true, isUnread: false });
  },

  /** Signs in. With `preserveLogin` and the same tenant it only renews the token, and the profile stays. */
  async setAuth(token: string, tenantSlug: string, options: { readonly preserveLogin?: boolean } = {}): Promise<void> {
    const held = store.getState();
    const renewal = options.preserveLogin && held.token && held.tenantSlug === tenantSlug;
    const keptIdentity = renewal ? held.loginIdentity : null;
    const keys = accountKeys();
    const prefix = sessionStorageKey('');
    generation++;

    const written = onWriteChain(async () => {
      // What a sign-out couldn't remove would pass to this person at the next start, so their token comes after it.
      if (!keptIdentity) await forgetPersonEntries(prefix);
      await writeAuthToken(keys.token, token);
      await finishAll([
        device.storage.setItem(keys.tenant, tenantSlug),
        keptIdentity
          ? device.storage.setItem(keys.profile, profileEntry({ ...held, token, tenantSlug }))
          : device.storage.removeItem(keys.profile),
      ]);
    });
    const login = keptIdentity ? {} : { ...NO_PROFILE, loginIdentity: newLoginIdentity() };
    store.setState({ ...login, token, tenantSlug, isAuthenticated: true, isUnread: false });
    await written;
  },

  setProfile(profile: AuthProfile): void {
    changeProfile({
      profileId: profile.id,
      profileName: profile.name,
      profileRole: profile.role,
      storeId: profile.storeId,
      businessType: profile.businessType ?? store.getState().businessType,
    }).catch(warnOfUnsavedProfile);
  },

  setStoreId: (storeId: number | null): Promise<void> => changeProfile({ storeId }),

  setBusinessType(businessType: string | null): void {
    changeProfile({ businessType }).catch(warnOfUnsavedProfile);
  },

  setPublicMobileSignup: (publicMobileSignup: boolean): void => store.setState({ publicMobileSignup }),

  /** Until it is released, a refused token signs nobody out: the taker renews it, or says that it has ended. */
  takeRenewal: renewal.take,

  /** After an expiry the open register is left for the next sign-in at its store. */
  async clearAuth({ hasExpired = false } = {}): Promise<void> {
    if (hasExpired && renewal.isTaken()) return;
    const keys = accountKeys();
    const prefix = sessionStorageKey('');
    const held = store.getState();
    generation++;
    const removed = onWriteChain(async () => {
      // Without it, staff choose their station anew.
      if (hasExpired) await keepLeftRegister(held, prefix).catch(() => undefined);
      await finishAll([
        clearAuthToken(keys.token),
        device.storage.removeItem(keys.tenant),
        device.storage.removeItem(keys.profile),
        forgetPersonEntries(prefix),
      ]);
    });
    store.setState(SIGNED_OUT_ACCOUNT);
    await removed;
  },
};
