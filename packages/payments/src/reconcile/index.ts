export {
  createStripeOfflineCorrelationId,
  type StripeOfflinePayment,
  type StripePaymentMetadata,
  type TakenCardPayment,
} from './card-record';
export { type CardAtSheet, paymentNotStored } from './card-at-sheet';
export type {
  PendingPaymentWriter,
  ReconcileFlushResult,
  ReconcileSubmitFn,
  StripeOfflineReconcileService,
} from './reconcile-service';
export { getStripeOfflineReconcileService } from './reconcile-services';
export { reviewCardsBeforeSignOut, type SignOutReview } from './sign-out-review';
export { buildReconcileSubmitFn } from './submit-payment';
