export { createDeliveriesDomain, type DeliveriesDomain } from './deliveries';
export { applyDoorDashMarkup, createDoorDashDomain, type DoorDashDomain } from './door-dash';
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
export { createDriverSetupDomain, type DriverSetupDomain } from './driver-setup';
export type * from './driver-setup.types';
