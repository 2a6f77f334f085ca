export {
  RLD_DISPENSE_UNCONFIRMED,
  submitCannabisComplianceAfterPayment,
  submitCannabisComplianceBeforePayment,
  wasDispenseRefused,
  type CannabisComplianceSubmission,
  type CannabisDispenseOutcome,
} from './dispense';
export {
  authorizeMobileMetadataGapSale,
  findCannabisGapCartLine,
  loadMobileMetadataGapSales,
  markMobileMetadataGapUpstreamCorrected,
  previewAllowsMetadataGapSale,
  previewMobileMetadataGapSale,
  resolveMobileMetadataGapSale,
  type MetadataGapSaleAuthorization,
} from './metadata-gap-sale';
export { isHeldAtState, orderAtState, type OrderAtState, readOrderAtState } from './order-at-state';
export { sentDispenses } from './sent-dispenses';
export {
  hasCannabisProductModels,
  isCannabisSaleEligiblePayload,
  lineHasCannabisModel,
  medicalContext,
} from './sale-payload';
