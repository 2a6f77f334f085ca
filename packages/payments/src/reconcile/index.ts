export {
  createStripeOfflineCorrelationId,
  type StripeOfflinePayment,
  type StripePaymentMetadata,
  type TakenCardPayment,
} from './offline-payment';
export type {
  KeptApproval,
  PendingPaymentWriter,
  ReconcileFlushResult,
  ReconcileSubmitFn,
  StripeOfflineReconcileService,
} from './reconcile-service';
export { getStripeOfflineReconcileService } from './reconcile-services';
export { buildReconcileSubmitFn } from './submit-payment';
