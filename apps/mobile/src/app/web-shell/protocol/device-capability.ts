import type { DeviceInfoSnapshot } from '@brivel/device';
import type { NativeHardwareInventory } from '@brivel/records';

export function buildNativeDeviceCapability(
  platform: string,
  osVersion: string,
  deviceInfo: DeviceInfoSnapshot | null,
  inventory: NativeHardwareInventory | null = null,
) {
  const facts = deviceInfo ?? {};
  return {
    platform,
    osVersion,
    manufacturer: facts.manufacturer || null,
    model: facts.model || null,
    brand: facts.brand || null,
    androidApiLevel: facts.androidApiLevel ?? null,
    appVersionName: facts.appVersionName || null,
    appVersionCode: facts.appVersionCode ?? null,
    distribution: facts.distribution || null,
    installerSource: facts.installerSource || null,
    deviceType: facts.deviceType ?? 'unknown',
    isTablet: facts.isTablet ?? false,
    isPosTerminal: facts.isPosTerminal ?? false,
    isPhone: facts.isPhone ?? false,
    isStripeReader: facts.isStripeReader ?? false,
    isDevKit: facts.isDevKit ?? false,
    hasFingerprintHardware: facts.hasFingerprintHardware ?? null,
    isFingerprintReady: facts.isFingerprintReady ?? null,
    biometricStatus: facts.biometricStatus || null,
    biometricStatusCode: facts.biometricStatusCode ?? null,
    hasFaceHardware: facts.hasFaceHardware ?? null,
    interfaces: facts.interfaces ?? [],
    inventory,
  };
}

export type NativeDeviceCapability = ReturnType<typeof buildNativeDeviceCapability>;
