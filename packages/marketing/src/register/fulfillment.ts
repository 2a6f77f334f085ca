import { trimmedText } from '@brivel/core/values';
import type { EmailOfferGroup, EmailOfferResolution, PosOrderType } from '@brivel/records';
import { orderTypeKind, productAllowsOrderType } from '@brivel/sale-rules';
import type { GroupTicket } from './offer-group';

export const NATIVE_DINE_IN_OFFER_NOTICE = 'DINE-IN ONLY · To-go, pickup and delivery excluded · Choose options first.';

/** An order type without a kind goes by its name: "Phone Pickup" is "PHONE_PICKUP". */
export function nativeEmailOfferOrderTypeKind(orderType: PosOrderType): string {
  const name = trimmedText(orderType.rawType || orderType.label);
  return orderTypeKind(orderType) ?? name.toUpperCase().replace(/[\s-]+/g, '_');
}

/** The store's order types that every offer and its product allow. */
export function nativeEmailOfferEligibleOrderTypes(
  members: readonly EmailOfferResolution[],
  orderTypes: readonly PosOrderType[],
): PosOrderType[] {
  return orderTypes.filter((orderType) => {
    const kind = nativeEmailOfferOrderTypeKind(orderType);
    const allows = ({ offer: { terms }, product }: EmailOfferResolution) =>
      (!terms?.allowedOrderTypes?.length || terms.allowedOrderTypes.includes(kind)) &&
      productAllowsOrderType(product, orderType.id, kind === 'DINE_IN');
    return orderType.active !== false && members.every(allows);
  });
}

/** The order types that the group may be sold in. Only an empty ticket may have its own changed for the group's sake. */
export function assertNativeEmailOfferFulfillmentAvailable(
  group: EmailOfferGroup,
  ticket: GroupTicket,
  orderTypes: readonly PosOrderType[],
): PosOrderType[] {
  const eligible = nativeEmailOfferEligibleOrderTypes(group.members, orderTypes);
  if (eligible.length === 0) {
    throw new Error('No available store order type supports all of these specials. Ask staff for assistance.');
  }
  // An order that a ticket without lines still names is the last sale's, or left behind.
  if (ticket.cart.length === 0 || eligible.some(({ id }) => id === ticket.selectedOrderTypeId)) return eligible;
  throw new Error(
    'This special requires a different order type. Change the existing ticket explicitly or start a new ticket before scanning.',
  );
}

export function nativeEmailOfferDineInOnly(members: readonly EmailOfferResolution[]): boolean {
  const limits = members.map(({ offer }) => offer.terms?.allowedOrderTypes ?? []).filter((kinds) => kinds.length > 0);
  const shared = new Set(limits[0]?.filter((kind) => limits.every((kinds) => kinds.includes(kind))));
  return shared.size === 1 && shared.has('DINE_IN');
}
