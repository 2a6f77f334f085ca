export { isoDateToUtcMs, parseAamvaDate, type AamvaDateOrder } from './license-dates';
export { looksLikeAamva, looksLikeAamvaPrefix, parsePdf417 } from './parse-license';
export { GUEST_SCAN_STORAGE_KEY, licenseDataToScanBridge, type GuestScanBridge } from './scan-bridge';
export {
  CONFIRM_NAMESAKE_BY_PHONE,
  routeLicenseScan,
  type LicenseMatchedBy,
  type LicenseScanContext,
  type LicenseScanResult,
  type LicenseScanTarget,
} from './scan-routing';
export { createNativeHidScannerSession, type HidScannerConditions } from './hid-scanner-session';
