import type { RestaurantPosTicket } from '@brivel/records';
import type { Cell } from '../cell';

/** The order that clearing the cart must delete. A kitchen send that is on its way may still be creating it. */
export async function resolveOrderIdForClearCart(
  knownOrderId: number | null | undefined,
  ticketRef: Readonly<Cell<Pick<RestaurantPosTicket, 'latestOrderId'>>>,
  awaitCurrentAutosendMutation: () => Promise<number | null | undefined>,
): Promise<number | null> {
  const sentOrderId = await awaitCurrentAutosendMutation();
  return ticketRef.current.latestOrderId ?? sentOrderId ?? knownOrderId ?? null;
}
