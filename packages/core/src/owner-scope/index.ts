export {
  getActiveOfflineRuntimeScope,
  isOfflineRuntimeScopeActive,
  productionOfflineRuntimeScope,
  scopedOfflineStorageKey,
  UNAVAILABLE_SCOPE,
} from './active-scope';
export { captureOfflineOwner, type OfflineOwner } from './offline-owner';
export { offlineStorage } from './offline-storage';
export {
  captureSessionEntries,
  demoOfflineRuntimeScope,
  isProductionOfflineRuntime,
  sessionStorageKey,
  setActiveOfflineRuntimeScope,
  type OfflineRuntimeScope,
} from './scope-holder';
