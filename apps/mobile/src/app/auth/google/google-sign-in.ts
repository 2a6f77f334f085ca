import { buildSettings, mobileBuildConfig } from '@brivel/core';
import { asRecord, trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';

export const GOOGLE_UNAVAILABLE = 'Google sign in is not available on this device build.';

/** What the app needs of the platform's Google sign-in. */
export interface GoogleSignIn {
  configure(webClientId: string): Promise<unknown>;
  /** Fails when the device can't sign in with Google. May offer an update first. */
  checkPlayServices(): Promise<unknown>;
  /** Shows the account picker. */
  signIn(): Promise<unknown>;
  /** Empty when Google gave none. */
  getIdToken(): Promise<string>;
}

/** Null in a build without the native module. */
export function findGoogleSignIn(): GoogleSignIn | null {
  const google = device.googleSignIn;
  if (!google) return null;
  return {
    configure: (webClientId) => google.configure({ webClientId, offlineAccess: false }),
    checkPlayServices: () => google.hasPlayServices({ showPlayServicesUpdateDialog: true }),
    signIn: () => google.signIn(),
    getIdToken: async () => trimmedText((await google.getTokens()).idToken),
  };
}

/** The module fails with this code when the account picker is closed. */
export function isGoogleSignInCancelled(error: unknown): boolean {
  return asRecord(error).code === 'SIGN_IN_CANCELLED';
}

export function isGoogleSignInOffered(): boolean {
  const isWanted = mobileBuildConfig.googleSignInEnabled && buildSettings.GOOGLE_WEB_CLIENT_ID !== '';
  return isWanted && findGoogleSignIn() !== null;
}

/** For the app's root, once at start. Does nothing without a client id or the module. */
export function configureGoogleSignIn(): void {
  const webClientId = buildSettings.GOOGLE_WEB_CLIENT_ID;
  if (!webClientId) return;
  findGoogleSignIn()
    ?.configure(webClientId)
    .catch((error: unknown) => device.log.warn('Google sign-in could not be configured.', error));
}
