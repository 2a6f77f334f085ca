import { getMobileBiometricCapability, isMobileBiometricEnabledForTenant, waitAtMost } from '@brivel/api';
import {
  authStore,
  BRIVEL_MOBILE_APP_VERSION,
  getInstallDeviceId,
  mobileBuildConfig,
  peekInstallDeviceId,
  resolveBusinessCapabilities,
  supportsTapToPay,
} from '@brivel/core';
import { device, getDeviceInfoSnapshot, type DeviceInfoSnapshot } from '@brivel/device';
import { getAppsOnDevicesHostSync } from '@brivel/payments';
import { getAndroidNativeHardwareInventory } from '@brivel/peripherals';
import { getBrivelEscPosPrinter } from '@brivel/printing';
import { webSessionMirrored } from '../../session';
import { HOST_PROTOCOL_VERSION, NATIVE_PRINT_KINDS } from './bridge-request';
import { buildNativeDeviceCapability } from './device-capability';

export function mayTakeStripePayments(): boolean {
  const { businessType } = authStore.getState();
  return resolveBusinessCapabilities(businessType, 'mobile', getAppsOnDevicesHostSync()).stripePayments;
}

/** What can be told without waiting, and so before the page's own scripts run. */
export function baseCapabilitiesPayload() {
  const isReader = getAppsOnDevicesHostSync();
  const stripeTerminal = mayTakeStripePayments();
  return {
    protocolVersion: HOST_PROTOCOL_VERSION,
    installationId: peekInstallDeviceId() ?? undefined,
    hostType: isReader ? 's700' : 'mobile',
    supportedBusinessTypes: isReader ? ['restaurant'] : ['restaurant', 'cannabis'],
    stripeTerminal,
    stripeTerminalOffline: stripeTerminal,
    tapToPay: supportsTapToPay(authStore.getState().businessType?.toLowerCase() !== 'cannabis'),
    documentExport: true,
    nativePrint: true,
    nativeReceiptPrint: true,
    nativeLabelPrint: true,
    nativePrinterProbe: true,
    nativeStarPrinterProbe: true,
    nativePrinterConfigSync: true,
    nativeUsbPermissionRequest: getBrivelEscPosPrinter()?.ensureUsbPermission !== undefined,
    nativeAppVersion: BRIVEL_MOBILE_APP_VERSION,
    nativePrintKinds: NATIVE_PRINT_KINDS,
    renderedReceiptVersions: [1],
    renderedLabelVersions: [1],
    webCustomerReceiptVersions: [1],
    nativeScan: true,
    cameraScan: true,
    nativeNetworkScale: true,
  };
}

function uncheckedBiometrics(facts: DeviceInfoSnapshot | null) {
  return {
    available: false,
    passkeysSupported: false,
    passkeySupportStatus: mobileBuildConfig.passkeysEnabled ? 'check-failed' : 'disabled',
    nativeDeviceInfoAvailable: facts !== null,
    fingerprintHardwareDetected: facts?.hasFingerprintHardware ?? null,
    fingerprintReady: facts?.isFingerprintReady ?? null,
    androidBiometricStatus: facts?.biometricStatus ?? null,
    androidBiometricStatusCode: facts?.biometricStatusCode ?? null,
    faceHardwareDetected: facts?.hasFaceHardware ?? null,
  };
}

const LONGEST_CHECK_MS = 5000;

/** What can't be found out is not offered, and doesn't keep the page from hearing the rest. */
const foundOr = <Found, Substitute>(substitute: Substitute, check: Promise<Found>): Promise<Found | Substitute> =>
  waitAtMost(LONGEST_CHECK_MS, check).catch(() => substitute);

export async function buildCapabilitiesPayload() {
  await getInstallDeviceId();
  const [tenantBiometricEnabled, facts] = await Promise.all([
    foundOr(false, isMobileBiometricEnabledForTenant()),
    foundOr(null, getDeviceInfoSnapshot()),
  ]);
  const { available, ...checks } = await foundOr(uncheckedBiometrics(facts), getMobileBiometricCapability(facts));
  const inventory = await foundOr(null, getAndroidNativeHardwareInventory(facts));
  const biometric = available && tenantBiometricEnabled;
  // Cards depend on the kind of business, which the page's sign-in names.
  await webSessionMirrored();
  return {
    ...baseCapabilitiesPayload(),
    biometric,
    biometricDiagnostics: {
      platform: 'android',
      passkeysEnabled: mobileBuildConfig.passkeysEnabled,
      ...checks,
      tenantBiometricEnabled,
      available: biometric,
    },
    device: buildNativeDeviceCapability('android', device.osVersion(), facts, inventory),
  };
}

export type NativeCapabilities = Awaited<ReturnType<typeof buildCapabilitiesPayload>>;
