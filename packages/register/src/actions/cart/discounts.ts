import { hasOrderPromo, productDiscountKey } from '@brivel/payments';
import { unitPriceOutsideDeals, updateCartLineDiscount, withPennyMinimum } from '@brivel/sale-rules';
import { isCannabisStore } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import type { RestaurantPosCartActions } from '../actions.types';
import { writeCart, writeSale } from '../cart-writes';
import { findLine } from './find-line';

export function createDiscountActions(
  context: RestaurantPosActionContext,
): Pick<RestaurantPosCartActions, 'onUpdateLineDiscount' | 'onUpdateCartDiscount'> {
  const { ticketRef, setTicketError, showReady } = context;

  return {
    onUpdateLineDiscount(lineId, asked) {
      const line = findLine(context, lineId);
      if (line?.marketingOfferCode) return setTicketError('Additional discounts are unavailable on the offered unit.');
      if (!line || !['product', 'custom'].includes(line.lineType ?? 'product')) return;

      const priced = { unitPrice: unitPriceOutsideDeals(line), qty: line.quantity, lineDiscount: asked };
      const discount = isCannabisStore(context.snapshotRef.current) ? withPennyMinimum(priced) : asked;
      if (writeCart(context, updateCartLineDiscount(ticketRef.current.cart, lineId, discount))) {
        showReady(discount ? `${discount.label} applied.` : 'Item discount removed.');
      }
    },

    onUpdateCartDiscount(cartDiscount, quote, approval) {
      const { cart, loyaltyRedemption } = ticketRef.current;
      if (cartDiscount?.totalIncludingTax != null && (loyaltyRedemption || hasOrderPromo(ticketRef.current))) {
        return setTicketError('Remove other discounts before setting a total including tax.');
      }
      const reviewed = cartDiscount && { ...cartDiscount, productDiscountKey: productDiscountKey(cart) ?? undefined };
      const isWritten = writeSale(context, {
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
      if (isWritten) showReady(cartDiscount ? `${cartDiscount.label} applied.` : 'Cart discount removed.');
    },
  };
}
