/*
 * Turns a wish to update, go back or recover into an opened link. Each path first asks the service
 * for the current status and opens nothing when that yields no matching release. Store installs
 * are sent to Google Play for updates and recovery, while the previous version is offered only as
 * an APK download.
 */
import { askToConfirm } from '@brivel/core';
import { device } from '@brivel/device';
import { captureSignIn, checkAndroidReleaseStatus } from './release-check';
import type { AndroidReleaseManifest, AndroidUpdateNoticeState } from './release-rules';

/** The application id that the Android build is given in the app's configuration. */
const ANDROID_PACKAGE_ID = 'com.brivel.mobile';
const STORE_APP_LINK = `market://details?id=${ANDROID_PACKAGE_ID}`;
const STORE_WEB_LISTING = `https://play.google.com/store/apps/details?id=${ANDROID_PACKAGE_ID}`;

/** Asks the service again first: a release may have been withdrawn since the notice appeared. */
export async function openAndroidUpdate(notice: AndroidUpdateNoticeState): Promise<void> {
  const manifest = (await checkAndroidReleaseStatus())?.manifest;
  // A code of NaN differs even from itself, so a release without a version code stops here.
  if (!manifest || manifest.versionCode !== notice.manifest.versionCode) return;

  const fromStore = notice.installation === 'google-play';
  try {
    // Opening the store app's link can fail, for instance where no store app is installed; the web
    // listing is then tried instead.
    await device.links.open(fromStore ? STORE_APP_LINK : manifest.apkUrl);
  } catch {
    await device.links.open(fromStore ? STORE_WEB_LISTING : manifest.apkUrl);
  }
}

async function offerPreviousRelease(release: AndroidReleaseManifest, isSameSignIn: () => boolean): Promise<void> {
  const isConfirmed = await askToConfirm({
    title: 'Previous version download',
    message:
      'Android normally blocks installing an older APK over this app. Do not uninstall a register with unsynced orders. Contact Brivel support for a compatible recovery release.',
    confirm: 'Download APK',
  });
  // The dialog can stay open while the tenant or token changes, and a consent given under the old
  // sign-in must not count for the new one.
  if (!isConfirmed || !isSameSignIn()) return;

  // The offer may have changed while the dialog was open, so the link comes from a second answer
  // with the same version code.
  const fresh = (await checkAndroidReleaseStatus())?.previousRelease;
  if (fresh?.versionCode === release.versionCode) await device.links.open(fresh.apkUrl);
}

/** No caller in the app. */
export async function openAndroidRecovery(kind: 'previous' | 'recovery'): Promise<void> {
  const isSameSignIn = captureSignIn();
  const status = await checkAndroidReleaseStatus();
  if (kind === 'previous') {
    if (status?.previousRelease) await offerPreviousRelease(status.previousRelease, isSameSignIn);
  } else if (status?.recoveryRelease) {
    await device.links.open(status.installation === 'google-play' ? STORE_WEB_LISTING : status.recoveryRelease.apkUrl);
  }
}
