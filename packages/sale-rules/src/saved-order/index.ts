export { chargedLines } from './charged-lines';
export { LOYALTY_GIFT_CHECKOUT_FIELD, readLoyaltyGiftAssignment, withLoyaltyGiftAssignment } from './loyalty-gift';
export type { LegacyOrderLine, OrderLineAddon } from './order-detail';
export { orderContents } from './order-contents';
export { orderDiscount } from './order-discount';
export { orderTax } from './order-tax';
export { isCashPayment, isDebitReaderPayment, paymentTypeOf } from './payment-kind';
export {
  buildLegacyOrderPayload,
  parseOrderIdFromSaveResponse,
  PENDING_ORDER_STATUS,
  type LegacyOrderInput,
  type LegacyOrderPayload,
  type OrderLoyaltyRedemption,
} from './order-payload';
export { holdsSale, isSameTotal, productIdOf, productNameOf, sameSavedOrderLines, soldText } from './same-lines';
export { mapSavedOrderItem, pickSavedOrderLines, savedDiscountedPrice, savedOrderItemUnitPrice } from './saved-line';
export {
  buildSavedOrderItemDiscountPatch,
  buildSavedOrderItemDiscountUpdate,
  capSavedOrderItemDiscountToPennyFloor,
  savedOrderItemCurrentDiscount,
  type SavedLineDiscountPatch,
  type SavedLineUpdate,
} from './saved-line-discount';
export { mapSavedOrderPayments, normalizeMobileSavedOrder, savedOrderMerchandiseSubtotal } from './saved-order';
