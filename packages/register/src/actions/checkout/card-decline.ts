/*
 * Settles the register after a declined card payment. An order under an offline card id only gets
 * its reader sheet dismissed and can't be retried. Any other order has its payment sheets closed,
 * then either stays on the ticket for another attempt or is cleared off it. A regulated sale also
 * starts a compensation with the state's system, which runs in the background and reports through
 * messages.
 */
import { brivelApi } from '@brivel/api';
import { isNativeOfflineCardId } from '@brivel/offline';
import type { RestaurantPosActionContext } from '../action-context.types';
import type { DeclineOutcome } from '../actions.types';
import { OFFLINE_CARD_UNRESOLVED } from '../order/order-in-hand';
import { captureCheckoutIdentity } from './checkout-identity';
import { closePaymentSheets, completeSale } from './completed-sale';
import { dismissReaderSheet } from './offline-card';

const OFFLINE_CARD_DECLINED = 'The card was declined, and not charged. Take another card, or cash.';

/**
 * A sale without a compliance quote has no provider and counts as unregulated, as does one flagged
 * as having only local cannabis lines.
 */
function isRegulatedSale({ cannabisCompliance: compliance }: RestaurantPosActionContext): boolean {
  const provider = compliance?.quote?.provider;
  return (provider === 'RLD' || provider === 'DAV2I') && !compliance?.allCannabisLinesLocalOnly;
}

/** The state's system must not keep a sale that was never paid. */
async function voidDispense(context: RestaurantPosActionContext, orderId: number): Promise<void> {
  // Captured before the request, so that an answer arriving after a change of operator is dropped,
  // whether it succeeded or failed.
  const isSameOperator = captureCheckoutIdentity();
  const failed = `Payment failed for order #${orderId}`;
  try {
    const { status } = await brivelApi.cannabisCompliance.compensatePaymentFailure(orderId);
    if (!isSameOperator()) return;
    if (status === 'VOIDED') {
      return context.setMessage(`${failed}; its NM RLD dispense was voided. Start a new order to retry payment.`);
    }
    context.setTicketError(
      `${failed}. NM RLD reconciliation is ${status}; do not retry this sale until it is resolved.`,
    );
  } catch {
    if (!isSameOperator()) return;
    context.setTicketError(
      `${failed}, and the NM RLD compensation could not be confirmed. Reconcile the order before any retry.`,
    );
  }
}

/** The declined order stays at the service, unpaid. Null when the ticket has none. */
export function declineCardPayment(
  context: RestaurantPosActionContext,
  preserveOrderForRetry: boolean,
): DeclineOutcome | null {
  const snapshot = context.snapshotRef.current;
  const ticket = context.ticketRef.current;
  const orderId = ticket.latestOrderId;
  if (orderId && isNativeOfflineCardId(orderId)) {
    const isSameOperator = captureCheckoutIdentity();
    void dismissReaderSheet(context).then(() => {
      // Read only once the sheet is dismissed: the same id still on the ticket means the card's
      // outcome is open, otherwise it counts as declined.
      const isHeld = context.ticketRef.current.latestOrderId === orderId;
      if (isSameOperator()) context.setTicketError(isHeld ? OFFLINE_CARD_UNRESOLVED : OFFLINE_CARD_DECLINED);
    });
    return { orderId, retryAllowed: false };
  }

  closePaymentSheets(context);
  if (!orderId || !snapshot) return null;
  const isRegulated = isRegulatedSale(context);
  // Not awaited: the ticket is cleared below without waiting for the state's answer.
  if (isRegulated) void voidDispense(context, orderId);

  if (preserveOrderForRetry && !isRegulated) {
    context.changeTicket({ latestOrderId: orderId, checkoutStatus: 'review', checkoutError: null });
    context.showReady(`Retrying payment for the same order #${orderId}.`);
  } else {
    // A regulated sale comes here even when the caller asked to keep the order, since it must not
    // be paid again under the same one.
    completeSale(context, { snapshot, ticket, orderId: null });
    context.showReady(
      `Payment was declined for order #${orderId}. The cart was cleared so it can be retried from order details.`,
    );
  }
  return { orderId, retryAllowed: !isRegulated };
}
