import { getActiveCashierSession, getInstallDeviceId } from '@brivel/core';
import { asRecord, trimmedText } from '@brivel/core/values';
import type { Passkeys } from '@brivel/device';
import type { PasskeyChallenge, PasskeyRegistration, SessionRecord } from '../domains';
import { brivelApi } from '../facade';
import { loadPasskey } from './capability';
import { runBiometricStage } from './diagnostics';
import { passkeyRequestSummary, prepareNativePasskeyOptions } from './passkey-options';

export interface BiometricEnrollment {
  readonly userId: number;
  readonly storeId: number | null;
}

export interface BiometricSignIn {
  readonly userId?: number | null;
  readonly email?: string | null;
  readonly storeId?: number | null;
  /** The passkey stands in for the cashier's PIN. */
  readonly pinReplacement?: boolean;
}

export async function enrollMobileBiometric({ userId, storeId }: BiometricEnrollment): Promise<PasskeyRegistration> {
  const passkeys = requirePasskeys();
  const { auth } = brivelApi;
  const deviceName = await runBiometricStage('device-name', enrollmentDeviceName);
  const challenge = await runBiometricStage('registration-options', () =>
    auth.biometricRegistrationOptions({ ...fromThisApp(), userId, storeId, deviceName }),
  );
  const answer = await answerChallenge(passkeys, 'create', challenge);
  return runBiometricStage('registration-verify', () =>
    auth.biometricRegistrationVerify({ ...fromThisApp(), ...answer, deviceName, storeId }),
  );
}

export async function authenticateMobileBiometric(signIn: BiometricSignIn): Promise<SessionRecord> {
  const passkeys = requirePasskeys();
  const { userId, email, storeId, pinReplacement } = signIn;
  const { auth } = brivelApi;
  const fetchChallenge = pinReplacement ? auth.biometricPinReplacementOptions : auth.biometricAuthenticationOptions;
  const verify = pinReplacement ? auth.biometricPinReplacementVerify : auth.biometricAuthenticationVerify;
  const purpose = pinReplacement ? 'pin_replacement' : 'authentication';

  const challenge = await runBiometricStage('authentication-options', () =>
    fetchChallenge({ ...fromThisApp(), userId, email, storeId, purpose }),
  );
  const answer = await answerChallenge(passkeys, 'get', challenge);
  return runBiometricStage('authentication-verify', () => verify({ ...fromThisApp(), ...answer, storeId }));
}

/** The session token of a verify reply; empty when it has none. */
export function readBiometricToken(reply: unknown): string {
  const { token, jwttoken } = asRecord(reply);
  return trimmedText(token ?? jwttoken);
}

function requirePasskeys(): Passkeys {
  const passkeys = loadPasskey();
  if (!passkeys) throw new Error('Biometric sign-in is not available on this device build.');
  return passkeys;
}

async function enrollmentDeviceName(): Promise<string> {
  return `Brivel android (${(await getInstallDeviceId()).slice(0, 12)})`;
}

function fromThisApp() {
  return { tenant: getActiveCashierSession().tenantName, platform: 'mobile' };
}

async function answerChallenge(passkeys: Passkeys, kind: 'create' | 'get', challenge: PasskeyChallenge | undefined) {
  const options = prepareNativePasskeyOptions(challenge?.options, kind);
  const summary = passkeyRequestSummary(options, challenge?.expiresAt);
  const credential = await runBiometricStage(`credential-${kind}`, () => passkeys[kind](options), summary);
  return { challengeId: challenge?.challengeId, credential };
}
