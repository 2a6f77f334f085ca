export { chargedLines } from './charged-lines';
export { LOYALTY_GIFT_CHECKOUT_FIELD, readLoyaltyGiftAssignment, withLoyaltyGiftAssignment } from './loyalty-gift';
export type { LegacyOrderLine, OrderLineAddon } from './order-detail';
export { orderDiscount } from './order-discount';
export {
  buildLegacyOrderPayload,
  parseOrderIdFromSaveResponse,
  PENDING_ORDER_STATUS,
  type LegacyOrderInput,
  type LegacyOrderPayload,
  type OrderLoyaltyRedemption,
} from './order-payload';
export {
  goodsMissingFrom,
  linesChangedIn,
  sameSavedOrderLines,
  soldGoods,
  type SoldLine,
  soldText,
} from './same-lines';
export { mapSavedOrderItem, savedDiscountedPrice, savedOrderItemUnitPrice } from './saved-line';
export {
  buildSavedOrderItemDiscountPatch,
  buildSavedOrderItemDiscountUpdate,
  capSavedOrderItemDiscountToPennyFloor,
  savedOrderItemCurrentDiscount,
  type SavedLineDiscountPatch,
  type SavedLineUpdate,
} from './saved-line-discount';
export {
  mapSavedOrderPayments,
  normalizeMobileSavedOrder,
  pickSavedOrderLines,
  savedOrderMerchandiseSubtotal,
} from './saved-order';
