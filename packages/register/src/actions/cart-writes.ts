import type { CartLineItem } from '@brivel/records';
import { productAllowsOrderType, repriceCannabisCart } from '@brivel/sale-rules';
import { toastMessage } from '@brivel/ui/messages';
import { offerTermsOf } from '../state/store-facts';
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

/** A product's sheet covers the register's own line. */
export function refuseInSheet({ setTicketError }: RestaurantPosActionContext, reason: string): void {
  setTicketError(reason);
  toastMessage.warningToastWith10Seconds(reason);
}

/** False, with the reason shown, for a cart with something that isn't sold under the ticket's order type. */
export function suitsOrderType(context: RestaurantPosActionContext, cart: CartLineItem[]): boolean {
  // The shelf leaves these out, but a past order, a recommendation or a deal leads past the shelf.
  const { orderTypeId, dineIn } = offerTermsOf(
    context.snapshotRef.current,
    context.ticketRef.current.selectedOrderTypeId,
  );
  const blocked = cart.find((line) => !productAllowsOrderType(line, orderTypeId, dineIn));
  if (blocked) refuseInSheet(context, `${blocked.name} is not sold under this order type.`);
  return !blocked;
}

/** The way in for a cart with new or changed products. False, with the reason shown, when it was refused. */
export function offerCart(context: RestaurantPosActionContext, cart: CartLineItem[]): boolean {
  if (!suitsOrderType(context, cart)) return false;
  const sellable = sellableCart(context, cart);
  return sellable !== null && writeCart(context, sellable);
}
