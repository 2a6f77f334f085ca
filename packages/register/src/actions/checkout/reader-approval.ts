/*
 * Ends a sale whose card the reader has accepted. The id of the order, where the payment is held
 * and whether it is already verified decide between finishing at once, queueing it for
 * reconciliation, recording it with the service, or holding a delivery back. The order of these
 * checks matters, as each one relies on the cases that returned before it. The ticket, snapshot
 * and order id are read once at the start, and the finishing steps work on those.
 */
import { connectivityStore, supportsTapToPay } from '@brivel/core';
import { device } from '@brivel/device';
import { isNativeOfflineCardId } from '@brivel/offline';
import {
  calculateMobileTicketDraft,
  checkoutRepository,
  getStripeOfflineReconcileService,
  isNativeDeliveryTicket,
  takenPayment,
  type TerminalMode,
} from '@brivel/payments';
import { plainCents } from '@brivel/sale-rules';
import { toastMessage } from '@brivel/ui/messages';
import { offlineKitchenNotice } from '../../kitchen/kitchen-ticket-setup';
import { storeIdOf } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import { recordSuccessfulCardPayment } from './complete-card-sale';
import { completeSale, forOrder, recordCompletedSaleStock } from './completed-sale';
import { selectedOption } from './selected-option';

export interface ReaderApproval {
  readonly paymentId: string;
  /** The reader holds it, to upload later. */
  readonly storedOffline: boolean;
  /** The service has put it on the order already, as it does for Square. */
  readonly verified: boolean;
}

/**
 * A missing option, or one without the flag, counts as not supporting tap to pay.
 */
function readerMode(context: RestaurantPosActionContext): TerminalMode {
  return supportsTapToPay(selectedOption(context)?.supportsTapToPay === true) ? 'tap_to_pay' : 'card_present';
}

/**
 * Reads the ticket from the ref, so it has to run before the sale is completed. It doesn't wait
 * for the queue, and a failure there is only logged.
 */
function handToReconciliation(context: RestaurantPosActionContext, paymentId: string): void {
  const snapshot = context.snapshotRef.current;
  const ticket = context.ticketRef.current;
  const charge = {
    mode: readerMode(context),
    orderId: ticket.latestOrderId,
    storeId: storeIdOf(snapshot),
    totalCents: snapshot ? plainCents(calculateMobileTicketDraft(snapshot, ticket).total) : 0,
  };
  getStripeOfflineReconcileService()
    .enqueue(takenPayment(charge, paymentId))
    // The reader's sheet has noted the payment before it reported it.
    .catch((error: unknown) => device.log.warn('A stored card payment could not be queued again.', error));
}

/** Rejects when the payment is to be recorded now and could not be. */
export async function acceptReaderPayment(
  context: RestaurantPosActionContext,
  { paymentId, storedOffline, verified }: ReaderApproval,
): Promise<void> {
  const snapshot = context.snapshotRef.current;
  const ticket = context.ticketRef.current;
  const orderId = ticket.latestOrderId;

  // The shared ending for payments that need no further recording here. It uses the values
  // captured above, whatever the refs hold by then.
  function finish(message: string): void {
    completeSale(context, { snapshot, ticket, orderId }, paymentId);
    context.setTerminalPayment(null);
    context.showReady(message);
    context.schedulePostSaleReauth();
  }

  // Checked first: for a card kept in the device's own ledger, the two flags of the approval play
  // no part.
  if (isNativeOfflineCardId(orderId)) {
    finish(
      'Card accepted and saved on this device. Forwarding and server recording remain independently tracked in device recovery.',
    );
    // The reader's sheet has its own work to end, and doesn't wait for this.
    return void offlineKitchenNotice(snapshot?.businessType).then((notice) => {
      if (notice) toastMessage.warningToastWith15Seconds(notice);
    });
  }
  // The sale stays uncompleted on purpose, so that the ticket keeps its order and the warning
  // stands against it.
  if (storedOffline && !verified && isNativeDeliveryTicket(snapshot, ticket)) {
    context.setTerminalPayment(null);
    return context.setTicketError(
      'Delivery payment is awaiting online server confirmation. Do not retake payment or dispatch this order until it is reconciled.',
    );
  }
  if (storedOffline && !connectivityStore.isConnected()) {
    handToReconciliation(context, paymentId);
    return finish('Card payment stored offline on reader. It will sync when connectivity returns.');
  }
  // Reached by a payment made online, and by a stored one when the connection is back. A failure
  // to record passes on to the caller.
  if (!verified) return recordSuccessfulCardPayment(context, paymentId, readerMode(context));

  // From here on the payment is verified. Stock is recorded from the captured ticket before the
  // sale is completed.
  if (snapshot) recordCompletedSaleStock(context, { snapshot, ticket, orderId });
  finish(
    storedOffline
      ? 'Square payment is pending upload and server reconciliation.'
      : forOrder('Square payment verified', orderId),
  );
  // Not awaited, so loyalty points hold up neither the reader's sheet nor the next sale.
  if (snapshot && orderId) void checkoutRepository.earnLoyaltyForOrder(snapshot, ticket, orderId);
}
