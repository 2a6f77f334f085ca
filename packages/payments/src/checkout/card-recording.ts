import { type CardPaymentModel, hasHttpStatus, ordersRepository, wasRefused } from '@brivel/api';
import { device } from '@brivel/device';
import { submitCannabisComplianceAfterPayment } from '@brivel/regulator';
import { plainCents } from '@brivel/sale-rules';
import { getStripeOfflineReconcileService } from '../reconcile';
import type { SendCard } from '../reconcile/record-on-order';
import { takenPayment } from '../taking-cards/taken-payment';
import { buildCashierCheckoutPayload } from '../ticket';
import { cardPaymentModel } from './card-payment-model';
import type { CardPaymentMode, CheckoutRequest, CheckoutResult } from './checkout.types';
import { earnLoyaltyForOrder, reserveAndCommitLoyaltyRedemption } from './loyalty';
import { complianceSubmission, type PaymentOrder } from './payment-order';
import { syncSavedTicketContext } from './ticket-context';

export interface ApprovedCard extends CheckoutRequest {
  readonly paymentIntentId: string;
}

/** The card is charged: a guest who was deleted since, or has spent the points, must not keep it off its order. */
async function unlessRefused(step: Promise<void>, whatIsMissing: string): Promise<void> {
  try {
    await step;
  } catch (failure) {
    // An expired session is refused as well, and says nothing of the order.
    if (!wasRefused(failure) || hasHttpStatus(failure, 401)) throw failure;
    device.log.warn(whatIsMissing, failure);
  }
}

/** Records approved cards. "Retry recording" goes on where the last try stopped. */
export function createCardRecording(reconcileService = getStripeOfflineReconcileService) {
  async function recordOnOrder(card: ApprovedCard, order: PaymentOrder, mode: CardPaymentMode, send: SendCard) {
    const { bootstrap, ticket, paymentIntentId } = card;
    const { orderId, payload } = order;
    const charge = { mode, orderId, storeId: payload.storeId, totalCents: plainCents(payload.totalAmount) };
    await reconcileService().recordByHand(takenPayment(charge, paymentIntentId), async (byHand) => {
      if (!byHand.card.rewardTaken) {
        const context = syncSavedTicketContext(orderId, bootstrap, ticket);
        await unlessRefused(context, `Order #${orderId} may lack its latest guest, table or answers.`);
        const reward = reserveAndCommitLoyaltyRedemption(orderId, bootstrap, ticket);
        await unlessRefused(reward, `The reward on order #${orderId} cost the guest no points.`);
        byHand.card.rewardTaken = true;
      }
      await byHand.send(send);
    });
    // Neither of these two fails.
    await earnLoyaltyForOrder(bootstrap, ticket, orderId);
    await submitCannabisComplianceAfterPayment(complianceSubmission(order));
  }

  async function submitCardPresentCheckout(
    card: ApprovedCard & { readonly gatewayLabel: string },
  ): Promise<CheckoutResult> {
    const { bootstrap, ticket, paymentIntentId } = card;
    const payload = buildCashierCheckoutPayload(bootstrap, ticket);
    const orderId = ticket.latestOrderId;
    if (!orderId) throw new Error('Order is missing for card payment.');

    const send: SendCard = (key) =>
      ordersRepository.createCardPayment(orderId, paymentIntentId, cardPaymentModel(payload), key);
    await recordOnOrder(card, { payload, orderId }, 'card_present', send);
    const message = 'Saved order card payment submitted through the payment intent route.';
    return { orderId, paymentIntentId, status: 'payment_ready', message };
  }

  async function submitManualCardCheckout(card: ApprovedCard): Promise<CheckoutResult> {
    const { bootstrap, ticket, paymentIntentId } = card;
    const payload = buildCashierCheckoutPayload(bootstrap, ticket);
    const orderId = ticket.latestOrderId;
    if (!orderId) throw new Error('Order is missing for manual card payment.');

    const send: SendCard = (key) =>
      ordersRepository.createPartialManualCardPayment(orderId, cardPaymentModel(payload, paymentIntentId), key);
    await recordOnOrder(card, { payload, orderId }, 'manual_card', send);
    return { orderId, paymentIntentId, status: 'paid', message: 'Manual card payment recorded.' };
  }

  return { submitCardPresentCheckout, submitManualCardCheckout };
}

/** Records a card that pays the balance of a saved order, which has no ticket behind it. */
export function recordSavedOrderCard(
  charge: Parameters<typeof takenPayment>[0] & { readonly orderId: number },
  paymentIntentId: string,
  payment: CardPaymentModel,
): Promise<void> {
  return getStripeOfflineReconcileService().recordByHand(takenPayment(charge, paymentIntentId), (byHand) =>
    byHand.send((key) => ordersRepository.createCardPayment(charge.orderId, paymentIntentId, payment, key)),
  );
}
