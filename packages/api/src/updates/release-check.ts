import {
  BRIVEL_MOBILE_APP_VERSION,
  getActiveCashierSession,
  getInstallDeviceId,
  isLocalDemoActive,
  runsOnSmartReader,
  setMobileAppVersionMetadata,
} from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import { device, getDeviceInfoSnapshot } from '@brivel/device';
import { orNull } from '../domains/support';
import { httpClient } from '../facade';
import {
  type AndroidReleaseStatus,
  type AndroidUpdateNoticeState,
  installationOf,
  isAndroidUpdateRequired,
  isVersionCode,
  readReleaseManifest,
  resolveAndroidUpdateNotice,
} from './release-rules';

/** Test builds are installed by hand and must not be offered the public release. */
const UNMANAGED_DISTRIBUTIONS = ['tablet-test', 'preprod'];

/** Gives a test of whether the tenant and the token are still those of now. */
export function captureSignIn(): () => boolean {
  const { tenantName, bearerToken } = getActiveCashierSession();
  return () => {
    const session = getActiveCashierSession();
    return session.tenantName === tenantName && session.bearerToken === bearerToken;
  };
}

function dismissedVersionKey(): string {
  return `@brivel/android-update-dismissed-version:${getActiveCashierSession().tenantName ?? ''}`;
}

async function askForReleases(): Promise<AndroidReleaseStatus | null> {
  const { tenantName, bearerToken } = getActiveCashierSession();
  if (isLocalDemoActive() || !tenantName || !bearerToken) return null;
  const isSameSignIn = captureSignIn();

  const [facts, deviceId] = await Promise.all([getDeviceInfoSnapshot(), getInstallDeviceId()]);
  if (!facts || UNMANAGED_DISTRIBUTIONS.includes(facts.distribution ?? '')) return null;
  const installedVersion = facts.appVersionName?.trim() || BRIVEL_MOBILE_APP_VERSION;
  const installedVersionCode = facts.appVersionCode;
  if (!isVersionCode(installedVersionCode) || installedVersionCode === 0) return null;

  const request = { deviceId, installedVersion, installedVersionCode };
  const reply = asRecord(await httpClient.post('android-updates/check', request));
  if (!isSameSignIn()) return null;

  const manifest = readReleaseManifest(reply.release);
  setMobileAppVersionMetadata({
    appVersion: installedVersion,
    latestAppVersion: manifest?.version || installedVersion,
  });
  return {
    manifest,
    previousRelease: readReleaseManifest(reply.previousRelease),
    recoveryRelease: readReleaseManifest(reply.recoveryRelease),
    installation: installationOf(facts.installerSource),
    installedVersion,
    installedVersionCode,
    updateAvailable: manifest !== undefined && manifest.versionCode > installedVersionCode,
    updateRequired: manifest !== undefined && isAndroidUpdateRequired(manifest, installedVersionCode),
  };
}

/** Null when there is nothing to ask, and when the answer can't be had. */
export function checkAndroidReleaseStatus(): Promise<AndroidReleaseStatus | null> {
  return orNull(askForReleases);
}

/** Fails only when the dismissed version can't be read. */
export async function checkForAndroidUpdate(): Promise<AndroidUpdateNoticeState | null> {
  const [status, dismissedVersion] = await Promise.all([
    checkAndroidReleaseStatus(),
    device.storage.getItem(dismissedVersionKey()),
  ]);
  if (!status?.manifest) return null;
  // A smart reader gets its apps from its maker alone: nobody there could follow the notice.
  if (await runsOnSmartReader()) return null;
  return resolveAndroidUpdateNotice({
    manifest: status.manifest,
    installedVersionCode: status.installedVersionCode ?? 0,
    installerSource: status.installation,
    dismissedVersion,
  });
}

/** No caller in the app. */
export function dismissAndroidUpdate(version: string): Promise<void> {
  return device.storage.setItem(dismissedVersionKey(), version);
}
