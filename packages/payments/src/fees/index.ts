export {
  calculateStripeProcessingFeeLegacy,
  cardReaderTotalsForOrderSubtotal,
  computeWebChargeTotals,
  estimateProductCardPrice,
  legacyPaymentTitleForFees,
  round2,
  type CardPriceContext,
  type ChargeFeeSettings,
  type ChargeMethod,
  type ChargeTotals,
} from './charge-totals';
export {
  getPlatformFeeForStripeLegacyParity,
  getPlatformFeeWithServerOverride,
  SMALL_ORDER_THRESHOLD,
  type LegacyPlatformFeeConfig,
  type PlatformFeeInput,
} from './platform-fee';
export {
  DEFAULT_LEGACY_STRIPE_PROCESSING_FEES,
  resolveStripeMethodRates,
  type StripeMethodRates,
  type StripeProcessingFees,
} from './processor-rates';
