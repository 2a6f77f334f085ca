/*
 * Turns a card record into one API request under the caller's key, with the endpoint chosen by how
 * the card was entered; failures reach the caller.
 */
import { brivelApi, type CardPaymentModel } from '@brivel/api';
import type { ReconcileSubmitFn } from './reconcile-service';

/** How the queue puts a card on its order. A ticket's own steps, such as its reward, stay with the register. */
export function buildReconcileSubmitFn(): ReconcileSubmitFn {
  return async (card, key, takenBy) => {
    const { orderId, localPaymentIntentId: paymentIntentId, amountCents, tipCents, currency, metadata } = card;
    if (!orderId || !paymentIntentId) throw new Error('This card was taken for no order.');
    // Amounts go out in whole units, so 1250 cents become 12.5. A tip of 0 is still sent; only an
    // undefined one is left out.
    const payment: CardPaymentModel = {
      paymentIntentId,
      amount: amountCents / 100,
      ...(tipCents !== undefined && { tipAmount: tipCents / 100, tipSource: 'card' }),
      currency,
      offlineReconciled: true,
      metadata,
    };
    if (metadata.brivel_terminal_mode !== 'manual_card') {
      return brivelApi.orders.createCardPayment(orderId, paymentIntentId, payment, key, takenBy);
    }
    // Booked as a part, which leaves the order open until `recordOnOrder` has it marked as paid.
    const keyedPayment: CardPaymentModel = {
      ...payment,
      paymentType: 'card',
      stripePaymentIntentId: paymentIntentId,
    };
    return brivelApi.orders.createPartialManualCardPayment(orderId, keyedPayment, key, takenBy);
  };
}
