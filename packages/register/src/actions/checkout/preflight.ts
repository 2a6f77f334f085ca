/*
 * Decides whether the charge sheet may open. Cheap refusals come first, then the coupon is
 * renewed, and a connected dispensary sale goes on to have its order checked by the service inside
 * a payment attempt. The order id that comes back is put on the ticket, so that the payment which
 * follows is for that same order.
 */
import { connectivityStore } from '@brivel/core';
import { checkoutRepository } from '@brivel/payments';
import { isCannabisStore } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import { renewCoupon } from '../order/apply-coupon';
import { attemptPayment } from './payment-attempt';
import { cashOnDeliveryIssue, requireCurrentCannabisQuote } from './readiness';

/** A dispensary's order is made and its total checked before the customer is asked for money. */
async function checkSavedTotals(context: RestaurantPosActionContext): Promise<boolean> {
  const { setTicketError } = context;
  // attemptPayment gives no result, also when the register is busy or the sale isn't authorised
  // and the callback never runs. This flag therefore stays false until the last step succeeds.
  let isChecked = false;

  await attemptPayment(context, async (attempt) => {
    const bootstrap = context.snapshotRef.current;
    if (!bootstrap?.storeContext) {
      return setTicketError('Store bootstrap must finish before cannabis checkout can start.');
    }
    if (!context.workspaceSession.tokenConfigured) {
      return setTicketError('A saved bearer token is required before cannabis checkout can start.');
    }
    if (!connectivityStore.isConnected()) {
      return setTicketError('Connect to the internet so RLD can validate this sale before payment.');
    }

    attempt.showLoading('Checking saved ticket totals...');
    try {
      // No money moves yet. Named as cash, the attempt goes on with a warning when the draft can't
      // be stored, where a card would throw.
      const ticket = await attempt.fixTicket('cash');
      if (!ticket) return;
      const { orderId } = await checkoutRepository.preflightCannabisCheckout({ bootstrap, ticket });
      // With another cart or operator by now, the order id must not land on the ticket.
      if (!attempt.isSameSale()) return;
      context.changeTicket({ latestOrderId: orderId, checkoutStatus: 'review' });
      context.showReady('Ticket totals checked. Choose a payment method.');
      isChecked = true;
    } catch (error) {
      if (!attempt.isSameOperator()) return;
      // Beside the refusal it would say that the check is still running.
      context.setMessage(null);
      attempt.preserveSavedCheckout(error);
      context.setStatus('ready');
    }
  });
  return isChecked;
}

/** True when the charge sheet may open. */
export async function preflightCharge(context: RestaurantPosActionContext): Promise<boolean> {
  const issue = cashOnDeliveryIssue(context);
  if (issue) context.setTicketError(issue);
  // The busy flag is only looked at here, because attemptPayment takes it itself later.
  if (issue || context.orderMutationInFlightRef.isTaken() || !(await renewCoupon(context))) return false;

  // Read after the coupon's renewal, which was awaited and may have outlasted an edit of the
  // ticket.
  const { testMode, cannabisGapSale } = context.ticketRef.current;
  if (!isCannabisStore(context.snapshotRef.current) || testMode) return true;
  if (!connectivityStore.isConnected() || cannabisGapSale) return requireCurrentCannabisQuote(context);
  return checkSavedTotals(context);
}
