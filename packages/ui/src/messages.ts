// What rooms without a view may tell the person at the register. Nothing here loads a view.
export { toastMessage } from './toasts/toast-message';
export { showToast, type ToastRequest, type ToastType } from './toasts/toast-store';

export {
  isStripeConnectApproved,
  normalizeStripeApprovalStatus,
  type StripeApprovalStatus,
} from './checkout-words/approval-status';
export {
  DEFAULT_CHECKOUT_ERROR_MESSAGE,
  parseCheckoutError,
  type CheckoutErrorText,
} from './checkout-words/checkout-error';
export {
  isKnownStripeDeclineCode,
  stripeDeclinePolicy,
  type StripeDeclineOptions,
} from './checkout-words/decline-policy';
export {
  STRIPE_DECLINE_POLICIES,
  STRIPE_RADAR_BLOCK_POLICY,
  STRIPE_UNKNOWN_DECLINE_POLICY,
  type StripeDeclinePolicy,
} from './checkout-words/decline-table';
