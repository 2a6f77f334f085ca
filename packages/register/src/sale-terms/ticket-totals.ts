import { calculateMobileTicketDraft, requestedLoyaltyDiscount, type MobileTicketDraft } from '@brivel/payments';
import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import { applyPosDiscountToCheckout, calculateCheckoutDraft, roundPlainCurrency } from '@brivel/sale-rules';

/** Until a store is loaded there is no tax and no promo. */
export function totalsOf(snapshot: BootstrapSnapshot | null, ticket: RestaurantPosTicket): MobileTicketDraft {
  if (snapshot) return calculateMobileTicketDraft(snapshot, ticket);
  const untaxed = calculateCheckoutDraft(ticket.cart, 0, ticket.selectedTipPercent, { taxExempt: ticket.taxExempt });
  const draft = applyPosDiscountToCheckout(untaxed, ticket.cartDiscount);
  const loyaltyDiscount = requestedLoyaltyDiscount(ticket);
  const total = roundPlainCurrency(Math.max(0, draft.total - loyaltyDiscount));
  return { ...draft, loyaltyDiscount, promoDiscount: 0, total };
}
