import { brivelApi } from '@brivel/api';
import { orderContextRepository } from '@brivel/catalog';
import { nativeEmailOfferGroupIsCurrent, type OfferResolver } from '@brivel/marketing';
import type { EmailOfferGroup, PosOrderType } from '@brivel/records';
import { isCannabisStore, storeIdOf } from '../../state/store-facts';
import { applyGuestProfileUpdateToTicket } from '../../ticket';
import type { RestaurantPosActionContext } from '../action-context.types';

/** With `configurationOnly` the service doesn't yet insist on an order type that the offer allows. */
export function offerResolver(orderTypeId: number | null, configurationOnly: boolean): OfferResolver {
  return (code, storeId, productId) =>
    brivelApi.marketing.resolvePersonalOffer(code, storeId, 'LOOKUP', orderTypeId, productId, configurationOnly);
}

export function orderTypesOf({ snapshotRef }: RestaurantPosActionContext): readonly PosOrderType[] {
  return snapshotRef.current?.storeContext?.orderTypes ?? [];
}

export function isCheckoutUnderWay(context: RestaurantPosActionContext): boolean {
  return context.orderMutationInFlightRef.isTaken() || context.cashConfirmation !== null;
}

/** An offer knows its guest by name and contact alone, and a dispensary sells to nobody without a licence on file. */
export async function completeOfferGuest(context: RestaurantPosActionContext): Promise<void> {
  const { snapshotRef, ticketRef } = context;
  const guest = ticketRef.current.selectedGuest;
  if (!guest || guest.rawGuest?.userOtherInfoModel || !isCannabisStore(snapshotRef.current)) return;
  // The special stands without it, and checkout tells what is missing.
  const profile = await orderContextRepository.getGuestById(guest.id).catch(() => null);
  if (!profile || isCheckoutUnderWay(context)) return;
  const ticket = applyGuestProfileUpdateToTicket(ticketRef.current, snapshotRef.current, profile);
  if (ticket && ticket.checkoutStatus !== 'error') context.setTicket(ticket);
}

/** The group is the open one, and the ticket is as it was when the group began. */
export function isGroupCurrent(context: RestaurantPosActionContext, group: EmailOfferGroup): boolean {
  const ticket = context.ticketRef.current;
  // Showing a refusal turns the ticket's status to "error". If that counted, nothing refused could be corrected.
  const checkoutStatus = (ticket.checkoutStatus === 'error' && group.checkoutStatus) || ticket.checkoutStatus;
  // The kitchen's send may give this very cart its first order meanwhile.
  const latestOrderId = group.latestOrderId && ticket.latestOrderId;
  const sameSale = { ...ticket, checkoutStatus, latestOrderId };
  return (
    context.emailOfferGroupRef.current === group &&
    nativeEmailOfferGroupIsCurrent(group, sameSale, storeIdOf(context.snapshotRef.current))
  );
}
