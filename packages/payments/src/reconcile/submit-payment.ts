import { ordersRepository } from '@brivel/api';
import type { ReconcileSubmitFn } from './reconcile-service';

export function buildReconcileSubmitFn(): ReconcileSubmitFn {
  return async ({ orderId, localPaymentIntentId: paymentIntentId, amountCents, currency, metadata }) => {
    if (!orderId || !paymentIntentId) return false;
    const payment = { paymentIntentId, amount: amountCents / 100, currency, offlineReconciled: true, metadata };
    // The entry is then marked as failed, and the next flush sends it again.
    return ordersRepository.createCardPayment(orderId, paymentIntentId, payment).then(
      () => true,
      () => false,
    );
  };
}
