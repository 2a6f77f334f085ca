export {
  resolvePaymentOrderId,
  rldCheckoutLockedOrderId,
  savedMobileCheckoutOrderId,
  taggedWithOrder,
  withSavedMobileCheckout,
} from './checkout-tags';
export { findSentOrderId } from './client-order';
export { createOrRecoverOrder, type OrderCreationOutcome, parseOrderId } from './create-order';
export { confirmOrderDeletion, putCouponOn, saveUnlessTouched } from './order-gate';
export { confirmedCannabisProvider } from './recovered-order';
export { assertAsShown, isSameOrder, OrderChangedError, type OrderComparison, readAsShown } from './shown-order';
