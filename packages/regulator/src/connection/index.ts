export type { RldConnectionState } from './card-state';
export { createRldConnection, type RldConnection } from './connection-card';
export { canScheduleCutover, canStageCatalog } from './cutover';
export { RLD_LICENSE_ACTIVITIES } from './license-activities';
export { createRldOrderLookup, type RldLookupKind, type RldOrderLookup } from './order-lookup';
export { isRepairingProfiles, repairableRecords } from './profile-repair';
export { canSubmitRldSetup, createRldSetupForm, type RldSetupFormParts } from './setup-form';
export {
  RLD_SETUP_PENDING_MESSAGE,
  RldSetupRecovery,
  type RldSetupOptions,
  type RldSetupPhase,
} from './setup-recovery';
