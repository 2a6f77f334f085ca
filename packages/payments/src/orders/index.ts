export {
  resolvePaymentOrderId,
  rldCheckoutLockedOrderId,
  savedMobileCheckoutOrderId,
  taggedWithOrder,
  withSavedMobileCheckout,
} from './checkout-tags';
export { findClientOrder, findSentOrderId } from './client-order';
export {
  createOrRecoverOrder,
  type OrderCreationOutcome,
  parseOrderId,
  updateRecoveredUnpaidOrder,
} from './create-order';
export {
  confirmOrderDeletion,
  confirmReplacement,
  ORDER_FOLLOWED_EVENT,
  putCouponOn,
  readKeptOrder,
  saveUnlessTouched,
} from './order-gate';
export { confirmedCannabisProvider } from './recovered-order';
export {
  assertAsShown,
  hasSameDetails,
  isSameOrder,
  LookAgainError,
  type OrderComparison,
  readAsShown,
} from './shown-order';
