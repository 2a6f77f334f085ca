import { mobileBuildConfig } from '@brivel/core';
import { device, type DeviceInfoSnapshot, getDeviceInfoSnapshot, type Passkeys } from '@brivel/device';

export type PasskeySupportStatus = 'disabled' | 'module-unavailable' | 'supported' | 'unsupported' | 'check-failed';

/** What this device offers for fingerprint sign-in. */
export interface BiometricCapability {
  readonly available: boolean;
  readonly passkeysSupported: boolean;
  readonly passkeySupportStatus: PasskeySupportStatus;
  readonly nativeDeviceInfoAvailable: boolean;
  readonly fingerprintHardwareDetected: boolean | null;
  readonly fingerprintReady: boolean | null;
  readonly androidBiometricStatus: string | null;
  readonly androidBiometricStatusCode: number | null;
  readonly faceHardwareDetected: boolean | null;
}

/** Undefined until the first need. A facility that failed to load stays null for the life of the process. */
let facility: Passkeys | null | undefined;

export function loadPasskey(): Passkeys | null {
  if (!mobileBuildConfig.passkeysEnabled) return null;
  if (facility !== undefined) return facility;
  try {
    facility = device.loadPasskeys();
  } catch (error) {
    device.log.warn('The passkey facility could not be loaded.', error);
    facility = null;
  }
  return facility;
}

/** For tests, which play many devices in one process. */
export function forgetPasskeyFacility(): void {
  facility = undefined;
}

/** Android answers "supported" also without a sensor, and the screens promise a fingerprint. */
export function resolveMobileBiometricAvailability(
  platform: string,
  passkeysSupported: boolean,
  hasFingerprintHardware?: boolean | null,
  isFingerprintReady?: boolean | null,
): boolean {
  if (!passkeysSupported) return false;
  if (platform === 'android') return hasFingerprintHardware === true && isFingerprintReady === true;
  return platform === 'ios';
}

async function checkPasskeySupport(): Promise<PasskeySupportStatus> {
  const passkeys = loadPasskey();
  if (!passkeys) return mobileBuildConfig.passkeysEnabled ? 'module-unavailable' : 'disabled';
  try {
    return (await passkeys.isSupported()) ? 'supported' : 'unsupported';
  } catch {
    return 'check-failed';
  }
}

/** Never fails. Null says that the device tells nothing; without the argument the device is asked. */
export async function getMobileBiometricCapability(
  deviceInfo?: DeviceInfoSnapshot | null,
): Promise<BiometricCapability> {
  const info = deviceInfo === undefined ? await getDeviceInfoSnapshot() : deviceInfo;
  const passkeySupportStatus = await checkPasskeySupport();
  const passkeysSupported = passkeySupportStatus === 'supported';
  const fingerprintHardwareDetected = info?.hasFingerprintHardware ?? null;
  const fingerprintReady = info?.isFingerprintReady ?? null;
  return {
    available: resolveMobileBiometricAvailability(
      'android',
      passkeysSupported,
      fingerprintHardwareDetected,
      fingerprintReady,
    ),
    passkeysSupported,
    passkeySupportStatus,
    nativeDeviceInfoAvailable: info !== null,
    fingerprintHardwareDetected,
    fingerprintReady,
    androidBiometricStatus: info?.biometricStatus ?? null,
    androidBiometricStatusCode: info?.biometricStatusCode ?? null,
    faceHardwareDetected: info?.hasFaceHardware ?? null,
  };
}

export async function isMobileBiometricAvailable(): Promise<boolean> {
  return (await getMobileBiometricCapability()).available;
}
