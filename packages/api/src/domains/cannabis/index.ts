export { createCannabisOperationsDomain } from './back-of-house';
export {
  CANNABIS_CHECKOUT_PENDING_MESSAGE,
  CANNABIS_CHECKOUT_READINESS_MESSAGE,
  cannabisCheckoutStatusMessage,
  isPendingComplianceStatus,
  withRldCheckoutMessage,
} from './checkout-messages';
export { createCannabisComplianceDomain, type CannabisComplianceDomain } from './compliance';
export { inventoryPath } from './compliance-calls';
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
export {
  readRldInventorySync,
  type RldInventorySetupRequest,
  type RldInventorySyncReply,
  type RldPendingSetupItem,
} from './inventory-setup';
export { readMedicalCardValidation, type MedicalCardValidation } from './medical-card';
export type { MetadataGapLine, MetadataGapSalePreview } from './metadata-gap-sale';
export type { MedicalVerificationReply } from './sales';
export type { CannabisComplianceCapabilities } from './store-setup';
export { withRldSyncFailureContext, type RldSyncError } from './sync-failure';
export { isPurchaseCostView } from './purchase-cost-view';
export { readRldComplianceTypeMappings, type RldComplianceTypeMapping } from './type-mappings';
export {
  readPriceCorrectionPreview,
  readPriceCorrectionStatus,
  type RldPriceCorrectionFigures,
  type RldPriceCorrectionPreview,
  type RldPriceCorrectionRequest,
  type RldPriceCorrectionStatus,
} from './price-correction';
export { readRldOrderLookup, type RldOrderLookupResult } from './order-lookup';
export {
  readMissingInventoryIds,
  readRldCatalogReconciliation,
  readRldConnectionCheck,
  readRldPackageRecord,
  readRldProductionReadiness,
  type RldCatalogReconciliation,
  type RldConnectionCheck,
  type RldPackageRecord,
  type RldProductionReadiness,
} from './production-connection';
