import { captureOfflineOwner } from '@brivel/core';
import type { RestaurantPosTicket } from '@brivel/records';
import type { RestaurantPosActionContext } from '../action-context.types';

export const OFFLINE_CARD_UNRESOLVED =
  'This offline card attempt is preserved for review. Do not take another payment until its original reader outcome is resolved.';

/** Answers whether the register is still open for the same owner, with the same sale on it. */
export function holdOpenSale({ ticketRef, isProducerCurrent }: RestaurantPosActionContext): () => boolean {
  const owner = captureOfflineOwner();
  const { clientOrderKey } = ticketRef.current;
  return () => owner.isCurrent() && isProducerCurrent() && ticketRef.current.clientOrderKey === clientOrderKey;
}

/** The ticket as its order is made: a dispensary's names the purchase-limit quote that the register holds for it. */
export function underQuote(context: RestaurantPosActionContext, ticket: RestaurantPosTicket): RestaurantPosTicket {
  const quote = context.cannabisCompliance?.quote;
  return quote ? { ...ticket, cannabisQuoteId: quote.quoteId, cannabisCartHash: quote.cartHash } : ticket;
}

/** Otherwise the kitchen's send and this caller could each create the order, or a late send could land on a paid one. */
export async function takeOrderFromAutosend(context: RestaurantPosActionContext): Promise<void> {
  context.releaseKdsAutosendOwnership();
  await context.awaitCurrentAutosendMutation();
  // The send that just ended has claimed its order again.
  context.releaseKdsAutosendOwnership();
}

/**
 * For the holder of the order-mutation flag, before it lets go. After a dropped result a ticket that stayed "submitting"
 * could be neither charged nor saved, and nobody would ask whether its order is paid. Not "idle", which lets the
 * autosend write to that order.
 */
export function endSubmitting({ ticketRef, stampTicket }: RestaurantPosActionContext): void {
  if (ticketRef.current.checkoutStatus === 'submitting') stampTicket({ checkoutStatus: 'review' });
}
