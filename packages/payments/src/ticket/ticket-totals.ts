import { isCannabisBusinessType } from '@brivel/core/rules';
import { numberOr } from '@brivel/core/values';
import type { BootstrapSnapshot, CartDiscount, RestaurantPosTicket } from '@brivel/records';
import {
  applyPosDiscountToCheckout,
  calculateCheckoutDraft,
  cannabisPennySubtotalFloor,
  computeCartLineSubtotal,
  couponCartFingerprint,
  discountAmountForSubtotal,
  roundPlainCurrency,
  sumOf,
  type CheckoutDraft,
  type DiscountedCheckoutDraft,
  type DiscountFloorOptions,
} from '@brivel/sale-rules';
import { reviewedCartDiscount } from './reviewed-discount';

/** Every money figure of a ticket, in dollars. The three discounts are the shares that were really taken. */
export type MobileTicketDraft = DiscountedCheckoutDraft & { promoDiscount: number; loyaltyDiscount: number };

interface Reductions {
  readonly discount: CartDiscount | null;
  readonly promo: number;
  readonly loyalty: number;
}

/** What the ticket's reward is worth before any floor cuts it. */
export function requestedLoyaltyDiscount(ticket: RestaurantPosTicket): number {
  return Math.max(0, numberOr(ticket.loyaltyRedemption?.discountAmount, 0));
}

/** A promo lives on a saved order, and counts only while the ticket is that order. */
export const hasOrderPromo = ({ appliedPromoOrderId, latestOrderId }: RestaurantPosTicket): boolean =>
  appliedPromoOrderId != null && appliedPromoOrderId === latestOrderId;

/** It was priced for one cart. */
function promoAmount(ticket: RestaurantPosTicket): number {
  const { appliedPromo, cart } = ticket;
  if (!appliedPromo || !hasOrderPromo(ticket)) return 0;
  if (appliedPromo.cartFingerprint && appliedPromo.cartFingerprint !== couponCartFingerprint(cart)) return 0;
  return Math.max(0, numberOr(appliedPromo.amount, 0));
}

function totalsBeforeDiscounts(snapshot: BootstrapSnapshot, ticket: RestaurantPosTicket, isCannabis: boolean) {
  const store = snapshot.storeContext;
  const taxIncluded = isCannabis && store?.taxIncluded === true;
  const untaxed = taxIncluded || (isCannabis && ticket.cannabisSaleMode === 'MEDICAL');
  const cannabisLines = ticket.cart.filter((line) => line.productCannabisModel ?? line.productCannabis);
  const dollars = ticket.customerTip?.amount;

  return calculateCheckoutDraft(ticket.cart, taxIncluded ? 0 : (store?.taxRate ?? 0), ticket.selectedTipPercent ?? 0, {
    exciseTaxRate: untaxed ? 0 : store?.exciseTaxRate,
    exciseTaxableSubtotal: sumOf(cannabisLines, computeCartLineSubtotal),
    skipSalesTax: untaxed,
    taxExempt: ticket.taxExempt === true,
    // As a percentage, the customer's $5 would shrink with a total that the cashier types.
    ...(dollars != null && sumOf(ticket.cart, computeCartLineSubtotal) > 0 && { tip: { mode: 'fixed', dollars } }),
  });
}

function amountLeft(amount: number): number {
  return roundPlainCurrency(Math.max(0, amount));
}

/** Promo and reward come off the total after its taxes, and may bring it to 0. */
function discountedInTurn(base: CheckoutDraft, asked: Reductions, floor?: DiscountFloorOptions): MobileTicketDraft {
  const draft = applyPosDiscountToCheckout(base, asked.discount, floor);
  const total = amountLeft(draft.total - asked.loyalty - asked.promo);
  return { ...draft, loyaltyDiscount: asked.loyalty, promoDiscount: asked.promo, total };
}

/** All three together must leave every line its cent. The reward gives way first, then the promo. */
function discountedTogether(base: CheckoutDraft, asked: Reductions, floor: DiscountFloorOptions): MobileTicketDraft {
  const ticketShare = discountAmountForSubtotal(base.subtotal, asked.discount);
  const value = roundPlainCurrency(ticketShare + asked.promo + asked.loyalty);
  const draft = applyPosDiscountToCheckout(base, { label: 'Cannabis combined discount', mode: 'fixed', value }, floor);

  const taken = draft.cartDiscount;
  const cartDiscount = Math.min(ticketShare, taken);
  const promoDiscount = Math.min(asked.promo, amountLeft(taken - cartDiscount));
  const loyaltyDiscount = Math.min(asked.loyalty, amountLeft(taken - cartDiscount - promoDiscount));
  return { ...draft, cartDiscount, promoDiscount, loyaltyDiscount };
}

/** The one source of what the register shows and of what it charges. */
export function calculateMobileTicketDraft(
  snapshot: BootstrapSnapshot,
  ticket: RestaurantPosTicket,
): MobileTicketDraft {
  const isCannabis = isCannabisBusinessType(snapshot.storeContext?.businessType ?? snapshot.businessType);
  const base = totalsBeforeDiscounts(snapshot, ticket, isCannabis);
  const asked: Reductions = {
    discount: reviewedCartDiscount(ticket.cart, ticket.cartDiscount, isCannabis),
    promo: promoAmount(ticket),
    loyalty: requestedLoyaltyDiscount(ticket),
  };
  if (!isCannabis) return discountedInTurn(base, asked);

  const floor = { minimumNetSubtotal: cannabisPennySubtotalFloor(ticket.cart), recalculateTaxesWhenFloored: true };
  const combines = asked.promo + asked.loyalty > 0 && asked.discount?.totalIncludingTax == null;
  return combines ? discountedTogether(base, asked, floor) : discountedInTurn(base, asked, floor);
}
