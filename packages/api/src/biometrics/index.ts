export {
  type BiometricCapability,
  getMobileBiometricCapability,
  isMobileBiometricAvailable,
  loadPasskey,
  type PasskeySupportStatus,
  resolveMobileBiometricAvailability,
} from './capability';
export {
  type BiometricErrorDiagnostics,
  BiometricOperationError,
  formatBiometricDiagnosticDetail,
  getBiometricErrorDiagnostics,
  runBiometricStage,
} from './diagnostics';
export { type BiometricFailure, reportMobileBiometricFailure } from './failure-report';
export { passkeyRequestSummary, prepareNativePasskeyOptions } from './passkey-options';
export {
  authenticateMobileBiometric,
  type BiometricEnrollment,
  type BiometricSignIn,
  enrollMobileBiometric,
  readBiometricToken,
} from './passkey-sign-in';
export {
  defaultMobileBiometricEnabled,
  isMobileBiometricEnabledForTenant,
  MOBILE_BIOMETRIC_ENABLED_PARAMETER,
  normalizeBiometricTenantName,
  resolveMobileBiometricEnabled,
} from './tenant-switch';
