export { cannabisCouponWeight, cannabisSaleQuantityPerUnit, isRldGramSale } from './sale-weight';
export { fixedWeightSavings, largestProductWeight, type WeightRow } from './weight-savings';
export { couponVariantsEligible } from './allowed-variants';
export { couponAvailabilityReason, couponDateInput, couponIsExpired, weeklyCouponReason } from './availability';
export type { CouponDefinition, CouponFields } from './coupon';
export { couponOpensProduct, couponProductForSelection } from './coupon-product';
export { extractCouponApply, type CouponApply, type CouponApplyOptions } from './discount';
export {
  couponCartFingerprint,
  couponEligibleLines,
  couponNeedsCartRevalidation,
  type CouponEligibleLine,
  type CouponLines,
} from './eligible-lines';
export { couponOfferLabel } from './offer-label';
export { couponCartRequirement, couponRequirement } from './requirement';
export { COUPON_SCAN_PREFIX, couponCodeFromScan, couponLink, isExplicitCouponScan, type CouponLink } from './scans';
export { couponSamplePreview, type CouponSample } from './setup/sample';
export {
  couponIsAutomatic,
  couponIsScheduled,
  couponNeedsCustomerCode,
  couponScheduleDays,
  couponScheduleLabel,
  couponSetupMode,
  couponWeekdayNames,
  type CouponSetupMode,
} from './setup/schedule';
export {
  couponOfferText,
  couponSaveCode,
  couponSaveName,
  couponSetupHeadline,
  couponSetupSummary,
  generatedCouponCode,
} from './setup/texts';
export { couponValidationError, type CouponServerCapabilities } from './setup/validation';
export { WEEKDAYS, type WeekdayStyle } from './weekdays';
