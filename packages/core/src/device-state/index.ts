export {
  APP_VERSION_UNKNOWN_LABEL,
  BRIVEL_APP_VERSION,
  BRIVEL_DESKTOP_APP_VERSION,
  BRIVEL_LATEST_APP_VERSION,
  BRIVEL_MOBILE_APP_VERSION,
  BRIVEL_NATIVE_BUILD_ID,
  BRIVEL_RELEASE_APP_VERSION,
  BRIVEL_WEB_APP_VERSION,
  formatAppVersion,
  getAppVersionMetadata,
  getMobileAppVersionMetadata,
  isOutdatedAppVersion,
  mobileFailureVersion,
  NATIVE_PRINT_BUILD_INFO,
  setAppVersionMetadata,
  setMobileAppVersionMetadata,
  type AppVersionMetadata,
  type AppVersionUpdate,
} from './app-version';
export { connectivityStore, type ConnectivityState, type ConnectivityStatus } from './connectivity-store';
export { isAppInForeground, repeatInForeground, subscribeToForeground } from './foreground';
export { useAppForeground, useConnectivityStore } from './hooks';
export { getInstallDeviceId, isMobilePlatform, peekInstallDeviceId, primeDeviceIdentity } from './install-id';
