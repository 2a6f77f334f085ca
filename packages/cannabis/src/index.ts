// Pure state rules: classification, limits, patients, regulator product records.
export {
  addProfile,
  CANNABIS_BUCKET_SCALE,
  emptyBucketTotals,
  type CannabisBucketTotals,
} from './profile/bucket-totals';
export {
  cannabisProductClassification,
  hasRegulatedCannabisEvidence,
  type CannabisClassifiable,
} from './profile/classification';
export {
  normalizeCannabisComplianceProfile,
  validateProfile,
  type CannabisProfileSource,
} from './profile/compliance-profile';
export * from './guest';
export * from './limits';
export {
  previewCannabisPurchaseCost,
  type PurchaseCostAmounts,
  type PurchaseCostDetails,
  type PurchaseCostPreview,
} from './purchase-cost';
export * from './regulator-product';
