import { trimmedText } from '@brivel/core/values';
import type { BootstrapSnapshot, PosGuest, RestaurantPosTicket } from '@brivel/records';
import { repriceCannabisCart } from '@brivel/sale-rules';
import { createNextTicket, type TicketPatch } from './next-ticket';

/** What changes when a ticket is for this guest: a patient buys at medical prices. */
export function patchForGuest(ticket: RestaurantPosTicket, guest: PosGuest): TicketPatch {
  const customerType = trimmedText(guest.rawGuest?.userOtherInfoModel?.customerType).toLowerCase();
  const cannabisSaleMode = customerType === 'medical' ? 'MEDICAL' : 'ADULT_USE';
  return {
    selectedGuest: guest,
    anonymousGuest: false,
    loyaltyRedemption: null,
    cannabisSaleMode,
    cart: repriceCannabisCart(ticket.cart, cannabisSaleMode),
  };
}

/** What a message adds when the guest stayed and their reward went: they would pay more than they were told. */
export function lostRewardNote(before: RestaurantPosTicket, after: RestaurantPosTicket): string {
  const isLost = before.loyaltyRedemption && !after.loyaltyRedemption;
  return isLost && before.selectedGuest?.id === after.selectedGuest?.id ? ' Apply the reward again.' : '';
}

/**
 * The ticket with its guest's edited profile, which may change the sale mode. Null when the guest isn't the ticket's.
 */
export function applyGuestProfileUpdateToTicket(
  ticket: RestaurantPosTicket,
  snapshot: BootstrapSnapshot | null,
  guest: PosGuest,
): RestaurantPosTicket | null {
  if (ticket.anonymousGuest || ticket.selectedGuest?.id !== guest.id) return null;
  return createNextTicket(ticket, snapshot, patchForGuest(ticket, guest));
}
