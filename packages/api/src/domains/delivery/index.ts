export { createDeliveriesDomain } from './deliveries';
export { applyDoorDashMarkup, createDoorDashDomain } from './door-dash';
export {
  driverSetupInstructions,
  driverSetupLoginIdentifier,
  driverSetupLoginLink,
  driverSetupMobile,
  validateDriverSetupAccount,
} from './driver-account';
export {
  driverSetupBlockerMessage,
  driverSetupChecks,
  driverSetupLinkZone,
  driverSetupZoneDrivers,
} from './driver-readiness';
export { createDriverSetupDomain } from './driver-setup';
export type * from './driver-setup.types';
