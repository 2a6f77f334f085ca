import { ApiHttpError, hasHttpStatus, ordersRepository, wasCarriedOut, wasRefused } from '@brivel/api';
import { captureOfflineOwner } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { isCoveredBy, isPaidInPart, owesMoreThan } from '../balance';
import { OrderChangedError } from '../orders/shown-order';
import { forgetRecordedCard } from '../terminal/reader-attempts';
import { cardMoves, isBookedAsPart, isInDoubt, recordingKey, type StripeOfflinePayment } from './card-record';
import type { PaymentList } from './payment-list';
import { buildReconcileSubmitFn } from './submit-payment';

/** Sends a card to its order. The key is the same for every send, whoever makes it. */
export type SendCard = (idempotencyKey: string) => Promise<unknown>;

/** After a failure that leaves open whether this send or an earlier one was applied. */
async function hasOrderIt({ orderId }: StripeOfflinePayment, wasInDoubt: boolean, failure: unknown): Promise<boolean> {
  if (wasCarriedOut(failure)) return true;
  // Without an answer the next send, under the same key, tells more than a look at the order.
  const isOpen = failure instanceof ApiHttpError && (wasInDoubt || !wasRefused(failure));
  return isOpen && orderId !== null && (await isCoveredBy('card', orderId).catch(() => false));
}

/**
 * Another station can raise an order until its card is recorded. The service then refuses the card as the payment of the
 * whole, which it would be for good.
 */
async function paysOnlyPart(card: StripeOfflinePayment): Promise<boolean> {
  const { orderId, amountCents } = card;
  return !isBookedAsPart(card) && orderId !== null && owesMoreThan(orderId, amountCents).catch(() => false);
}

/**
 * A card that is recorded as a part of its order doesn't close it, so this does. Answers why one that owes more stays
 * open; after any other failure the same payment is sent again.
 */
async function closeOrder(card: StripeOfflinePayment): Promise<string | undefined> {
  const { orderId } = card;
  if (!orderId || !isBookedAsPart(card)) return undefined;
  try {
    await ordersRepository.markOrderAsPaid(orderId);
    return undefined;
  } catch (failure) {
    if (!wasRefused(failure) || !(await isPaidInPart(orderId).catch(() => false))) throw failure;
    return `Order #${orderId} has this payment, but owes more by now. Take the rest under Orders.`;
  }
}

function assertClosed({ reason }: StripeOfflinePayment): void {
  if (reason) throw new OrderChangedError(reason);
}

/**
 * The only place from which a card gets onto its order. Fails unless the order has it and is paid, and can then be called
 * again: one that is there is never sent again. An `OrderChangedError` says that it is there, and the order still open.
 */
export async function recordOnOrder(list: PaymentList, card: StripeOfflinePayment, send: SendCard): Promise<void> {
  if (card.status === 'reconciled') return assertClosed(card);
  const owner = captureOfflineOwner();
  const wasInDoubt = isInDoubt(card);
  const { status, reason } = card;
  const putBack = () => Object.assign(card, { status, reason });

  // Before it is sent: after a kill nobody else knows that it was.
  cardMoves.send(card);
  await list.save();
  if (!owner.isCurrent()) putBack();
  owner.assertCurrent();

  try {
    await (card.isPart ? buildReconcileSubmitFn()(card, recordingKey(card)) : send(recordingKey(card)));
  } catch (failure) {
    // An expired session refuses this send, and says nothing of the card.
    if (hasHttpStatus(failure, 401)) putBack();
    else if (wasRefused(failure)) cardMoves.refuse(card, errorMessage(failure, 'The service refused the payment.'));
    if (!(await hasOrderIt(card, wasInDoubt, failure))) {
      // An earlier send that is still on its way would be taken beside the part.
      if (wasRefused(failure) && !wasInDoubt && (await paysOnlyPart(card))) {
        card.isPart = true;
        return recordOnOrder(list, card, send);
      }
      await list.save();
      throw failure;
    }
  }
  cardMoves.record(card, await closeOrder(card));
  await list.save();
  await forgetRecordedCard(card.localPaymentIntentId);
  assertClosed(card);
}
