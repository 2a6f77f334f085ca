export {
  buildAutosendRunningTicketPayload,
  buildCashierCheckoutPayload,
  buildCouponTicketPayload,
  buildSavedRunningTicketPayload,
  LEGACY_SAVED_ORDER_STATUS,
} from './checkout-payload';
export { rewardFloorIssue } from './checkout-checks';
export { buildCheckoutDataList, buildDynamicCheckoutDataList } from './checkout-rows';
export { buildLegacyCartLines } from './order-lines';
export { productDiscountKey, reviewedCartDiscount } from './reviewed-discount';
export {
  calculateMobileTicketDraft,
  hasOrderPromo,
  requestedLoyaltyDiscount,
  type MobileTicketDraft,
} from './ticket-totals';
