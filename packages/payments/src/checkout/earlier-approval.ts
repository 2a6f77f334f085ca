import { taggedWithOrder } from '../orders/checkout-tags';
import { getStripeOfflineReconcileService } from '../reconcile';

/**
 * The service calls an order unpaid until its card is recorded. Who pays it again meanwhile pays twice. The reader's sheet
 * checks the card of `resumedIntentId` itself.
 */
export async function refuseIfCardApproved(orderId: number, resumedIntentId?: string): Promise<void> {
  const cards = getStripeOfflineReconcileService();
  const card = await cards.findUnrecordedCard(orderId, resumedIntentId);
  if (!card) return;

  void cards.flushPendingReconciles();
  const message =
    card.status === 'asked'
      ? `The card for order #${orderId} may have been approved, and Stripe has not said so yet. Wait a moment before you charge again.`
      : `A card was already approved for order #${orderId}. Do not charge it again: its payment is recorded as soon as the cashier who took it is signed in and online.`;
  throw taggedWithOrder(new Error(message), orderId, false);
}
