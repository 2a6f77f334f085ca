export { LOYALTY_GIFT_CHECKOUT_FIELD, readLoyaltyGiftAssignment, withLoyaltyGiftAssignment } from './loyalty-gift';
export type { LegacyOrderLine, OrderLineAddon } from './order-detail';
export {
  buildLegacyOrderPayload,
  parseOrderIdFromSaveResponse,
  PENDING_ORDER_STATUS,
  type LegacyOrderInput,
  type LegacyOrderPayload,
  type OrderLoyaltyRedemption,
} from './order-payload';
