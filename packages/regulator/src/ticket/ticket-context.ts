import type { CannabisTicketContext } from '@brivel/records';

/**
 * Gives the reader of a ticket's cannabis view. It answers the same record until one of the four values changes, so
 * that a note or a tip asks for no new quote.
 */
export function createCannabisTicketContext(): (ticket: CannabisTicketContext) => CannabisTicketContext {
  let last: CannabisTicketContext | null = null;
  return ({ cart, selectedGuest, cannabisSaleMode, cannabisRoomType }) => {
    if (
      last?.cart !== cart ||
      last.selectedGuest !== selectedGuest ||
      last.cannabisSaleMode !== cannabisSaleMode ||
      last.cannabisRoomType !== cannabisRoomType
    )
      last = { cart, selectedGuest, cannabisSaleMode, cannabisRoomType };
    return last;
  };
}
