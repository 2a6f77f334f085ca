import { ApiHttpError, brivelApi, hasHttpStatus, wasCarriedOut, wasRefused } from '@brivel/api';
import { captureOfflineOwner, tell } from '@brivel/core';
import { asRecord, errorMessage } from '@brivel/core/values';
import { isCoveredBy, isCoveredByCashAlone, isPaidInPart, owesMoreThan } from '../balance';
import { centsText } from '../money-text';
import { LookAgainError } from '../orders/shown-order';
import { forgetAttempt } from '../terminal/reader-attempts';
import { cardMoves, isInDoubt, recordingKey, type StripeOfflinePayment } from './card-record';
import type { PaymentList } from './payment-list';

/** Sends a card to its order. The key is the same for every send, whoever makes it. */
export type SendCard = (idempotencyKey: string) => Promise<unknown>;

/** After a failure that leaves open whether this send or an earlier one was applied. */
async function hasOrderIt({ orderId }: StripeOfflinePayment, wasInDoubt: boolean, failure: unknown): Promise<boolean> {
  if (wasCarriedOut(failure)) return true;
  // Without an answer the next send, under the same key, tells more than a look at the order.
  const isOpen = failure instanceof ApiHttpError && (wasInDoubt || !wasRefused(failure));
  return isOpen && orderId !== null && (await isCoveredBy('card', orderId).catch(() => false));
}

/** Typed cards are recorded as a part of their order. */
const isTyped = ({ metadata }: StripeOfflinePayment) => metadata.brivel_terminal_mode === 'manual_card';

/**
 * Another station can raise an order until its card is recorded. The service then takes a reader's card only at the old
 * total. Booked as a part of the new one, it would be there twice once an earlier send arrives late.
 */
async function inOwnWords(card: StripeOfflinePayment, refusal: ApiHttpError): Promise<ApiHttpError> {
  const { orderId, amountCents } = card;
  if (!orderId || isTyped(card) || !(await owesMoreThan(orderId, amountCents).catch(() => false))) return refusal;
  return refusal.withMessage(
    `Order #${orderId} was raised after its card had paid ${centsText(amountCents)}. Change it back to that total, and it takes the payment.`,
  );
}

/**
 * A part doesn't close its order, so this does. Answers why one that owes more stays open; after any other failure the
 * same payment is sent again.
 */
async function closeOrder(card: StripeOfflinePayment, takenBy?: Record<string, string>): Promise<string | undefined> {
  const { orderId } = card;
  if (!orderId || !isTyped(card)) return undefined;
  try {
    await brivelApi.orders.markOrderAsPaid(orderId, takenBy);
    return undefined;
  } catch (failure) {
    if (!wasRefused(failure) || !(await isPaidInPart(orderId).catch(() => false))) throw failure;
    return `Order #${orderId} has this payment, but owes more by now. Take the rest under Orders.`;
  }
}

function assertClosed({ reason }: StripeOfflinePayment): void {
  if (reason) throw new LookAgainError(reason);
}

/** Another station may take cash while the card is charged, and nobody would notice. `reply` is the order, or holds it. */
function tellIfPaidTwice({ orderId, amountCents }: StripeOfflinePayment, reply: unknown): void {
  const { order = reply } = asRecord(reply);
  if (!isCoveredByCashAlone(asRecord(order))) return;
  const message = `It was paid in cash while its card was charged. Refund the card's ${centsText(amountCents)} in Stripe: the order doesn't list it.`;
  void tell(`Order #${orderId} was paid twice`, message);
}

/**
 * The only place from which a card gets onto its order. Fails unless the order has it and is paid, and can then be called
 * again: one that is there is never sent again. A `LookAgainError` says that it is there, and the order still open.
 */
export async function recordOnOrder(
  list: PaymentList,
  card: StripeOfflinePayment,
  send: SendCard,
  takenBy?: Record<string, string>,
): Promise<void> {
  if (card.status === 'reconciled') return assertClosed(card);
  const owner = captureOfflineOwner();
  const wasInDoubt = isInDoubt(card);
  const { status, reason } = card;
  const putBack = () => Object.assign(card, { status, reason });

  // Before it is sent: after a kill nobody else knows that it was.
  cardMoves.doubt(card);
  await list.save();
  if (!owner.isCurrent()) putBack();
  owner.assertCurrent();

  let reply: unknown;
  try {
    reply = await send(recordingKey(card));
  } catch (error) {
    const failure = wasRefused(error) ? await inOwnWords(card, error) : error;
    // An expired session refuses this send, and says nothing of the card.
    if (hasHttpStatus(failure, 401)) putBack();
    else if (wasRefused(failure)) cardMoves.refuse(card, errorMessage(failure, 'The service refused the payment.'));
    if (!(await hasOrderIt(card, wasInDoubt, failure))) {
      await list.save();
      throw failure;
    }
  }
  cardMoves.record(card, await closeOrder(card, takenBy));
  await list.save();
  tellIfPaidTwice(card, reply);
  await forgetAttempt(card.localPaymentIntentId);
  assertClosed(card);
}
