import {
  bearerTokenOf,
  cashierApi,
  hasHttpStatus,
  readBrivelTenantSlugFromAccessToken,
  readGoogleIdTokenEmail,
  sessionRepository,
} from '@brivel/api';
import type { AuthProfile } from '@brivel/core';
import { accountProfileOf } from '../../session';
import { fetchOwnProfile } from '../account/sign-in';
import { findWorkspace } from '../account/workspace-lookup';
import { authTexts } from '../auth-texts';
import { briefMessage } from '../brief-message';
import { findGoogleSignIn, GOOGLE_UNAVAILABLE, isGoogleSignInCancelled } from './google-sign-in';

export interface GoogleLoginCallbacks {
  readonly setAuth: (token: string, tenantSlug: string) => Promise<void>;
  readonly setProfile: (profile: AuthProfile) => void;
  /** Null clears the error. */
  readonly setError: (error: string | null) => void;
}

async function askGoogleForIdToken(): Promise<string> {
  const google = findGoogleSignIn();
  if (!google) throw new Error(GOOGLE_UNAVAILABLE);
  await google.checkPlayServices();
  await google.signIn();
  const idToken = await google.getIdToken();
  if (!idToken) throw new Error('Google did not return an ID token.');
  return idToken;
}

async function exchangeIdToken(idToken: string): Promise<{ token: string; workspace: string }> {
  const email = readGoogleIdTokenEmail(idToken);
  if (!email) throw new Error('Could not read email from Google.');
  const lookedUp = await findWorkspace(email);
  if (!lookedUp)
    throw new Error('No workspace found for this Google account. Enter your email or mobile and tap Next to continue.');

  // The exchange carries the session's tenant in its header.
  await sessionRepository.saveTenantSlug(lookedUp);
  const token = bearerTokenOf(await cashierApi.auth.loginWithGoogle(idToken));
  if (!token) throw new Error(authTexts.noToken);
  return { token, workspace: readBrivelTenantSlugFromAccessToken(token) ?? lookedUp };
}

/** Never fails: every outcome goes to the callbacks. */
export async function runGoogleLoginFlow({ setAuth, setProfile, setError }: GoogleLoginCallbacks): Promise<void> {
  try {
    const { token, workspace } = await exchangeIdToken(await askGoogleForIdToken());
    await setAuth(token, workspace);

    const profile = await fetchOwnProfile();
    if (profile?.id) setProfile(accountProfileOf(profile));
  } catch (error) {
    if (isGoogleSignInCancelled(error)) return setError(null);
    // Every 401 says that the session has expired, but here there was none.
    if (hasHttpStatus(error, 401))
      return setError('Google sign-in was refused. Enter your email or mobile and tap Next to continue.');
    setError(briefMessage(error, 200, authTexts.signInFailed));
  }
}
