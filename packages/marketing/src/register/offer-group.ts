/*
 * Redeems the linked offers of one scan as a group, configured one by one on a staged cart beside
 * the ticket. Starting records the ticket's state, staging prices one configured line and advances
 * the index, and finishing reprices the staged lines from a fresh answer and returns the ticket's
 * update. The functions return new values and leave ticket and group as they were, so the caller
 * must carry the returned group into the next step. Whether the ticket still matches the recorded
 * state is a separate question that the caller has to ask.
 */
import type { CartLineItem, EmailOfferGroup, EmailOfferResolution, RestaurantPosTicket } from '@brivel/records';
import { applyEmailOfferToNativeLine } from './offered-line';
import {
  hasGuest,
  prepareNativeEmailOfferRedemption,
  type EmailOfferRedemptionUpdate,
  type RedeemingTicket,
} from './redemption';

/**
 * Besides what redemption needs, these are the ticket fields that a group records at its start. A
 * further field has an effect on staleness only when it is both recorded there and compared in
 * nativeEmailOfferGroupIsCurrent.
 */
export type GroupTicket = RedeemingTicket &
  Pick<
    RestaurantPosTicket,
    'selectedOrderTypeId' | 'selectedTableId' | 'serviceMode' | 'latestOrderId' | 'checkoutStatus'
  >;

/**
 * An empty group name becomes null, so such an offer is redeemed alone.
 */
const groupNameOf = ({ offer }: EmailOfferResolution) => offer.terms?.redemptionGroup || null;

/** The offers that one scan redeems together, the most expensive first. */
export function nativeEmailOfferGroupMembers(scanned: EmailOfferResolution): EmailOfferResolution[] {
  const related = scanned.relatedOffers;
  if (!groupNameOf(scanned) || !related?.length) return [scanned];

  const guestId = scanned.customer.id;
  const belongs = (member: EmailOfferResolution) =>
    member.customer.id === guestId &&
    member.offer.customerId === guestId &&
    groupNameOf(member) === groupNameOf(scanned);
  // The set drops duplicates, so two related offers with one code give a size of 1 against a
  // length of 2 and are refused. Staged lines are found by code later, which needs codes to be
  // unique.
  const codes = new Set(related.map(({ offer }) => offer.code));
  if (!related.every(belongs) || codes.size < related.length) {
    throw new Error('The linked email offers changed. Scan the code again.');
  }
  // The related offers replace the scanned one as the member list, so it has to be among them.
  if (!codes.has(scanned.offer.code)) throw new Error('The scanned offer is missing from this group. Scan again.');
  // The copy keeps the service's answer in its own order. Prices 3 and 5 become 5 and 3, and equal
  // prices keep their order.
  return [...related].sort((one, other) => other.offer.price - one.offer.price);
}

export function startNativeEmailOfferGroup(
  ticket: GroupTicket,
  resolution: EmailOfferResolution,
  expectedCustomerId: number | null | undefined,
  storeId: number,
): EmailOfferGroup {
  const members = nativeEmailOfferGroupMembers(resolution);
  // Only for its checks: what would be refused at the end is refused before anything is configured.
  for (const member of members) prepareNativeEmailOfferRedemption(ticket, member, null, expectedCustomerId);
  // Both carts start as the same array. Staging replaces stagedCart, while baseCart stays as the
  // reference that the ticket is compared with. Absent ids are stored as null, so that undefined
  // and null compare as equal later.
  return {
    members,
    index: 0,
    stagedCart: ticket.cart,
    baseCart: ticket.cart,
    expectedCustomerId: expectedCustomerId ?? null,
    storeId,
    orderTypeId: ticket.selectedOrderTypeId ?? null,
    tableId: ticket.selectedTableId ?? null,
    serviceMode: ticket.serviceMode,
    latestOrderId: ticket.latestOrderId ?? null,
    checkoutStatus: ticket.checkoutStatus,
  };
}

export function nativeEmailOfferGroupIsCurrent(
  group: EmailOfferGroup,
  ticket: GroupTicket,
  storeId: number | null | undefined,
): boolean {
  // The cart is compared by identity, so even a copy with equal lines makes the group stale.
  return (
    ticket.cart === group.baseCart &&
    hasGuest(ticket, group.expectedCustomerId) &&
    storeId === group.storeId &&
    (ticket.selectedOrderTypeId ?? null) === group.orderTypeId &&
    (ticket.selectedTableId ?? null) === group.tableId &&
    ticket.serviceMode === group.serviceMode &&
    (ticket.latestOrderId ?? null) === group.latestOrderId &&
    ticket.checkoutStatus === group.checkoutStatus
  );
}

/** The one line that the sheet added. It must hand back the staged lines themselves, not copies. */
function addedLine(staged: readonly CartLineItem[], cart: readonly CartLineItem[]): CartLineItem {
  const stagedIds = new Set(staged.map(({ lineId }) => lineId));
  const added = cart.find(({ lineId }) => !stagedIds.has(lineId));
  // With one line staged, the cart must have two: the same object as before and one with a new
  // lineId. This catches removed, replaced and doubly added lines.
  if (!added || cart.length !== staged.length + 1 || !staged.every((line) => cart.includes(line))) {
    throw new Error('Configure one eligible item for this special.');
  }
  return added;
}

/** Prices the line that was configured for the current member, and moves on to the next. */
export function stageNativeEmailOfferGroupLine(
  group: EmailOfferGroup,
  cart: readonly CartLineItem[],
  fresh: EmailOfferResolution,
): EmailOfferGroup {
  const member = group.members[group.index];
  // Once the last member is staged there is no current one, and the missing code fails this first
  // comparison too.
  if (
    member?.offer.code !== fresh.offer.code ||
    member.customer.id !== fresh.customer.id ||
    groupNameOf(member) !== groupNameOf(fresh)
  ) {
    throw new Error('The linked offer changed. Scan again.');
  }
  const { lineId, quantity } = addedLine(group.stagedCart, cart);
  // The fresh terms decide whether several units are allowed, not those recorded at the start.
  if (!fresh.offer.terms?.quantityEach && quantity !== 1)
    throw new Error('Configure one unit for this linked special.');
  return { ...group, stagedCart: applyEmailOfferToNativeLine(cart, lineId, fresh.offer), index: group.index + 1 };
}

/** The ticket's update, with every staged line priced once more by the fresh answer for the first member. */
export function finishNativeEmailOfferGroup(
  group: EmailOfferGroup,
  ticket: RedeemingTicket,
  resolution: EmailOfferResolution,
): EmailOfferRedemptionUpdate {
  if (group.index !== group.members.length) throw new Error('Choose the options for every linked special first.');
  const fresh = nativeEmailOfferGroupMembers(resolution);
  const isStillOffered = ({ offer }: EmailOfferResolution) =>
    fresh.some((member) => member.offer.code === offer.code && member.offer.productId === offer.productId);
  const [first] = fresh;
  // Equal length and a match for each member by code and product mean the same set of offers.
  // Prices are left out, since a changed price is applied below.
  if (!first || fresh.length !== group.members.length || !group.members.every(isStillOffered)) {
    throw new Error('The linked offers changed. Scan again.');
  }

  let cart = group.stagedCart;
  for (const { offer } of fresh) {
    // By code, not by place: new prices may have put the members in another order.
    const line = cart.find(({ marketingOfferCode }) => marketingOfferCode === offer.code);
    if (!line) throw new Error('A configured special is missing. Scan again.');
    // The staged line already has an offer price, and applying the fresh offer replaces it, for
    // example 5 by 2.
    cart = applyEmailOfferToNativeLine(cart, line.lineId, offer);
  }
  // The update's cart comes from the group, so lines added to the ticket since the start would be
  // lost; nativeEmailOfferGroupIsCurrent detects such a change. Nothing stays pending, because the
  // offers are already on their lines.
  const update = prepareNativeEmailOfferRedemption(ticket, first, null, group.expectedCustomerId);
  return { ...update, cart, pendingMarketingOffer: null };
}
