import type { CartLineItem } from '@brivel/records';
import { repriceCannabisCart } from '@brivel/sale-rules';
import type { TicketPatch } from '../ticket';
import type { RestaurantPosActionContext } from './action-context.types';

/** False, with the reason shown, when the ticket stays as it was: the regulator is checking its order. */
export function writeSale({ changeTicket, setTicketError }: RestaurantPosActionContext, patch: TicketPatch): boolean {
  const { checkoutStatus, checkoutError } = changeTicket(patch);
  if (checkoutStatus !== 'error') return true;
  setTicketError(checkoutError);
  return false;
}

/** As `writeSale`. The cart also stays before there is a store, whose own ticket will take its place. */
export function writeCart(context: RestaurantPosActionContext, cart: CartLineItem[], alongside?: TicketPatch): boolean {
  if (!context.snapshotRef.current) {
    context.setTicketError('Nothing can be rung up before the store is loaded.');
    return false;
  }
  return writeSale(context, { ...alongside, cart });
}

/** The cart at the prices of the ticket's sale mode. Null, with the reason shown, when stock or a limit forbids it. */
export function sellableCart(context: RestaurantPosActionContext, cart: CartLineItem[]): CartLineItem[] | null {
  const priced = repriceCannabisCart(cart, context.ticketRef.current.cannabisSaleMode);
  return context.validateCannabisCartChange(priced) ? priced : null;
}

/** The way in for a cart with new or changed products. False, with the reason shown, when it was refused. */
export function offerCart(context: RestaurantPosActionContext, cart: CartLineItem[]): boolean {
  const sellable = sellableCart(context, cart);
  return sellable !== null && writeCart(context, sellable);
}
