import { CANNABIS_CHECKOUT_PENDING_MESSAGE } from '@brivel/api';
import { asRecord, isPositiveId, positiveIdOf } from '@brivel/core/values';
import { RLD_DISPENSE_UNCONFIRMED } from '@brivel/regulator';

/** The order that a failed checkout had reached. The ticket keeps it, so that the next try pays the same order. */
export const savedMobileCheckoutOrderId = (error: unknown): number | null =>
  positiveIdOf(asRecord(error).savedCheckoutOrderId);

/** The order whose outcome at the regulator is still open. Its cart must not change. */
export const rldCheckoutLockedOrderId = (error: unknown): number | null =>
  positiveIdOf(asRecord(error).rldCheckoutLockedOrderId);

export function taggedWithOrder(error: Error, orderId: number, locked: boolean): Error {
  return Object.assign(error, { savedCheckoutOrderId: orderId, rldCheckoutLockedOrderId: locked ? orderId : null });
}

/** Runs a step on an order that exists, and names that order in its failure. */
export async function withSavedMobileCheckout<Result>(orderId: number, step: () => Promise<Result>): Promise<Result> {
  try {
    return await step();
  } catch (cause) {
    const message = cause instanceof Error ? cause.message : 'Checkout could not complete.';
    const locked =
      rldCheckoutLockedOrderId(cause) === orderId ||
      message.includes(CANNABIS_CHECKOUT_PENDING_MESSAGE) ||
      message.includes(RLD_DISPENSE_UNCONFIRMED);
    throw taggedWithOrder(new Error(message, { cause }), orderId, locked);
  }
}

/** The first id that is given; null asks for a new order. One of an order kept only on this device is refused. */
export function resolvePaymentOrderId(...candidates: readonly unknown[]): number | null {
  const id = candidates.find((candidate) => candidate != null);
  if (id == null) return null;
  if (isPositiveId(id)) return id;
  throw new Error('The saved payment order is invalid. Refresh the ticket before taking payment.');
}
