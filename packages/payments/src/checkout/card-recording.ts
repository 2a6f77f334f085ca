import { type CardPaymentModel, hasHttpStatus, ordersRepository, wasRefused } from '@brivel/api';
import { device } from '@brivel/device';
import { submitCannabisComplianceAfterPayment } from '@brivel/regulator';
import { plainCents } from '@brivel/sale-rules';
import { getStripeOfflineReconcileService, type StripeOfflinePayment } from '../reconcile';
import type { CardByHand } from '../reconcile/reconcile-service';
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

interface CardOfReader extends ApprovedCard {
  readonly gatewayLabel: string;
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

async function bringTicketToOrder({ bootstrap, ticket }: ApprovedCard, orderId: number, taken: StripeOfflinePayment) {
  if (taken.rewardTaken) return;
  const context = syncSavedTicketContext(orderId, bootstrap, ticket);
  await unlessRefused(context, `Order #${orderId} may lack its latest guest, table or answers.`);
  const reward = reserveAndCommitLoyaltyRedemption(orderId, bootstrap, ticket);
  await unlessRefused(reward, `The reward on order #${orderId} cost the guest no points.`);
  taken.rewardTaken = true;
}

/** Never fails. */
async function finishSale({ bootstrap, ticket }: ApprovedCard, order: PaymentOrder): Promise<void> {
  await earnLoyaltyForOrder(bootstrap, ticket, order.orderId);
  await submitCannabisComplianceAfterPayment(complianceSubmission(order));
}

/** Records approved cards. "Retry recording" goes on where the last try stopped. */
export function createCardRecording(reconcileService = getStripeOfflineReconcileService) {
  function recordByHand(
    card: ApprovedCard,
    order: { readonly orderId: number | null; readonly payload: PaymentOrder['payload'] },
    mode: CardPaymentMode,
    steps: (byHand: CardByHand) => Promise<void>,
  ): Promise<void> {
    const { orderId, payload } = order;
    const charge = { mode, orderId, storeId: payload.storeId, totalCents: plainCents(payload.totalAmount) };
    return reconcileService().recordByHand(takenPayment(charge, card.paymentIntentId), steps);
  }

  async function recordOnOrder(card: ApprovedCard, order: PaymentOrder, mode: CardPaymentMode, send: SendCard) {
    await recordByHand(card, order, mode, async (byHand) => {
      await bringTicketToOrder(card, order.orderId, byHand.card);
      await byHand.send(send);
    });
    await finishSale(card, order);
  }

  /** The service makes the order together with its payment. */
  async function recordWithNewOrder(card: CardOfReader, payload: PaymentOrder['payload']): Promise<CheckoutResult> {
    const { paymentIntentId, gatewayLabel } = card;
    let orderId = 0;
    await recordByHand(card, { orderId: null, payload }, 'card_present', async (byHand) => {
      await byHand.send(async (key) => {
        const made = await ordersRepository.createCardReaderCheckout(gatewayLabel, paymentIntentId, payload, key);
        byHand.card.orderId = made.orderId || null;
        return made;
      });
      orderId = byHand.card.orderId ?? 0;
      if (orderId) await bringTicketToOrder(card, orderId, byHand.card);
    });
    if (orderId) await finishSale(card, { orderId, payload });
    const message = 'Card-present checkout submitted to legacy backend.';
    return { orderId, paymentIntentId, status: 'payment_ready', message };
  }

  async function submitCardPresentCheckout(card: CardOfReader): Promise<CheckoutResult> {
    const { bootstrap, ticket, paymentIntentId } = card;
    const payload = buildCashierCheckoutPayload(bootstrap, ticket);
    const orderId = ticket.latestOrderId;
    if (!orderId) return recordWithNewOrder(card, payload);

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
