import { buildSettings, isLocalDemoActive, runsOnSmartReader } from '@brivel/core';
import { device } from '@brivel/device';

export const isAppsOnDevicesBuildFlag = (): boolean => buildSettings.APPS_ON_DEVICES;

/** Whether this app runs as a smart reader's own app. The device is asked once. */
export function createReaderHostDetection() {
  let detection: Promise<boolean> | undefined;
  let isHost = false;

  async function detect(): Promise<boolean> {
    isHost = await runsOnSmartReader();
    return isHost;
  }

  return {
    resolveAppsOnDevicesHost: (): Promise<boolean> => (detection ??= detect()),
    /** False also while the device has not answered yet. */
    getAppsOnDevicesHostSync: (): boolean => isHost || isAppsOnDevicesBuildFlag(),
  };
}

export const { resolveAppsOnDevicesHost, getAppsOnDevicesHostSync } = createReaderHostDetection();

/** True when something was opened. */
export async function openStripeDeviceSettings(): Promise<boolean> {
  if (isLocalDemoActive()) return true;
  // A module that fails leaves the link to try.
  const opened = await device.deviceInfo.openStripeDeviceSettings?.().catch(() => undefined);
  if (opened !== undefined) return opened;

  const link = buildSettings.READER_SETTINGS_URL;
  if (!link) return false;
  return device.links.open(link).then(
    () => true,
    () => false,
  );
}
