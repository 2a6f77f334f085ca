export { allocateCurrencyByWeight } from './allocation';
export {
  applyPosDiscountToCheckout,
  cannabisPennySubtotalFloor,
  discountAmountForSubtotal,
  isOrderLevelDiscountLabel,
  MILITARY_DISCOUNT_LABEL,
  ORDER_DISCOUNT_LABELS,
  type DiscountableDraft,
  type DiscountedCheckoutDraft,
  type DiscountFloorOptions,
} from './cart-discount';
export {
  buildSavedOrderTaxInclusiveDraft,
  createTaxInclusiveDiscount,
  prepareTaxInclusiveDraft,
  type SavedOrderAmounts,
} from './tax-inclusive';
export { savedOrderDiscountTaxRates, type DiscountTaxRates, type DiscountTaxTerms } from './saved-order-tax-rates';
