export { applyNativeStarScannerConfig, type ScannerConfigAnswer } from './apply-config';
export {
  mergeNativeStarScannerSession,
  nativeScopeHasMirroredSession,
  nativeStarScannerConfigMatchesSession,
  nativeStarScannerSessionKey,
} from './page-session';
export { startScannerReconnectSupervisor, type ScannerSupervisorOptions } from './reconnect-supervisor';
export { createNativeStarScannerSession, type StarScannerConditions } from './star-scanner-session';
