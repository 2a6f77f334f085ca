import { ticketNotes } from '@brivel/core';
import { asRecord, positiveIdOf, trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { OrderBody } from '../domains';

const NEWEST = 'last_ticket_order';

/**
 * Keeps the order that the service has just made of a ticket, before the order is paid. The ticket's own draft is written a
 * moment later: a kill between the two would let the ticket be paid again where nobody can ask the service.
 */
export async function keepTicketOrder(payload: OrderBody, reply: unknown): Promise<void> {
  const clientOrderKey = trimmedText(asRecord(payload).clientOrderKey);
  const { id, orderId } = asRecord(reply);
  const order = { clientOrderKey, orderId: positiveIdOf(id ?? orderId ?? asRecord(payload).id) };
  if (!order.clientOrderKey || !order.orderId) return;
  // The order exists, so the sale goes on.
  await ticketNotes(NEWEST)
    .write(order)
    .catch((error: unknown) => device.log.warn("A ticket's order could not be kept.", error));
}

/** Whether the newest order that was made here is this ticket's. It needs no connection. */
export async function hasTicketOrder(clientOrderKey: string | null | undefined): Promise<boolean> {
  const newest = asRecord(
    await ticketNotes(NEWEST)
      .read()
      .catch(() => null),
  );
  return Boolean(clientOrderKey) && newest.clientOrderKey === clientOrderKey;
}
