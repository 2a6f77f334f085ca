import { bearerTokenOf, cashierApi } from '@brivel/api';
import { authStore, isProductionOfflineRuntime, openCashierSession, requestPinClockInPrompt } from '@brivel/core';
import type { AuthMode } from '../../common';
import { accountProfileOf, forgetPerson, fullName } from '../../session';
import { fetchOwnProfile, loginWithTypedPassword } from '../account/sign-in';
import { markOverlayPostPinPromptPending } from '../overlay-permission/overlay-permission-storage';

export interface Credentials {
  readonly mode: AuthMode;
  readonly workspace: string;
  readonly identifier: string;
  /** The password, code or PIN, as typed. */
  readonly secret: string;
}

type SignInPlace = Pick<Credentials, 'mode' | 'workspace'>;

export function isSecretComplete({ mode, secret }: Credentials): boolean {
  if (mode === 'pin') return /^[0-9]{6}$/.test(secret);
  return secret.trim().length >= (mode === 'otp' ? 4 : 1);
}

/** Empty when the service accepts the credentials but sends no token. */
export async function requestToken({ mode, workspace, identifier, secret }: Credentials): Promise<string> {
  if (mode === 'pin') return bearerTokenOf(await cashierApi.auth.loginWithPin(secret, workspace));
  if (mode === 'otp') return bearerTokenOf(await cashierApi.auth.loginWithOtp(identifier, secret.trim(), workspace));
  return bearerTokenOf(await loginWithTypedPassword(identifier, secret, workspace));
}

/** Runs to its end although the login screen goes away as soon as the account is signed in. */
export async function openAccount(token: string, { mode, workspace }: SignInPlace): Promise<void> {
  if (mode === 'pin') await markOverlayPostPinPromptPending();
  await authStore.setAuth(token, workspace);

  const profile = await fetchOwnProfile();
  if (!profile) return;
  authStore.setProfile(accountProfileOf(profile));
  if (mode === 'pin' && profile.id) {
    requestPinClockInPrompt({ tenant: workspace, userId: profile.id, employeeName: fullName(profile) });
  }
}

/** For the register's own sign-in, whose device may still be signed in as somebody else. */
export async function changeAccount(token: string, place: SignInPlace): Promise<void> {
  // A demo's account ends only with the demo.
  if (!isProductionOfflineRuntime()) return void openCashierSession();
  await forgetPerson();
  await openAccount(token, place);
}
