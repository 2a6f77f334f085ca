import { productDiscountKey } from '@brivel/payments';
import type { CartLineItem, LineDiscount } from '@brivel/records';
import {
  computeCartLineGrossSubtotal,
  computeCartLineSubtotal,
  roundLineCurrency,
  updateCartLineDiscount,
  withoutNoise,
} from '@brivel/sale-rules';
import { isCannabisStore } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import type { RestaurantPosCartActions } from '../actions.types';
import { writeCart } from '../cart-writes';
import { findLine } from './find-line';

const PENNY = 0.01;

/** A dispensary gives nothing away: a unit costs a cent at least, and so does the line. Half a gram is 0.02 a gram. */
function withPennyMinimum(line: CartLineItem, discount: LineDiscount): LineDiscount | null {
  const [discounted = line] = updateCartLineDiscount([line], line.lineId, discount);
  if (line.quantity <= 0 || computeCartLineSubtotal(discounted) >= PENNY) return discount;

  const leastUnitPrice = Math.ceil(withoutNoise(Math.max(1, 1 / line.quantity))) * PENNY;
  const leastTotal = roundLineCurrency(leastUnitPrice * line.quantity);
  const value = roundLineCurrency(computeCartLineGrossSubtotal(line) - leastTotal);
  return value > 0 ? { label: 'Cannabis penny minimum', mode: 'fixed', value } : null;
}

export function createDiscountActions(
  context: RestaurantPosActionContext,
): Pick<RestaurantPosCartActions, 'onUpdateLineDiscount' | 'onUpdateCartDiscount'> {
  const { ticketRef, setTicketError, showReady } = context;

  return {
    onUpdateLineDiscount(lineId, asked) {
      const line = findLine(context, lineId);
      if (line?.marketingOfferCode) return setTicketError('Additional discounts are unavailable on the offered unit.');
      if (!line || !['product', 'custom'].includes(line.lineType ?? 'product')) return;

      const discount = asked && isCannabisStore(context.snapshotRef.current) ? withPennyMinimum(line, asked) : asked;
      if (writeCart(context, updateCartLineDiscount(ticketRef.current.cart, lineId, discount))) {
        showReady(discount ? `${discount.label} applied.` : 'Item discount removed.');
      }
    },

    onUpdateCartDiscount(cartDiscount, quote, approval) {
      const { cart, loyaltyRedemption, appliedPromo, appliedPromoOrderId, latestOrderId } = ticketRef.current;
      const hasOtherDiscount = loyaltyRedemption || (appliedPromo && appliedPromoOrderId === latestOrderId);
      if (cartDiscount?.totalIncludingTax != null && hasOtherDiscount) {
        return setTicketError('Remove other discounts before setting a total including tax.');
      }
      const reviewed = cartDiscount && { ...cartDiscount, productDiscountKey: productDiscountKey(cart) ?? undefined };
      context.changeTicket({
        cartDiscount: reviewed,
        discountType: quote?.discountType ?? null,
        discountRateBps: quote?.appliedRateBps ?? null,
        discountFingerprint: quote?.discountFingerprint ?? null,
        discountSubtotalCents: quote?.subtotalCents ?? null,
        discountAuthorizationId: quote?.authorizationId ?? null,
        discountAuthorizationToken: quote?.authorizationToken ?? null,
        discountAuthorizationExpiresAt: quote?.authorizationExpiresAt ?? null,
        managerOverrideId: approval?.id ?? null,
        managerOverrideToken: approval?.approvalToken ?? null,
      });
      showReady(cartDiscount ? `${cartDiscount.label} applied.` : 'Cart discount removed.');
    },
  };
}
