import type { BootstrapSnapshot, CartLineItem, RestaurantPosTicket } from '@brivel/records';
import { couponCartFingerprint } from '@brivel/sale-rules';
import { newClientOrderKey } from './order-key';
import { resolveDefaultPaymentCapabilityId, resolveOrderTypeId } from './store-defaults';

export type TicketPatch = Partial<RestaurantPosTicket>;

const NO_COUPON: TicketPatch = { appliedPromo: null, appliedPromoOrderId: null };

/** They were granted for one cart. The discount that they approved stays, and needs approval again. */
const NO_AUTHORIZATIONS: TicketPatch = {
  saleAuthorizationId: null,
  saleAuthorizationToken: null,
  saleFingerprint: null,
  saleAuthorizationExpiresAt: null,
  saleAuthorizationCartKey: null,
  discountAuthorizationId: null,
  discountAuthorizationToken: null,
  discountFingerprint: null,
  discountSubtotalCents: null,
  managerOverrideId: null,
  managerOverrideToken: null,
};

/** Line by line, so that a tap on a long ticket serialises only the line that it touched. */
function hasSameLines(one: readonly CartLineItem[], other: readonly CartLineItem[]): boolean {
  return (
    one.length === other.length &&
    one.every((line, index) => line === other[index] || JSON.stringify(line) === JSON.stringify(other[index]))
  );
}

function newSale(): TicketPatch {
  return {
    ...NO_COUPON,
    latestOrderId: null,
    rldCheckoutLockedOrderId: null,
    latestPaymentIntentId: null,
    clientOrderKey: newClientOrderKey(),
  };
}

/** Why the cart may not change, or null when it may. */
export function regulatorLockRefusal({ rldCheckoutLockedOrderId, latestOrderId }: RestaurantPosTicket): string | null {
  if (rldCheckoutLockedOrderId == null || rldCheckoutLockedOrderId !== latestOrderId) return null;
  return `Order #${latestOrderId} is still being checked with RLD. Reconcile it before changing this cart.`;
}

/**
 * The ticket after a change of what the cashier chose. While the regulator is checking the order, a patch that changes
 * the cart is refused whole: the answer then holds the old cart and says why in `checkoutError`.
 */
export function createNextTicket(
  previous: RestaurantPosTicket,
  snapshot: BootstrapSnapshot | null,
  patch: TicketPatch,
): RestaurantPosTicket {
  const cart = patch.cart ?? previous.cart;
  const cartChanged = !hasSameLines(cart, previous.cart);

  const refusal = cartChanged ? regulatorLockRefusal(previous) : null;
  if (refusal) return { ...previous, checkoutStatus: 'error', checkoutError: refusal };

  const couponCart = previous.appliedPromo?.cartFingerprint;
  const couponIsStale = cartChanged && Boolean(couponCart) && couponCart !== couponCartFingerprint(cart);
  const startsNewSale =
    previous.checkoutStatus === 'completed' ||
    (previous.cart.length === 0 && cart.length > 0 && previous.latestOrderId != null);

  return {
    ...previous,
    checkoutStatus: 'idle',
    checkoutError: couponIsStale ? 'Cart changed. Reapply the coupon to update the discount.' : null,
    ...(couponIsStale && NO_COUPON),
    ...(startsNewSale && newSale()),
    selectedOrderTypeId: previous.selectedOrderTypeId ?? resolveOrderTypeId(snapshot, previous.serviceMode),
    selectedPaymentCapabilityId: previous.selectedPaymentCapabilityId ?? resolveDefaultPaymentCapabilityId(snapshot),
    ...(cartChanged && NO_AUTHORIZATIONS),
    ...patch,
    cart,
  };
}
