import { buildSettings } from '../build-settings';
import { trimmedText } from '../values';

export const BRIVEL_MOBILE_APP_VERSION = '3.1.8';
export const BRIVEL_RELEASE_APP_VERSION = '0.28.1';
/** Not used in the app. */
export const BRIVEL_DESKTOP_APP_VERSION = '0.28.1';
/** Not used in the app. */
export const BRIVEL_WEB_APP_VERSION = '0.1.0';
/** Not used in the app. */
export const BRIVEL_APP_VERSION = BRIVEL_RELEASE_APP_VERSION;
/** Not used in the app. */
export const BRIVEL_LATEST_APP_VERSION = BRIVEL_RELEASE_APP_VERSION;
/** Empty in a build that was given none. */
export const BRIVEL_NATIVE_BUILD_ID = buildSettings.NATIVE_BUILD_ID;
export const APP_VERSION_UNKNOWN_LABEL = 'Unknown';

/** Tells the web register and the service which print fixes this build carries. */
export const NATIVE_PRINT_BUILD_INFO = {
  nativeAppVersion: BRIVEL_MOBILE_APP_VERSION,
  nativeReceiptFix: 'receipt-source-resolution-v1',
  nativePrinterFix: 'printer-guest-recovery-v1',
  nativeStarConnectionFix: 'star-native-timeout-quarantine-v3',
  nativeCashDrawerFix: 'cash-drawer-bridge-v1',
} as const;

export interface AppVersionMetadata {
  readonly appVersion: string;
  readonly latestAppVersion: string;
  readonly appVersionOutdated: boolean;
}

type VersionText = string | null | undefined;

export interface AppVersionUpdate {
  readonly appVersion?: VersionText;
  readonly latestAppVersion?: VersionText;
}

const normalizeVersion = (version: VersionText): string => trimmedText(version).replace(/^v/i, '');

function parseVersion(version: VersionText): number[] | null {
  const parts = normalizeVersion(version).split('.');
  return parts.every((part) => /^\d/.test(part)) ? parts.map((part) => parseInt(part, 10)) : null;
}

/** Compares number by number. False when either text is no version. */
export function isOutdatedAppVersion(
  installed: VersionText,
  latest: VersionText = BRIVEL_RELEASE_APP_VERSION,
): boolean {
  const installedParts = parseVersion(installed);
  const latestParts = parseVersion(latest);
  if (!installedParts || !latestParts) return false;
  for (let index = 0; index < Math.max(installedParts.length, latestParts.length); index++) {
    const difference = (installedParts[index] ?? 0) - (latestParts[index] ?? 0);
    if (difference !== 0) return difference < 0;
  }
  return false;
}

/** No caller in the app. */
export function formatAppVersion(version?: VersionText): string {
  const text = normalizeVersion(version);
  return !text || text.toLowerCase() === 'unknown' ? APP_VERSION_UNKNOWN_LABEL : `v${text}`;
}

function metadata(appVersion: string, latestAppVersion: string): AppVersionMetadata {
  return { appVersion, latestAppVersion, appVersionOutdated: isOutdatedAppVersion(appVersion, latestAppVersion) };
}

let mobile = metadata(BRIVEL_MOBILE_APP_VERSION, APP_VERSION_UNKNOWN_LABEL);
let release = metadata(BRIVEL_RELEASE_APP_VERSION, BRIVEL_RELEASE_APP_VERSION);

/** No caller in the app. */
export const getMobileAppVersionMetadata = (): AppVersionMetadata => mobile;
/** No caller in the app. */
export const getAppVersionMetadata = (): AppVersionMetadata => release;

export function setMobileAppVersionMetadata(update: AppVersionUpdate): AppVersionMetadata {
  mobile = metadata(
    normalizeVersion(update.appVersion || mobile.appVersion) || BRIVEL_MOBILE_APP_VERSION,
    normalizeVersion(update.latestAppVersion || mobile.latestAppVersion) || APP_VERSION_UNKNOWN_LABEL,
  );
  return mobile;
}

/** No caller in the app. */
export function setAppVersionMetadata(update: AppVersionUpdate): AppVersionMetadata {
  const appVersion = normalizeVersion(update.appVersion || release.appVersion) || BRIVEL_RELEASE_APP_VERSION;
  release = metadata(appVersion, normalizeVersion(update.latestAppVersion || release.latestAppVersion) || appVersion);
  return release;
}

/** The version block of every failure report. */
export function mobileFailureVersion(): AppVersionMetadata {
  return { ...mobile };
}
