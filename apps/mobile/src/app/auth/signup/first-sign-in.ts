import { bearerTokenOf, brivelApi } from '@brivel/api';
import { authStore } from '@brivel/core';
import { accountProfileOf } from '../../session';
import { fetchOwnProfile } from '../account/sign-in';

export interface NewOwner {
  readonly tenant: string;
  readonly email: string;
  readonly password: string;
}

export async function requestOwnerToken(owner: NewOwner): Promise<string> {
  const reply = await brivelApi.auth.authenticateSession({
    ...owner,
    method: 'password',
    remember: true,
    device: { platform: 'android', deviceName: 'Brivel android register' },
  });
  const token = bearerTokenOf(reply);
  if (!token) throw new Error('Signup completed, but no session token was returned.');
  return token;
}

/** Runs to its end although the sign-up screen goes away as soon as the account is signed in. */
export async function openOwnerAccount(token: string, { tenant, email }: NewOwner): Promise<void> {
  authStore.setPublicMobileSignup(true);
  await authStore.setAuth(token, tenant);

  const profile = await fetchOwnProfile();
  if (profile) authStore.setProfile(accountProfileOf(profile, { name: email, role: 'ADMIN' }));
}
