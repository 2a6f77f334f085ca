import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import { isSamePage } from '../../products/product-loader';
import type { RestaurantPosActionContext } from '../action-context.types';

type TicketHolder = Pick<
  RestaurantPosActionContext,
  | 'ticketRef'
  | 'setTicket'
  | 'setChargeStep'
  | 'setGuestResults'
  | 'loadProductsForTicket'
  | 'resetKdsAutosendState'
  | 'flushPersistCartDraftTimer'
  | 'clearPersistedCartDraftForSnapshot'
>;

/**
 * The old ticket's draft goes with it, so that a restart doesn't bring it back, and so does what was searched for. So
 * does the sheet that asked for its money, which would offer the empty ticket as a free order.
 */
export function replaceTicket(
  register: TicketHolder,
  snapshot: BootstrapSnapshot | null,
  fresh: RestaurantPosTicket,
): void {
  const previous = register.ticketRef.current;
  register.resetKdsAutosendState();
  register.flushPersistCartDraftTimer();
  void register.clearPersistedCartDraftForSnapshot(snapshot);
  register.setTicket(fresh);
  register.setChargeStep(null);
  register.setGuestResults([]);
  // The shelf goes back to the tab's first page. One that can't be read stays as it is until the next tap on a tab.
  if (!isSamePage(previous, fresh)) register.loadProductsForTicket(fresh).catch(() => undefined);
}
