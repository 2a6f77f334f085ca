/*
 * Decides from plain values, without requests or stored state, whether a release is newer than the
 * install, whether it must be taken and whether a notice is due. An untyped reply is first read
 * into a manifest, and a version code that can't be read becomes NaN, which the later rules
 * refuse. Version codes carry the comparison; version names only settle availability in a status
 * that lacks a code. The notice and the status share one rule for required updates.
 */
import { isOutdatedAppVersion } from '@brivel/core';
import { isFiniteNumber, isRecord, textOf, withoutAbsent } from '@brivel/core/values';

export interface AndroidReleaseManifest {
  readonly version: string;
  /** NaN when the service gave none: such a release is newer than nothing and equal to nothing. */
  readonly versionCode: number;
  /** Installs below this code must update. */
  readonly minimumVersionCode?: number;
  /** Every older install must update. */
  readonly mandatory?: boolean;
  readonly apkUrl: string;
}

export type AndroidInstallation = 'google-play' | 'direct';

export interface AndroidReleaseStatus {
  /** The latest release for this device. */
  readonly manifest?: AndroidReleaseManifest;
  readonly previousRelease?: AndroidReleaseManifest;
  readonly recoveryRelease?: AndroidReleaseManifest;
  readonly installation: AndroidInstallation;
  readonly installedVersion: string;
  /**
   * Null when the install gave no usable code; an update is then never required.
   */
  readonly installedVersionCode: number | null;
  readonly updateAvailable: boolean;
  readonly updateRequired: boolean;
}

export interface AndroidUpdateNoticeState {
  readonly manifest: AndroidReleaseManifest;
  readonly required: boolean;
  readonly installation: AndroidInstallation;
}

interface InstalledAgainstRelease {
  readonly manifest: AndroidReleaseManifest;
  readonly installedVersionCode?: number | null;
  readonly installerSource?: string | null;
}

/**
 * Refuses NaN, fractions and numeric strings such as '30', but lets zero and negative numbers
 * through, so callers check the range themselves.
 */
export const isVersionCode = (value: unknown): value is number => Number.isSafeInteger(value);

/**
 * Any other source, null included, counts as direct. A result can be passed in again unchanged,
 * which the update check relies on when it hands over a status's installation.
 */
export function installationOf(installerSource: string | null | undefined): AndroidInstallation {
  return installerSource === 'google-play' ? 'google-play' : 'direct';
}

export function readReleaseManifest(release: unknown): AndroidReleaseManifest | undefined {
  if (!isRecord(release)) return undefined;
  return withoutAbsent({
    version: textOf(release.version),
    versionCode: isFiniteNumber(release.versionCode) ? release.versionCode : Number.NaN,
    minimumVersionCode: isFiniteNumber(release.minimumVersionCode) ? release.minimumVersionCode : undefined,
    mandatory: typeof release.mandatory === 'boolean' ? release.mandatory : undefined,
    apkUrl: textOf(release.apkUrl),
  });
}

export function isAndroidUpdateRequired(release: AndroidReleaseManifest, installedCode?: number | null): boolean {
  const { versionCode, minimumVersionCode: minimum } = release;
  // An unknown code on either side never forces an update, not even for a mandatory release.
  if (!isVersionCode(installedCode) || !isVersionCode(versionCode) || versionCode <= installedCode) return false;
  if (release.mandatory === true) return true;
  // A minimum above the release itself could never be met by installing it.
  return isVersionCode(minimum) && minimum > 0 && minimum <= versionCode && minimum > installedCode;
}

export function resolveAndroidUpdateNotice(
  input: InstalledAgainstRelease & { readonly dismissedVersion?: string | null },
): AndroidUpdateNoticeState | null {
  const { manifest, installedVersionCode } = input;
  // A missing installed code counts as 0 here, so any positive release code gives a notice. The
  // required rule below gets the missing value itself and answers false, which leaves that notice
  // optional.
  if (!isVersionCode(manifest.versionCode) || manifest.versionCode <= (installedVersionCode ?? 0)) return null;
  if (!manifest.version || !manifest.apkUrl) return null;

  const required = isAndroidUpdateRequired(manifest, installedVersionCode);
  // A dismissal is matched by version name: dismissing 4.0.0 hides that release until it becomes
  // required, and 4.0.1 shows again.
  if (!required && input.dismissedVersion === manifest.version) return null;
  return { manifest, required, installation: installationOf(input.installerSource) };
}

/** Compares the version codes, or the version names where a code is missing. No caller in the app. */
export function resolveAndroidReleaseStatus(
  input: InstalledAgainstRelease & { readonly installedVersion: string },
): AndroidReleaseStatus {
  const { manifest, installedVersion } = input;
  const installedVersionCode = isVersionCode(input.installedVersionCode) ? input.installedVersionCode : null;
  return {
    manifest,
    installation: installationOf(input.installerSource),
    installedVersion,
    installedVersionCode,
    updateAvailable:
      installedVersionCode !== null && isVersionCode(manifest.versionCode)
        ? manifest.versionCode > installedVersionCode
        : isOutdatedAppVersion(installedVersion, manifest.version),
    updateRequired: isAndroidUpdateRequired(manifest, installedVersionCode),
  };
}
