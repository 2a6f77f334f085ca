export {
  getActiveOfflineRuntimeScope,
  isOfflineRuntimeScopeActive,
  productionOfflineRuntimeScope,
  scopedOfflineStorageKey,
  UNAVAILABLE_SCOPE,
} from './active-scope';
export { type BusinessEntry, DEVICE_ENTRIES, type PersonEntry } from './device-entries';
export { captureOfflineOwner, type OfflineOwner } from './offline-owner';
export { offlineStorage } from './offline-storage';
export { forgetLeftRegister, forgetPersonEntries, restoreLeftRegister } from './person-entries';
export { businessEntryKey, giveOlderEntriesToFirstSignIn } from './business-entry-key';
export {
  captureSessionEntries,
  demoOfflineRuntimeScope,
  isProductionOfflineRuntime,
  sessionStorageKey,
  setActiveOfflineRuntimeScope,
  type OfflineRuntimeScope,
} from './scope-holder';
export { ticketNotes } from './ticket-notes';
