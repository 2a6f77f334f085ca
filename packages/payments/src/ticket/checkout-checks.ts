/*
 * Decides whether a ticket may be checked out and answers with a sentence for the cashier, or null
 * when nothing stands in the way. Nothing here throws; the payload builder turns a sentence into
 * an error. The checks stop at the first problem, so their order decides which sentence the
 * cashier reads.
 */
import { evaluateCannabisGuestId, medicalGuestIssue } from '@brivel/cannabis';
import { trimmedText } from '@brivel/core/values';
import type { CartLineItem, RestaurantPosTicket } from '@brivel/records';
import { cannabisPennySubtotalFloor, roundPlainCurrency } from '@brivel/sale-rules';
import { hasOrderPromo, requestedLoyaltyDiscount, type MobileTicketDraft } from './ticket-totals';

/** Why cannabis can't be sold to the ticket's guest; null when it can. */
export function cannabisGuestIssue(ticket: RestaurantPosTicket, now: number): string | null {
  // An anonymous sale ignores a guest who is still selected, so that guest's record can neither
  // help nor block it.
  const guest = ticket.anonymousGuest ? undefined : ticket.selectedGuest?.rawGuest;
  const medicalIssue = medicalGuestIssue(guest, ticket.cannabisSaleMode === 'MEDICAL', now);
  // An anonymous sale ends here, with the medical sentence or null: it has no ID, customer type or
  // address to check.
  if (medicalIssue || ticket.anonymousGuest) return medicalIssue;

  if (!ticket.selectedGuest) return 'Select a guest before cannabis checkout.';
  // A selected guest without a record is judged as an empty one, and so is refused for the missing
  // licence instead of slipping through.
  const identity = evaluateCannabisGuestId(guest ?? {}, now);
  if (!identity.eligible) return identity.reason;

  const { customerType, street, city, state } = guest?.userOtherInfoModel ?? {};
  if (customerType !== 'Medical' && customerType !== 'Recreational') {
    return 'Complete the cannabis customer type before checkout.';
  }
  return [street, city, state].every(trimmedText) ? null : 'Complete the customer address before checkout.';
}

/** Why a dispensary can't give this reward; null when it can. */
export function rewardFloorIssue(
  { subtotal, cartDiscount }: MobileTicketDraft,
  cart: readonly CartLineItem[],
  discountAmount: number,
): string | null {
  // Each subtraction is rounded because 10 - 9.99 is 0.00999… in floating point, which would fall
  // below a floor of one cent. Rounded, it is 0.01 and passes; a reward of 10 leaves 0.00 and is
  // refused.
  const left = roundPlainCurrency(roundPlainCurrency(subtotal - cartDiscount) - discountAmount);
  return left < cannabisPennySubtotalFloor(cart)
    ? 'This reward would reduce a cannabis ticket item to $0.00. Choose a smaller reward so every item remains at least $0.01.'
    : null;
}

/** Why the ticket's discounts can't stand together; null when they can. */
export function discountIssue(ticket: RestaurantPosTicket, draft: MobileTicketDraft, isCannabis: boolean) {
  const loyalty = requestedLoyaltyDiscount(ticket);
  // Compared with null, so a typed total of 0 counts as set too. These two sentences come before
  // the draft's own error because they name what the cashier has to remove.
  if (ticket.cartDiscount?.totalIncludingTax != null) {
    if (loyalty > 0) return 'Remove the loyalty reward before setting a total including tax.';
    if (hasOrderPromo(ticket)) return 'Remove the promo before setting a total including tax.';
  }
  if (draft.taxInclusiveError) return draft.taxInclusiveError;
  return isCannabis && loyalty > 0 ? rewardFloorIssue(draft, ticket.cart, loyalty) : null;
}
