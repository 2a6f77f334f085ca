export {
  CANNABIS_GRAM_TOTAL_TOLERANCE,
  isAuthorizedMetadataGapSale,
  metadataGapPreviewProvesReportedTotal,
  parseCannabisGramLimitError,
  shouldShowRldCompliance,
  type CannabisGramLimitError,
  type MetadataGapPreviewTotals,
} from './gap-sale';
export {
  isPaidMetadataGapSale,
  summarizeMetadataGapSales,
  type MetadataGapSaleRow,
  type MetadataGapSaleSummary,
} from './gap-sale-summary';
export {
  buildCannabisPotencyCorrection,
  buildCannabisReportingHold,
  hasRldReportingHold,
  supportsCannabisPotencyCorrection,
  type CannabisPotencyCorrection,
  type CannabisReportingHold,
} from './inventory-corrections';
export { rldCartProfileMatchesPrice } from './price-match';
