import { withoutAbsent } from '@brivel/core/values';
import type {
  CartLineItem,
  EmailOfferCustomer,
  EmailOfferResolution,
  MarketingOffer,
  PosGuest,
  RestaurantPosTicket,
} from '@brivel/records';
import { marketingOfferCustomerName } from '../offers/offer-texts';
import { revalidateMarketingOffer, type OfferResolver } from '../offers/revalidation';
import { applyEmailOfferToNativeLine, assertOfferUnused } from './offered-line';

export type RedeemingTicket = Pick<RestaurantPosTicket, 'cart' | 'selectedGuest'>;

/** The one change that a redemption makes to the ticket. */
export interface EmailOfferRedemptionUpdate {
  cart: CartLineItem[];
  selectedGuest: PosGuest;
  anonymousGuest: false;
  loyaltyRedemption: null;
  /** The offer, while its product is still to be configured. */
  pendingMarketingOffer: MarketingOffer | null;
}

export function hasGuest(ticket: RedeemingTicket, customerId: number | null | undefined): boolean {
  return (ticket.selectedGuest?.id ?? null) === (customerId ?? null);
}

function guestOf(customer: EmailOfferCustomer): PosGuest {
  return withoutAbsent({
    id: customer.id,
    displayName: marketingOfferCustomerName(customer),
    email: customer.emailId || undefined,
    phoneNumber: customer.mobileNumber || undefined,
    loyaltyPoints: null,
    rawGuest: customer,
  });
}

/** Attaches the offer's guest and prices the named line; without a line the offer waits on the ticket. */
export function prepareNativeEmailOfferRedemption(
  ticket: RedeemingTicket,
  { offer, customer }: EmailOfferResolution,
  lineId: string | null | undefined,
  expectedCustomerId: number | null | undefined,
): EmailOfferRedemptionUpdate {
  const { cart, selectedGuest } = ticket;
  if (!hasGuest(ticket, expectedCustomerId))
    throw new Error('The ticket customer changed. Review the email offer again.');
  assertOfferUnused(cart, offer, lineId);
  if (customer.id !== offer.customerId) throw new Error('The email offer customer does not match.');
  if (cart.some((line) => line.marketingOfferCode) && !hasGuest(ticket, customer.id)) {
    throw new Error('The ticket already has an email special for another guest. Remove it before changing the guest.');
  }
  return {
    cart: lineId ? applyEmailOfferToNativeLine(cart, lineId, offer) : cart,
    // The offer knows only a name and a contact: it must not take away a licence, a medical card or the points.
    selectedGuest: selectedGuest?.id === customer.id ? selectedGuest : guestOf(customer),
    anonymousGuest: false,
    loyaltyRedemption: null,
    pendingMarketingOffer: lineId ? null : offer,
  };
}

/** Redeems on the service's fresh answer. Any change of the cart or the guest while it is awaited refuses it. */
export async function validateNativeEmailOfferRedemption(
  readTicket: () => RedeemingTicket,
  reviewed: EmailOfferResolution,
  lineId: string | null | undefined,
  expectedCustomerId: number | null | undefined,
  storeId: number | null | undefined,
  resolve: OfferResolver,
  isCurrent: () => boolean,
): Promise<{ resolution: EmailOfferResolution; update: EmailOfferRedemptionUpdate }> {
  const { cart } = readTicket();
  const isUnchanged = () => isCurrent() && readTicket().cart === cart && hasGuest(readTicket(), expectedCustomerId);
  const resolution = await revalidateMarketingOffer(reviewed.offer, storeId, resolve, isUnchanged);
  return {
    resolution,
    update: prepareNativeEmailOfferRedemption(readTicket(), resolution, lineId, expectedCustomerId),
  };
}

/**
 * Prices a line that was just configured for a pending offer, at the price and terms that hold now.
 * No caller in the app.
 */
export async function validateEmailOfferNativeAddition(
  cart: readonly CartLineItem[],
  lineId: string,
  offer: MarketingOffer,
  storeId: number | null | undefined,
  resolve: OfferResolver,
  isCurrent: () => boolean,
): Promise<CartLineItem[]> {
  const fresh = await revalidateMarketingOffer(offer, storeId, resolve, isCurrent);
  return applyEmailOfferToNativeLine(cart, lineId, fresh.offer);
}
