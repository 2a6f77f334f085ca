// Offers and campaigns.
export { customerDisplayStatus, isCustomerDisplayFinal } from './customer-display/payment-status';
export { calculateTipAmount } from './customer-display/tip-amount';
export { centsFromMoneyInput, formatMoney, formatMoneyFromCents } from './money-texts';
export {
  marketingOfferLineEligible,
  marketingOfferLinePrice,
  type OfferLine,
  type OfferLinePrice,
} from './offers/line-price';
export {
  DEMO_MANUAL_OFFER_CODE,
  DEMO_OFFER_CODE,
  formatManualOfferCode,
  offerCodeFromScan,
} from './offers/offer-codes';
export {
  complimentaryPersonalOffer,
  marketingOfferTermsForProduct,
  offerModifierTreatment,
} from './offers/offer-terms';
export {
  marketingOfferCustomerName,
  marketingOfferPurchaseRequirement,
  marketingOfferTerms,
} from './offers/offer-texts';
export {
  legacyMarketingOfferProductForSelection,
  marketingOfferProductForSelection,
  marketingOfferToppingNames,
} from './offers/offered-product';
export { MARKETING_OFFER_ORDER_TYPES, marketingOfferOrderTypeLabel } from './offers/order-types';
export { marketingOfferPriceAdvisories, marketingOfferPriceAdvisoryText } from './offers/price-advisories';
export { revalidateMarketingOffer, type OfferResolver } from './offers/revalidation';
export { readableStatus } from './readable-status';
export {
  assertNativeEmailOfferFulfillmentAvailable,
  NATIVE_DINE_IN_OFFER_NOTICE,
  nativeEmailOfferDineInOnly,
  nativeEmailOfferEligibleOrderTypes,
  nativeEmailOfferOrderTypeKind,
} from './register/fulfillment';
export {
  finishNativeEmailOfferGroup,
  nativeEmailOfferGroupIsCurrent,
  nativeEmailOfferGroupMembers,
  stageNativeEmailOfferGroupLine,
  startNativeEmailOfferGroup,
} from './register/offer-group';
export { applyEmailOfferToNativeLine, nativeOfferLine, repriceEmailOfferNativeEdit } from './register/offered-line';
export {
  prepareNativeEmailOfferRedemption,
  validateEmailOfferNativeAddition,
  validateNativeEmailOfferRedemption,
  type EmailOfferRedemptionUpdate,
} from './register/redemption';

// Shared with the hosted web app, whose pages call them.
export * from './ai-tools';
export * from './campaigns';
export { nameQualitySummary, type NameQualityCounts } from './offer-email/name-quality';
export { previewPersonalOffer, previewPersonalOffers } from './offer-email/preview';
export { DEMO_BARCODE_PNG, DEMO_QR_PNG } from './offer-email/sample-pictures';
export { personalOfferEmail, personalOffersEmail } from './offer-email/templates';
export * from './sales-portal/figures';
export * from './sales-portal/forms';
