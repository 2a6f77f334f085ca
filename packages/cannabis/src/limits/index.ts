export type * from './evaluation';
export { missingMetadataViolation, unclassifiedLineViolation } from './line-tally';
export { medicalAllotmentViolation } from './medical-allotment';
export {
  cannabisCartChangeBlockingViolation,
  validateCannabisCartLimits,
  validateCannabisPurchase,
  type CannabisCartLimitResult,
  type CannabisLimitCategory,
} from './purchase';
export { cannabisLimitWarning, NEW_MEXICO_CANNABIS_LIMITS } from './state-limits';
