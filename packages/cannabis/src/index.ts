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
export { gramsPerUnit } from './profile/record-values';
export * from './guest';
export * from './limits';
export {
  previewCannabisPurchaseCost,
  type PurchaseCostAmounts,
  type PurchaseCostDetails,
  type PurchaseCostPreview,
  purchaseNeedsYield,
} from './purchase-cost';
export { PURCHASE_UNITS, purchaseCostDetails, purchaseCostDraft, type PurchaseCostDraft } from './purchase-cost-draft';
export {
  CANNABIS_PURCHASE_COST_PROMPT_SETTING,
  canManageCannabisPurchaseCost,
  fetchCannabisPurchaseCostPromptEnabled,
  readCannabisPurchaseCostPromptEnabled,
} from './purchase-cost-prompt';
export * from './regulator-product';
