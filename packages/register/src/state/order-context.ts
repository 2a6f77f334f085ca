import { ordersRepository } from '@brivel/api';
import { restoreOrderGuest } from '@brivel/cannabis';
import { orderContextRepository } from '@brivel/catalog';
import { isPositiveId, positiveIdOf, statedNumber } from '@brivel/core/values';
import { checkoutRepository } from '@brivel/payments';
import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import { isHeldAtState } from '@brivel/regulator';
import { cannabisSaleMode } from '@brivel/sale-rules';
import type { RegisterServices } from '../actions/action-context.types';
import { checkoutFormFor, resolveSelectedTableLabel } from '../ticket';
import type { Holdings } from './holdings';
import { isCannabisStore } from './store-facts';

async function syncWithoutCheckoutData(orderId: number, snapshot: BootstrapSnapshot, ticket: RestaurantPosTicket) {
  const tableNumber = statedNumber(resolveSelectedTableLabel(snapshot, ticket.selectedTableId));
  if (ticket.selectedOrderTypeId !== null) await ordersRepository.updateOrderType(orderId, ticket.selectedOrderTypeId);
  if (tableNumber !== null) await ordersRepository.updateTableNumber(orderId, tableNumber);
  if (ticket.selectedGuest?.id) await ordersRepository.updateGuest(orderId, ticket.selectedGuest.id);
}

/**
 * At its old prices and taxes, a dispensary's order would sell to an adult as to a patient, or the other way round. It
 * gets such a guest with the ticket's lines, when that is saved or charged. What the state holds is sold to nobody else.
 */
async function whenGuestGoes(orderId: number, ticket: RestaurantPosTicket): Promise<'now' | 'later' | 'already'> {
  const [order, isHeld] = await Promise.all([ordersRepository.getAdminOrder(orderId), isHeldAtState(orderId)]);
  const { medical, selectedGuest } = restoreOrderGuest(order);
  if (isHeld) return positiveIdOf(selectedGuest?.id) === ticket.selectedGuest?.id ? 'already' : 'later';
  return medical === (cannabisSaleMode(ticket) === 'MEDICAL') ? 'now' : 'later';
}

/** The ticket's order type, form, table and guest, to and from the service. */
export function createOrderContext(
  register: Holdings,
  isTokenConfigured: () => boolean,
): Pick<RegisterServices, 'loadCheckoutFields' | 'syncSavedTicketContext'> {
  const { snapshotRef, ticketRef, changeTicket } = register;

  return {
    async loadCheckoutFields(selectedOrderTypeId) {
      if (selectedOrderTypeId === null) return void changeTicket({ checkoutFields: [], checkoutFieldValues: {} });
      const fields = await orderContextRepository.getCheckoutFields(selectedOrderTypeId);
      const form = checkoutFormFor(snapshotRef.current, { ...ticketRef.current, selectedOrderTypeId }, fields);
      changeTicket({ selectedOrderTypeId, ...form });
    },

    async syncSavedTicketContext(ticket, message, { includeCheckoutData = true, note = '' } = {}) {
      const snapshot = snapshotRef.current;
      const orderId = ticket.latestOrderId;
      // An id below 1 is the device's own, and names no order of the service.
      if (!isTokenConfigured() || !snapshot?.storeContext || !isPositiveId(orderId)) return register.setStatus('ready');
      const sync = includeCheckoutData ? checkoutRepository.syncSavedTicketContext : syncWithoutCheckoutData;
      const isAsked = isCannabisStore(snapshot) && ticket.selectedGuest;
      const guestGoes = isAsked ? await whenGuestGoes(orderId, ticket) : 'now';
      await sync(orderId, snapshot, guestGoes === 'now' ? ticket : { ...ticket, selectedGuest: null });
      const later = `Order #${orderId} gets this guest when you save or charge the ticket.`;
      register.showReady((guestGoes === 'later' ? later : message) + note);
    },
  };
}
