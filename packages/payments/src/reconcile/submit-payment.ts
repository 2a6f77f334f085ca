import { type CardPaymentModel, ordersRepository } from '@brivel/api';
import { isBookedAsPart } from './card-record';
import type { ReconcileSubmitFn } from './reconcile-service';

/** How the queue puts a card on its order. A ticket's own steps, such as its reward, stay with the register. */
export function buildReconcileSubmitFn(): ReconcileSubmitFn {
  return async (card, key) => {
    const { orderId, localPaymentIntentId: paymentIntentId, amountCents, tipCents, currency, metadata } = card;
    if (!orderId || !paymentIntentId) throw new Error('This card was taken for no order.');
    const payment: CardPaymentModel = {
      paymentIntentId,
      amount: amountCents / 100,
      ...(tipCents !== undefined && { tipAmount: tipCents / 100, tipSource: 'card' }),
      currency,
      offlineReconciled: true,
      metadata,
    };
    if (!isBookedAsPart(card)) return ordersRepository.createCardPayment(orderId, paymentIntentId, payment, key);
    const keyedPayment: CardPaymentModel = {
      ...payment,
      paymentType: 'card',
      stripePaymentIntentId: paymentIntentId,
    };
    return ordersRepository.createPartialManualCardPayment(orderId, keyedPayment, key);
  };
}
