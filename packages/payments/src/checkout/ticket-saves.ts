import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import { createOrRecoverOrder, withSavedMobileCheckout } from '../orders';
import { buildCouponTicketPayload, buildSavedRunningTicketPayload } from '../ticket';
import type { CheckoutResult } from './checkout.types';
import { syncSavedTicketContext } from './ticket-context';

const saved = (orderId: number, message: string): CheckoutResult => ({
  orderId,
  paymentIntentId: null,
  status: 'saved',
  message,
});

/** Saves the ticket for later and for the kitchen. */
export async function saveRunningTicket(
  snapshot: BootstrapSnapshot,
  ticket: RestaurantPosTicket,
): Promise<CheckoutResult> {
  const payload = buildSavedRunningTicketPayload(snapshot, ticket);
  const { orderId, recovered } = await createOrRecoverOrder(payload, ticket.latestOrderId, true);
  if (recovered?.paid) throw new Error(`Order #${orderId} was already paid. Refresh before saving again.`);

  await withSavedMobileCheckout(orderId, () => syncSavedTicketContext(orderId, snapshot, ticket));
  const verb = ticket.latestOrderId === null ? 'saved' : 'updated';
  return saved(orderId, `Pending order #${orderId} ${verb} through the save route.`);
}

/** A coupon lives on an order, so the ticket needs one first. The kitchen doesn't see it. */
export async function saveCouponTicket(
  snapshot: BootstrapSnapshot,
  ticket: RestaurantPosTicket,
): Promise<CheckoutResult> {
  const payload = buildCouponTicketPayload(snapshot, ticket);
  const { orderId, recovered } = await createOrRecoverOrder(payload, ticket.latestOrderId, true);
  if (recovered?.paid) throw new Error(`Order #${orderId} was already paid. Refresh before applying a coupon.`);

  await withSavedMobileCheckout(orderId, () => syncSavedTicketContext(orderId, snapshot, ticket));
  return saved(orderId, `Ticket #${orderId} saved for the coupon.`);
}
