import { ordersRepository } from '@brivel/api';
import { isCoveredBy } from '../balance';
import { forgetRecordedCard } from '../terminal/reader-attempts';
import type { StripeOfflinePayment } from './offline-payment';
import type { ReconcileSubmitFn } from './reconcile-service';

const isKeyed = ({ metadata }: StripeOfflinePayment) => metadata.brivel_terminal_mode === 'manual_card';

function record(entry: StripeOfflinePayment, orderId: number): Promise<unknown> {
  const { localPaymentIntentId: paymentIntentId, amountCents, currency, metadata } = entry;
  const payment = { paymentIntentId, amount: amountCents / 100, currency, offlineReconciled: true, metadata };
  if (!isKeyed(entry)) return ordersRepository.createCardPayment(orderId, paymentIntentId, payment);
  const keyedPayment = { ...payment, paymentType: 'card', stripePaymentIntentId: paymentIntentId };
  return ordersRepository.createPartialManualCardPayment(orderId, keyedPayment);
}

export function buildReconcileSubmitFn(): ReconcileSubmitFn {
  return async (entry, inDoubt) => {
    const { orderId } = entry;
    if (!orderId || !entry.localPaymentIntentId) return false;
    if (!inDoubt || !(await isCoveredBy('card', orderId))) await record(entry, orderId);
    if (isKeyed(entry)) await ordersRepository.markOrderAsPaid(orderId);
    await forgetRecordedCard(entry.localPaymentIntentId);
    return true;
  };
}
