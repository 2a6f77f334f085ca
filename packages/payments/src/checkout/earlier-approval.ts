import { taggedWithOrder } from '../orders/checkout-tags';
import { getStripeOfflineReconcileService } from '../reconcile';
import type { StripeOfflinePayment } from '../reconcile/card-record';

function refusalOf({ status, reason }: StripeOfflinePayment, orderId: number): Error {
  void getStripeOfflineReconcileService().flushPendingReconciles();
  const approved = `A card was already approved for order #${orderId}`;
  let message = `${approved}. Do not charge it again: its payment is recorded as soon as the cashier who took it is signed in and online.`;
  if (reason) {
    message = `${approved}, and the service refused its payment: ${reason} Settle it on the order, and do not charge the card again.`;
  } else if (status === 'asked') {
    message = `The card for order #${orderId} may have been approved, and Stripe has not said so yet. Wait a moment before you charge again.`;
  }
  return taggedWithOrder(new Error(message), orderId, false);
}

/**
 * The service calls an order unpaid until its card is recorded. Who pays it again meanwhile pays twice. The reader's sheet
 * checks the card of `resumedIntentId` itself.
 */
export async function refuseIfCardApproved(orderId: number, resumedIntentId?: string): Promise<void> {
  const card = await getStripeOfflineReconcileService().findUnrecordedCard(orderId, resumedIntentId);
  if (card) throw refusalOf(card, orderId);
}

/** The service takes no card that pays less than its order owes by then. One that it has refused may fit the new total. */
export async function refuseNewTotalOfPaidOrder(orderId: number): Promise<void> {
  const card = await getStripeOfflineReconcileService().findUnrecordedCard(orderId);
  if (card && !card.reason) throw refusalOf(card, orderId);
}
