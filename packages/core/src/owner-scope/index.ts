export {
  getActiveOfflineRuntimeScope,
  isOfflineRuntimeScopeActive,
  productionOfflineRuntimeScope,
  scopedOfflineStorageKey,
  UNAVAILABLE_SCOPE,
} from './active-scope';
export { DEVICE_ENTRIES, type PersonEntry, type BusinessEntry } from './device-entries';
export { captureOfflineOwner, type OfflineOwner } from './offline-owner';
export { offlineStorage } from './offline-storage';
export { forgetPersonEntries } from './person-entries';
export {
  captureSessionEntries,
  demoOfflineRuntimeScope,
  isProductionOfflineRuntime,
  sessionStorageKey,
  setActiveOfflineRuntimeScope,
  type OfflineRuntimeScope,
} from './scope-holder';
export { giveOlderEntriesToFirstSignIn, businessEntryKey } from './business-entry-key';
export { ticketNotes } from './ticket-notes';
