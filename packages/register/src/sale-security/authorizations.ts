/*
 * Decides whether the PIN grant or the discount grant stored on a ticket still covers that ticket.
 * The functions keep no state: the caller passes the time in. A grant is bound to the cart it was
 * given for, so editing the cart can end it before its time.
 */
import type { SalePinRequest } from '@brivel/api';
import type { CartLineItem, RestaurantPosTicket } from '@brivel/records';
import { computeCartLineSubtotal, plainCents, posSaleCartKey, sumOf } from '@brivel/sale-rules';

/** An authorisation must still hold when the payment reaches the service. */
const EXPIRY_MARGIN_MS = 2000;

/**
 * A missing expiry counts as 0, and exactly 2000 ms left is already too little.
 */
const lastsBeyond = (expiresAt: number | null | undefined, now: number) => (expiresAt ?? 0) > now + EXPIRY_MARGIN_MS;

export function authorizationLines(cart: readonly CartLineItem[]): SalePinRequest['lines'] {
  return cart.map(({ productId, quantity, unitPrice }) => ({
    productId,
    quantityMilli: Math.round(quantity * 1000),
    unitPriceCents: plainCents(unitPrice),
  }));
}

export function hasUnauthorizedDiscount(ticket: RestaurantPosTicket, now: number): boolean {
  // A discount of zero needs no grant.
  if (!((ticket.cartDiscount?.value ?? 0) > 0)) return false;
  const isGranted = Boolean(ticket.discountAuthorizationToken) && ticket.discountAuthorizationId != null;
  // A cart of 1.5 x 4.25 comes to 638 cents, so a grant for 637 is refused.
  const isForThisCart = ticket.discountSubtotalCents === plainCents(sumOf(ticket.cart, computeCartLineSubtotal));
  return !(isGranted && isForThisCart && lastsBeyond(ticket.discountAuthorizationExpiresAt, now));
}

/** What a PIN stands for: whoever takes the register over enters their own. */
export const authorizedSaleKey = (cashierId: number | null, cart: readonly CartLineItem[]): string =>
  `${cashierId} ${posSaleCartKey(cart)}`;

export function hasSaleAuthorization(ticket: RestaurantPosTicket, cashierId: number | null, now: number): boolean {
  return (
    ticket.saleAuthorizationId != null &&
    Boolean(ticket.saleAuthorizationToken && ticket.saleFingerprint) &&
    lastsBeyond(ticket.saleAuthorizationExpiresAt, now) &&
    ticket.saleAuthorizationCartKey === authorizedSaleKey(cashierId, ticket.cart)
  );
}
