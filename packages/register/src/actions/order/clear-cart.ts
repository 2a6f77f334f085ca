import { brivelApi, ordersRepository } from '@brivel/api';
import { askToConfirm, sessionMayDeleteOrders } from '@brivel/core';
import { isPositiveId } from '@brivel/core/values';
import { confirmOrderDeletion, findSentOrderId } from '@brivel/payments';
import { isHeldAtState } from '@brivel/regulator';
import { getDisplayError } from '../../display-error';
import { isCannabisStore, storeIdOf } from '../../state/store-facts';
import { createPostClearCartTicket, isHeldByRegulator, resolveOrderIdForClearCart } from '../../ticket';
import { heldOrderRefusal } from '../../ticket/next-ticket';
import type { RestaurantPosActionContext } from '../action-context.types';
import { holdOpenSale } from './order-in-hand';
import { replaceTicket } from './replace-ticket';

function confirmClear(): Promise<boolean> {
  return askToConfirm({
    title: 'Clear cart?',
    message: 'Are you sure you want to remove all items from the cart and clear the selected guest?',
    confirm: 'Clear cart',
    destructive: true,
  });
}

/** Empties the ticket, after deleting the order that the service has of it. */
export async function clearCart(context: RestaurantPosActionContext): Promise<void> {
  const { ticketRef, setTicketError, awaitCurrentAutosendMutation } = context;
  const ticket = ticketRef.current;
  const snapshot = context.snapshotRef.current;
  if (isHeldByRegulator(ticket)) return setTicketError(heldOrderRefusal(ticket.latestOrderId, 'clearing'));
  if (ticket.cart.length === 0) return;

  // The sale may be paid, here or at another station, while a question stands open. Its order must then stay.
  const isOpen = holdOpenSale(context);
  const needsAdmin = !sessionMayDeleteOrders();
  if (needsAdmin && !(await context.ensureAdminPin())) return;
  if (!isOpen() || !(await confirmClear()) || !isOpen()) return;
  // A deleted order must not be paid, nor a paid one deleted.
  const release = context.orderMutationInFlightRef.take();
  if (!release) return;

  // Also while the kitchen's send ends: what was rung up meanwhile would be cleared with the rest.
  const endLoading = context.showLoading();
  let keptNote = '';
  try {
    context.cancelAutosendInFlight();
    let orderId = await resolveOrderIdForClearCart(ticket.latestOrderId, ticketRef, awaitCurrentAutosendMutation);
    // A send that was waiting for that one has started meanwhile, and must not reach a deleted order.
    await awaitCurrentAutosendMutation();
    if (!isOpen()) return;
    const storeId = storeIdOf(snapshot);
    if (orderId === null && storeId !== null && context.networkOnline) {
      orderId = await findSentOrderId(storeId, ticket.clientOrderKey);
      if (!isOpen()) return;
    }

    // Any other id is this device's own, and its ledger keeps the record.
    if (isPositiveId(orderId)) {
      if (!context.networkOnline) {
        return setTicketError(
          'Reconnect to clear a ticket that is already saved to the server. Offline deletion is not supported yet.',
        );
      }
      const mayDelete = await confirmOrderDeletion(orderId, ticket.clientOrderKey);
      // It may have been dispensed under Orders or at another station. The state would then hold a sale without an order.
      // The register must not wait for it: only an admin can void that sale.
      const isHeld = mayDelete && isCannabisStore(snapshot) && (await isHeldAtState(orderId, { isDeletion: true }));
      if (!isOpen()) return;
      if (isHeld) keptNote = ` The state may hold the sale of order #${orderId}. Reconcile it under Orders.`;
      // The repository would refuse the cashier what the admin has just allowed.
      else if (mayDelete) await (needsAdmin ? brivelApi.orders : ordersRepository).deleteOrder(orderId);
      if (!isOpen()) return;
    }
    replaceTicket(context, snapshot, createPostClearCartTicket(ticket, snapshot));
    context.showReady(`Cart cleared.${keptNote}`);
  } catch (error) {
    if (isOpen()) setTicketError(getDisplayError(error));
  } finally {
    endLoading();
    release();
  }
}
