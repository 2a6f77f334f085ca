export { ageFromDateOfBirth as ageYears, medicalCardExpiresAt } from '@brivel/cannabis';
export {
  cannabisCatalogSaleMode,
  filterCannabisCatalogForSaleMode,
  isMedicalOnlyCannabisProduct,
} from './catalog-sale-mode';
export { RLD_PRODUCTION_CONNECTION_COPY, RLD_PROFILE_PRICE_AT_CART_MESSAGE } from './connection-copy';
export {
  cannabisDispenseFailureAllowsGap,
  cannabisGapFallbackCodesAllowed,
  cannabisQuoteFailureAllowsGap,
} from './gap-codes';
export { repriceCannabisCart } from './mode-prices';
export {
  canAttemptNormalCannabisQuote,
  cannabisCartRevision,
  canRefreshMedicalAllotment,
  purchaseLimitQuoteLines,
  withCurrentMedicalQuoteBalance,
} from './quote';
export {
  formatRldReadinessBlocker,
  formatRldReadinessSummary,
  formatRldTimestamp,
  hasRldProductionConnection,
  isRldApplicationCutoverModeError,
  isRldProductionSetupReady,
  isRldProfilePriceDeferred,
  normalizeRldBearerToken,
  rldProductionConnectionViewState,
  type RldProductionConnectionViewState,
} from './regulator-connection';
export {
  isLegacyBiotrackRuntimeAllowed,
  isRldTransitionBlocking,
  NM_RLD_BIOTRACK_CUTOFF_AT,
  NM_RLD_BIOTRACK_DEADLINE_NOTICE,
  NM_RLD_SECRET_WARNING,
  NM_RLD_SETUP_NOTICE,
  shouldDeferRldTransitionPromptForBiotrack,
  shouldFailClosedWhenRldStatusIsUnavailable,
  shouldShowRldTransitionPrompt,
} from './regulator-transition';
export { calculateCannabisCompliance, cannabisClassificationBlockingMessage } from './ticket-evaluation';
export { cannabisSaleMode, guestAge, medicalCardId, rawGuest, requiresCannabisCompliance } from './ticket-facts';
