import { device } from '@brivel/device';
import { sessionStorageKey } from '../owner-scope/scope-holder';
import { sha256Namespace } from '../owner-scope/sha256-namespace';
import { asRecord, numberOr, parseJson, textOf } from '../values';
import { readAuthToken } from './auth-token';

export interface AccountProfile {
  readonly profileId: number | null;
  readonly profileName: string | null;
  /** As the service wrote it: compare it through the role predicates only. */
  readonly profileRole: string | null;
  readonly storeId: number | null;
  readonly businessType: string | null;
}

export interface Account extends AccountProfile {
  readonly token: string | null;
  readonly tenantSlug: string | null;
}

export const NO_PROFILE: AccountProfile = {
  profileId: null,
  profileName: null,
  profileRole: null,
  storeId: null,
  businessType: null,
};

interface StoredAuthProfile {
  readonly id: number | null;
  readonly name: string | null;
  readonly role: string | null;
  readonly storeId: number | null;
  readonly businessType: string | null;
  readonly tenantSlug: string | null;
  readonly authTokenHash: string | null;
}

/** Take the keys when an operation is called: by the time its write runs, a demo may have started or ended. */
export const accountKeys = () => ({
  token: sessionStorageKey('brivel_auth_token'),
  tenant: sessionStorageKey('brivel_auth_tenant'),
  profile: sessionStorageKey('brivel_auth_profile'),
});

export function profileEntry(account: Account): string {
  const profile: StoredAuthProfile = {
    id: account.profileId,
    name: account.profileName,
    role: account.profileRole,
    storeId: account.storeId,
    businessType: account.businessType,
    tenantSlug: account.tenantSlug,
    authTokenHash: account.token ? sha256Namespace(account.token) : null,
  };
  return JSON.stringify(profile);
}

const idOrNull = (value: unknown): number | null => (value == null ? null : numberOr(value, null));
const textOrNull = (value: unknown): string | null => (value == null ? null : textOf(value));

/** Fails when an entry can't be read. A profile counts only for the tenant and the token that it was written under. */
export async function readStoredAccount(): Promise<Account> {
  const keys = accountKeys();
  const [token, tenantSlug, profileText] = await Promise.all([
    readAuthToken(keys.token),
    device.storage.getItem(keys.tenant),
    device.storage.getItem(keys.profile),
  ]);
  // An app that is killed during a sign-in leaves a token whose business nobody knows, and no request could use it. A
  // tenant without its token would outrank the one that the next sign-in looks up.
  const stored = profileText ? parseJson(profileText) : null;
  const isDamaged = stored === undefined;
  if (!token || !tenantSlug || isDamaged) return { token: null, tenantSlug: null, ...NO_PROFILE };
  const profile = asRecord(stored);
  const trusted = profile.tenantSlug === tenantSlug && profile.authTokenHash === sha256Namespace(token);
  if (!trusted) return { token, tenantSlug, ...NO_PROFILE };
  return {
    token,
    tenantSlug,
    profileId: idOrNull(profile.id),
    profileName: textOrNull(profile.name),
    profileRole: textOrNull(profile.role),
    storeId: idOrNull(profile.storeId),
    businessType: textOrNull(profile.businessType),
  };
}
