import type { DeviceInfoSnapshot, DeviceNetworkInterface } from './device-info.types';
import { isRecord } from './unknown';

const text = (value: unknown) => (typeof value === 'string' ? value : undefined);
const flag = (value: unknown) => (typeof value === 'boolean' ? value : undefined);
const count = (value: unknown) => (typeof value === 'number' ? value : undefined);

const readInterface = (entry: Record<string, unknown>): DeviceNetworkInterface => ({
  type: text(entry.type) ?? '',
  name: text(entry.name) ?? '',
  ipAddress: text(entry.ipAddress) ?? '',
  isConnected: entry.isConnected === true,
});

/** Reads the answer of the native module `BrivelDeviceInfo`. A field of the wrong type counts as missing. */
export function readDeviceInfo(answer: unknown): DeviceInfoSnapshot | null {
  if (!isRecord(answer)) return null;
  return {
    manufacturer: text(answer.manufacturer),
    model: text(answer.model),
    brand: text(answer.brand),
    deviceType: text(answer.deviceType),
    isStripeReader: flag(answer.isStripeReader),
    isDevKit: flag(answer.isDevKit),
    isPosTerminal: flag(answer.isPosTerminal),
    isTablet: flag(answer.isTablet),
    isPhone: flag(answer.isPhone),
    androidApiLevel: count(answer.androidApiLevel),
    appVersionName: text(answer.appVersionName),
    appVersionCode: count(answer.appVersionCode),
    distribution: text(answer.distribution),
    installerSource: text(answer.installerSource),
    hasFingerprintHardware: flag(answer.hasFingerprintHardware),
    isFingerprintReady: flag(answer.isFingerprintReady),
    hasFaceHardware: flag(answer.hasFaceHardware),
    biometricStatus: text(answer.biometricStatus),
    biometricStatusCode: count(answer.biometricStatusCode),
    interfaces: Array.isArray(answer.interfaces) ? answer.interfaces.filter(isRecord).map(readInterface) : undefined,
  };
}

/** Reads constants as build settings: the member `placesApiKey` is the setting `PLACES_API_KEY`. */
export function readBuildConstants(constants: unknown): Record<string, string> {
  const settings: Record<string, string> = {};
  for (const [member, value] of Object.entries(isRecord(constants) ? constants : {})) {
    if (typeof value !== 'string' && typeof value !== 'number' && typeof value !== 'boolean') continue;
    settings[member.replace(/([a-z][0-9]*)([A-Z])/g, '$1_$2').toUpperCase()] = String(value);
  }
  return settings;
}
