export { openAndroidRecovery, openAndroidUpdate } from './open-release';
export { checkAndroidReleaseStatus, checkForAndroidUpdate, dismissAndroidUpdate } from './release-check';
export {
  type AndroidInstallation,
  type AndroidReleaseManifest,
  type AndroidReleaseStatus,
  type AndroidUpdateNoticeState,
  isAndroidUpdateRequired,
  resolveAndroidReleaseStatus,
  resolveAndroidUpdateNotice,
} from './release-rules';
export { androidUpdateNoticeStore, startAndroidUpdateChecks } from './update-notice';
export { useAndroidUpdateNotice } from './use-android-update-notice';
