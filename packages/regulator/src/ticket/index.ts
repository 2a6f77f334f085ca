export { cannabisAnonymousGuestEnabled } from './anonymous-guest';
export { consumptionInventoryIds, productBelongsToConsumptionInventory } from './consumption-area';
export { notifyAdultEdibleLimitTransition } from './edible-limit';
export {
  cannabisInventoryRoutingNotice,
  cannabisInventoryRoutingNotice as mobileCannabisInventoryRoutingNotice,
  nonNegativeInventoryQuantity,
  requestedCannabisInventoryQuantity,
  routeMobileCannabisCartInventory,
  routeNormalizedCannabisInventory,
  type CannabisInventoryRouting,
  type CannabisRoutingInput,
} from './inventory-routing';
export { patientAfterSale } from './patient-balance';
export {
  createCannabisCartProfileRefresh,
  type CannabisCartProfileRefresh,
  type CannabisCartProfileRefreshOptions,
} from './profile-refresh';
export {
  hasCurrentMedicalVerification,
  PatientRefusedError,
  requestMobilePurchaseLimitQuote,
  verifyMobileMedicalPatient,
} from './purchase-checks';
export { createCannabisTicketContext } from './ticket-context';
