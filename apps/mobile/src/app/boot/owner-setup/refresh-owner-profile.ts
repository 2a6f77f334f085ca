import { brivelApi, Endpoint } from '@brivel/api';
import { authStore, tokenKey } from '@brivel/core';
import { asRecord } from '@brivel/core/values';

/** Puts the name that the service holds for the owner in place of the one kept from sign-in. Never fails. */
export async function refreshNativeOwnerProfile(userId: number | null, isCurrent: () => boolean): Promise<void> {
  const before = authStore.getState();
  if (userId === null || !isCurrent() || before.profileId !== userId) return;

  // An outdated name is no reason to keep anyone from the register.
  const reply = await brivelApi.client
    .get(Endpoint.USER_PROFILE, { domain: 'auth', skipCache: true, joinsRunning: true })
    .catch(() => null);
  const { id, firstName, lastName } = asRecord(reply);
  if (id !== userId || typeof firstName !== 'string' || typeof lastName !== 'string') return;

  const account = authStore.getState();
  const isSameAccount = tokenKey(account) === tokenKey(before) && account.profileId === userId;
  if (!isCurrent() || !isSameAccount || account.profileName !== before.profileName) return;

  authStore.setProfile({
    id: userId,
    name: `${firstName} ${lastName}`.trim(),
    role: account.profileRole ?? '',
    storeId: account.storeId,
    businessType: account.businessType,
  });
}
