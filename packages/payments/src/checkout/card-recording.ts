import { ordersRepository, type RequestBody, wasRefused } from '@brivel/api';
import { device } from '@brivel/device';
import { submitCannabisComplianceAfterPayment } from '@brivel/regulator';
import { isCoveredBy } from '../balance';
import { getStripeOfflineReconcileService } from '../reconcile';
import type { QueueOutcome } from '../reconcile/reconcile-service';
import { buildCashierCheckoutPayload } from '../ticket';
import { cardPaymentModel } from './card-payment-model';
import type { CheckoutRequest, CheckoutResult } from './checkout.types';
import { earnLoyaltyForOrder, reserveAndCommitLoyaltyRedemption } from './loyalty';
import { complianceSubmission, type PaymentOrder } from './payment-order';
import { syncSavedTicketContext } from './ticket-context';

export interface ApprovedCard extends CheckoutRequest {
  readonly paymentIntentId: string;
}

/** How far the recording of one approved card has come. */
interface Progress {
  rewardTaken: boolean;
  isRecorded: boolean;
  /** The idempotency key of a payment request that failed, and may have been applied all the same. */
  doubtfulKey: string | null;
}

function progressOf(begun: Map<string, Progress>, key: string): Progress {
  const progress = begun.get(key) ?? { rewardTaken: false, isRecorded: false, doubtfulKey: null };
  begun.set(key, progress);
  return progress;
}

/** An earlier request, of this sheet or of the queue, may have been applied though it failed. The order tells. */
async function settleDoubt(progress: Progress, fromQueue: QueueOutcome, orderId: number): Promise<void> {
  if (progress.doubtfulKey || fromQueue === 'failed') progress.isRecorded ||= await isCoveredBy('card', orderId);
}

interface PaymentRequests {
  readonly record?: (idempotencyKey: string) => Promise<unknown>;
  readonly markPaid?: () => Promise<unknown>;
}

/** A request in doubt may still be on its way, so its repeat goes under the same key. */
async function sendPayment(progress: Progress, record: PaymentRequests['record']): Promise<void> {
  const earlierKey = progress.doubtfulKey;
  const key = earlierKey ?? device.randomUUID();
  try {
    await record?.(key);
    progress.isRecorded = true;
  } catch (error) {
    progress.doubtfulKey = wasRefused(error) ? earlierKey : key;
    throw error;
  }
}

/** Records approved cards. "Retry recording" goes on where the last try stopped, and so never records a card twice. */
export function createCardRecording(reconcileService = getStripeOfflineReconcileService) {
  const unfinished = new Map<string, Progress>();

  async function recordOnOrder(card: ApprovedCard, order: PaymentOrder, { record, markPaid }: PaymentRequests) {
    const { bootstrap, ticket } = card;
    const { orderId } = order;
    const key = `${orderId}:${card.paymentIntentId}`;
    const progress = progressOf(unfinished, key);

    await reconcileService().recordByHand(card.paymentIntentId, async (fromQueue) => {
      await settleDoubt(progress, fromQueue, orderId);
      if (!progress.isRecorded) {
        await syncSavedTicketContext(orderId, bootstrap, ticket);
        if (!progress.rewardTaken) await reserveAndCommitLoyaltyRedemption(orderId, bootstrap, ticket);
        progress.rewardTaken = true;
        if (fromQueue !== 'recorded') await sendPayment(progress, record);
      }
      await markPaid?.();
    });
    // Neither of these two fails, so an order that was marked paid is never marked again.
    await earnLoyaltyForOrder(bootstrap, ticket, orderId);
    await submitCannabisComplianceAfterPayment(complianceSubmission(order));
    unfinished.delete(key);
  }

  /** Orders that the service made together with their payment, by PaymentIntent, while their last steps are open. */
  const madeWithPayment = new Map<string, CheckoutResult>();

  async function submitCardPresentCheckout(
    card: ApprovedCard & { readonly gatewayLabel: string },
  ): Promise<CheckoutResult> {
    const { bootstrap, ticket, paymentIntentId, gatewayLabel } = card;
    const payload = buildCashierCheckoutPayload(bootstrap, ticket);
    const orderId = ticket.latestOrderId;
    if (orderId) {
      const record = (key: string) =>
        ordersRepository.createCardPayment(orderId, paymentIntentId, cardPaymentModel(payload), key);
      await recordOnOrder(card, { payload, orderId }, { record });
      const message = 'Saved order card payment submitted through the payment intent route.';
      return { orderId, paymentIntentId, status: 'payment_ready', message };
    }

    const result =
      madeWithPayment.get(paymentIntentId) ??
      (await ordersRepository.createCardReaderCheckout(gatewayLabel, paymentIntentId, payload));
    madeWithPayment.set(paymentIntentId, result);
    if (result.orderId) await recordOnOrder(card, { payload, orderId: result.orderId }, {});
    madeWithPayment.delete(paymentIntentId);
    return result;
  }

  async function submitManualCardCheckout(card: ApprovedCard): Promise<CheckoutResult> {
    const { bootstrap, ticket, paymentIntentId } = card;
    const payload = buildCashierCheckoutPayload(bootstrap, ticket);
    const orderId = ticket.latestOrderId;
    if (!orderId) throw new Error('Order is missing for manual card payment.');

    const record = (key: string) =>
      ordersRepository.createPartialManualCardPayment(orderId, cardPaymentModel(payload, paymentIntentId), key);
    const markPaid = () => ordersRepository.markOrderAsPaid(orderId);
    await recordOnOrder(card, { payload, orderId }, { record, markPaid });
    return { orderId, paymentIntentId, status: 'paid', message: 'Manual card payment recorded.' };
  }

  return { submitCardPresentCheckout, submitManualCardCheckout };
}

/** The same care for a card that pays the balance of a saved order, which has no ticket behind it. */
export function createSavedOrderCardRecording(reconcileService = getStripeOfflineReconcileService) {
  const begun = new Map<string, Progress>();

  return (orderId: number, paymentIntentId: string, payment: RequestBody): Promise<void> =>
    reconcileService().recordByHand(paymentIntentId, async (fromQueue) => {
      const progress = progressOf(begun, paymentIntentId);
      await settleDoubt(progress, fromQueue, orderId);
      if (progress.isRecorded || fromQueue === 'recorded') return;
      await sendPayment(progress, (key) => ordersRepository.createCardPayment(orderId, paymentIntentId, payment, key));
    });
}
