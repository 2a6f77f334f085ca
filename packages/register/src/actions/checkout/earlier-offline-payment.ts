import { cashSaleIdOf, offlinePaymentOf } from '@brivel/offline';
import { getDisplayError } from '../../display-error';
import { createPostSaveTicket } from '../../ticket';
import type { RestaurantPosActionContext } from '../action-context.types';
import { OFFLINE_CARD_UNRESOLVED } from '../order/order-in-hand';
import { replaceTicket } from '../order/replace-ticket';

/**
 * Fails for a ticket that a ledger may upload as a sale of its own: paid another way too, or saved for a later
 * payment, it would be booked twice. A ticket stays on the register when its cash is confirmed in "Device work", and ends here.
 */
export async function refuseIfPaidOffline(context: RestaurantPosActionContext): Promise<void> {
  const { ticketRef, snapshotRef } = context;
  const { clientOrderKey } = ticketRef.current;
  // A ledger that can't be read must not stop every sale that the service could take.
  const payment = await offlinePaymentOf(clientOrderKey).catch(() => null);
  if (payment === 'unconfirmed') {
    const saleId = cashSaleIdOf(clientOrderKey);
    throw new Error(`Cash confirmation is pending for ${saleId}. Review device work before another payment.`);
  }
  if (payment === null || ticketRef.current.clientOrderKey !== clientOrderKey) return;
  replaceTicket(context, snapshotRef.current, createPostSaveTicket(ticketRef.current, snapshotRef.current));
  // The ledger keeps the ticket. Left here it would block the register, since clearing takes an admin and a connection.
  if (payment === 'unresolved') throw new Error(`${OFFLINE_CARD_UNRESOLVED} The cart has been cleared.`);
  throw new Error(
    'This ticket was already paid on this device, so the cart has been cleared. Do not charge it again. If anything was added since, ring it up.',
  );
}

/** The same for a step that shows no failure once its ticket has been replaced, as it may have been here. */
export async function wasPaidOffline(context: RestaurantPosActionContext): Promise<boolean> {
  try {
    await refuseIfPaidOffline(context);
    return false;
  } catch (refusal) {
    context.setTicketError(getDisplayError(refusal));
    return true;
  }
}
