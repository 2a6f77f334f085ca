export { createCannabisOperationsDomain, type CannabisOperationsDomain } from './back-of-house';
export {
  CANNABIS_CHECKOUT_PENDING_MESSAGE,
  CANNABIS_CHECKOUT_READINESS_MESSAGE,
  cannabisCheckoutStatusMessage,
  withRldCheckoutMessage,
} from './checkout-messages';
export { createCannabisComplianceDomain, type CannabisComplianceDomain } from './compliance';
export { hasConsumptionAreaLicense, isConsumptionAreaOperational } from './consumption-area';
export type {
  ConsumptionAreaSnapshot,
  PurchaseCostRevision,
  PurchaseCostSaveRequest,
  PurchaseCostView,
  RldInventoryItem,
  RldInventoryReply,
  RldInventorySyncResult,
} from './inventory.types';
export type { CannabisComplianceCapabilities } from './store-setup';
export { withRldSyncFailureContext, type RldSyncError } from './sync-failure';
