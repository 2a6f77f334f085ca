// How far a store is from opening day.
export type * from './checklist.types';
export {
  buildStoreLaunchReadiness,
  isStoreLaunchCannabis,
  type StoreLaunchFacts,
  type StoreLaunchReadiness,
  type StoreLaunchStep,
} from './launch-readiness';
export { buildSetupChecklist } from './setup-checklist';
export { setupChecklistStatusLabel, storeLaunchStatusLabel } from './status-labels';
