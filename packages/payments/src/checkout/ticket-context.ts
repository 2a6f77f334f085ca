import { ordersRepository } from '@brivel/api';
import { statedNumber } from '@brivel/core/values';
import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import { buildCheckoutDataList } from '../ticket';

/** Puts on the order what a save doesn't carry reliably: order type, checkout answers, table and guest. */
export async function syncSavedTicketContext(
  orderId: number,
  snapshot: BootstrapSnapshot,
  ticket: RestaurantPosTicket,
): Promise<void> {
  const table = snapshot.storeContext?.tables.find(({ id }) => id === ticket.selectedTableId);
  const tableNumber = statedNumber(table?.label);
  const guestId = ticket.anonymousGuest ? null : ticket.selectedGuest?.id;

  if (ticket.selectedOrderTypeId != null) await ordersRepository.updateOrderType(orderId, ticket.selectedOrderTypeId);
  await ordersRepository.updateOrderCheckoutData(orderId, buildCheckoutDataList(ticket, table?.label));
  if (tableNumber !== null) await ordersRepository.updateTableNumber(orderId, tableNumber);
  if (guestId) await ordersRepository.updateGuest(orderId, guestId);
}
