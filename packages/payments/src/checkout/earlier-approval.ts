import { device } from '@brivel/device';
import { taggedWithOrder } from '../orders/checkout-tags';
import { getStripeOfflineReconcileService } from '../reconcile';
import { isApproved, lacksCard } from '../taking-cards/take-reader-payment';
import { takenPayment } from '../taking-cards/taken-payment';
import { ensureStripeTerminalInitialized } from '../terminal';
import { findUnansweredAttempt, noteUnanswered, type StripeTerminalAttempt } from '../terminal/reader-attempts';

/** Asks Stripe what became of a card whose answer was lost. False when that is still open. */
async function settle(attempt: StripeTerminalAttempt): Promise<boolean> {
  const { paymentIntentId, clientSecret } = attempt;
  if (!device.cardReader.isInitialized()) await ensureStripeTerminalInitialized();
  const { paymentIntent } = await device.cardReader.retrievePaymentIntent(clientSecret);
  if (!paymentIntent) return false;
  if (isApproved(paymentIntent)) {
    const payment = takenPayment({ ...attempt, mode: 'card_present' }, paymentIntentId);
    await getStripeOfflineReconcileService().createPendingPaymentWriter()(payment, true);
  } else if (!lacksCard(paymentIntent) && paymentIntent.status !== 'canceled') return false;
  await noteUnanswered(paymentIntentId, false);
  return true;
}

/**
 * The service calls an order unpaid until its card is recorded. Who pays it again meanwhile pays twice. The reader's sheet
 * checks the card of `resumedIntentId` itself.
 */
export async function refuseIfCardApproved(orderId: number, resumedIntentId?: string): Promise<void> {
  const queue = getStripeOfflineReconcileService();
  const refusal = (message: string) => taggedWithOrder(new Error(message), orderId, false);

  const attempt = await findUnansweredAttempt(orderId);
  const isDue = attempt !== null && attempt.paymentIntentId !== resumedIntentId;
  // While the reader still waits for its answer, Stripe may not have heard of the card.
  if (queue.isConfirming(orderId) || (isDue && !(await settle(attempt).catch(() => false)))) {
    throw refusal(
      `The card for order #${orderId} may have been approved, and Stripe has not said so yet. Wait a moment before you charge again.`,
    );
  }
  if (!(await queue.hasUnrecordedCard(orderId, resumedIntentId))) return;

  void queue.flushPendingReconciles();
  throw refusal(
    `A card was already approved for order #${orderId}. Do not charge it again: its payment is recorded as soon as the cashier who took it is signed in and online.`,
  );
}
