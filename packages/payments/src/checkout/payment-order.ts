import type { BootstrapSnapshot, CashierCheckoutPayload, RestaurantPosTicket } from '@brivel/records';
import { type CannabisComplianceSubmission, submitCannabisComplianceBeforePayment } from '@brivel/regulator';
import { validateSavedMobileCheckout } from '../balance';
import { createOrRecoverOrder, resolvePaymentOrderId, withSavedMobileCheckout } from '../orders';
import { buildCashierCheckoutPayload } from '../ticket';
import { syncSavedTicketContext } from './ticket-context';

export interface PaymentOrder {
  readonly payload: CashierCheckoutPayload;
  readonly orderId: number;
}

export const complianceSubmission = ({ orderId, payload }: PaymentOrder): CannabisComplianceSubmission => ({
  orderId,
  storeId: payload.storeId,
  checkoutPayload: payload,
});

export const alreadyPaid = (orderId: number) =>
  new Error(`Order #${orderId} was already paid. Refresh before taking another payment.`);

export async function openPaymentOrder(snapshot: BootstrapSnapshot, ticket: RestaurantPosTicket) {
  const payload = buildCashierCheckoutPayload(snapshot, ticket);
  return createOrRecoverOrder(payload, resolvePaymentOrderId(ticket.latestOrderId), false);
}

/** Afterwards the order exists, owes exactly the ticket's total and, unless told not to, is dispensed. */
export async function ensureOrderForPayment(
  snapshot: BootstrapSnapshot,
  ticket: RestaurantPosTicket,
  dispense = true,
): Promise<PaymentOrder> {
  const order = await openPaymentOrder(snapshot, ticket);
  const { payload, orderId } = order;
  if (order.recovered?.paid) throw alreadyPaid(orderId);

  await withSavedMobileCheckout(orderId, async () => {
    await syncSavedTicketContext(orderId, snapshot, ticket);
    await validateSavedMobileCheckout(orderId, payload.totalAmount);
    if (dispense && !order.reusedCompliance) await submitCannabisComplianceBeforePayment(complianceSubmission(order));
  });
  return { payload, orderId };
}
