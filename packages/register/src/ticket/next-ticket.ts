import { isPositiveId } from '@brivel/core/values';
import { reviewedCartDiscount } from '@brivel/payments';
import type { BootstrapSnapshot, CartLineItem, RestaurantPosTicket } from '@brivel/records';
import {
  computeCartLineSubtotal,
  couponCartFingerprint,
  restoreAutomaticVolumePrices,
  sumOf,
  withoutNoise,
} from '@brivel/sale-rules';
import { totalsOf } from '../sale-terms/ticket-totals';
import { isCannabisStore } from '../state/store-facts';
import { newClientOrderKey } from './order-key';
import { resolveDefaultPaymentCapabilityId, resolveOrderTypeId } from './store-defaults';

export type TicketPatch = Partial<RestaurantPosTicket>;

const REPEAT_DISCOUNT = 'Apply the ticket discount again.';
const DISCOUNT_NOT_COUNTED = `Item discounts changed. ${REPEAT_DISCOUNT}`;
const REPEAT_REWARD = 'Apply the reward again.';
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
    paymentTried: false,
    clientOrderKey: newClientOrderKey(),
  };
}

/** The state's system holds the ticket's sale, or may. */
export const isHeldByRegulator = ({ rldCheckoutLockedOrderId, latestOrderId }: RestaurantPosTicket): boolean =>
  rldCheckoutLockedOrderId != null && rldCheckoutLockedOrderId === latestOrderId;

export const heldOrderRefusal = (orderId: number | null, act: 'changing' | 'clearing'): string =>
  act === 'changing'
    ? `Order #${orderId} is still being checked with RLD. Reconcile it before changing this cart.`
    : `Order #${orderId} is still being checked with RLD. Reconcile it before clearing this cart.`;

/** Why the cart, the guest and the total may not change, or null when they may. */
export function regulatorLockRefusal(ticket: RestaurantPosTicket): string | null {
  return isHeldByRegulator(ticket) ? heldOrderRefusal(ticket.latestOrderId, 'changing') : null;
}

/** The order that an emptied ticket leaves at the service, unpaid: its next line begins a new sale. */
export function leftOrderIdOf({ cart, checkoutStatus, latestOrderId }: RestaurantPosTicket): number | null {
  return cart.length === 0 && checkoutStatus !== 'completed' && isPositiveId(latestOrderId) ? latestOrderId : null;
}

/** The open sale's order at the service, which hears of every change of guest, table and form. */
export const savedOrderIdOf = ({ cart, latestOrderId }: RestaurantPosTicket): number | null =>
  cart.length > 0 && isPositiveId(latestOrderId) ? latestOrderId : null;

const changesGuest = (previous: RestaurantPosTicket, { selectedGuest }: TicketPatch): boolean =>
  selectedGuest !== undefined && selectedGuest?.id !== previous.selectedGuest?.id;

/**
 * An order that the state holds is written no more, so with another tip or discount its ticket could not be charged. A
 * reward may be given again: a restart loses it.
 */
function changesTotal(snapshot: BootstrapSnapshot | null, previous: RestaurantPosTicket, patch: TicketPatch): boolean {
  const next = { ...previous, ...patch, loyaltyRedemption: previous.loyaltyRedemption };
  return totalsOf(snapshot, next).total !== totalsOf(snapshot, previous).total;
}

/** A coupon of a fixed amount holds for any cart that costs as much. On a smaller one it would pay taxes and tip too. */
function hasStaleCoupon(ticket: RestaurantPosTicket, snapshot: BootstrapSnapshot | null): boolean {
  if (!ticket.appliedPromo) return false;
  const { cartFingerprint, amount } = ticket.appliedPromo;
  if (cartFingerprint) return cartFingerprint !== couponCartFingerprint(ticket.cart);
  return amount > totalsOf(snapshot, ticket).subtotal;
}

/**
 * A reward's amount was counted for certain goods. On fewer or cheaper ones it would give more than its points buy. What
 * counts is each product: when another item is added, a deal may lower prices, and split and join lines.
 */
function hasRewardedGoods(rewarded: readonly CartLineItem[], cart: readonly CartLineItem[]): boolean {
  const before = restoreAutomaticVolumePrices([...rewarded]);
  const after = restoreAutomaticVolumePrices([...cart]);
  return before.every(({ productId }) => {
    const goodsIn = (lines: CartLineItem[]) => lines.filter((line) => line.productId === productId);
    const gained = (amountOf: (line: CartLineItem) => number) =>
      withoutNoise(sumOf(goodsIn(after), amountOf) - sumOf(goodsIn(before), amountOf));
    return gained(({ quantity }) => quantity) >= 0 && gained(computeCartLineSubtotal) >= 0;
  });
}

/** A personal offer is its guest's own, so its line has to go before they do. */
function offeredGuestRefusal(previous: RestaurantPosTicket, patch: TicketPatch): string | null {
  const guest = previous.selectedGuest;
  if (!guest || !changesGuest(previous, patch)) return null;
  const cart = patch.cart ?? previous.cart;
  const stays = ({ lineId }: CartLineItem) => cart.some((line) => line.lineId === lineId);
  return previous.cart.some((line) => line.marketingOfferCode && stays(line))
    ? `This ticket has an email special for ${guest.displayName}. Remove it before changing the guest.`
    : null;
}

function refusalOf(
  previous: RestaurantPosTicket,
  snapshot: BootstrapSnapshot | null,
  patch: TicketPatch,
  cartChanged: boolean,
): string | null {
  const lock = regulatorLockRefusal(previous);
  const breaksLock =
    lock !== null && (cartChanged || changesGuest(previous, patch) || changesTotal(snapshot, previous, patch));
  return breaksLock ? lock : offeredGuestRefusal(previous, patch);
}

/**
 * The ticket after a change of what the cashier chose. A patch is refused whole while the regulator is checking the
 * order whose cart, guest or total it changes, or when it gives one guest's offer to another: the answer is then the old
 * ticket, which says why in `checkoutError`.
 */
export function createNextTicket(
  previous: RestaurantPosTicket,
  snapshot: BootstrapSnapshot | null,
  patch: TicketPatch,
): RestaurantPosTicket {
  const cart = patch.cart ?? previous.cart;
  const cartChanged = !hasSameLines(cart, previous.cart);
  const refusal = refusalOf(previous, snapshot, patch, cartChanged);
  if (refusal) return { ...previous, checkoutStatus: 'error', checkoutError: refusal };

  const couponIsStale = cartChanged && hasStaleCoupon({ ...previous, cart }, snapshot);
  const rewardLapses =
    Boolean(previous.loyaltyRedemption) &&
    patch.loyaltyRedemption === undefined &&
    cartChanged &&
    !hasRewardedGoods(previous.rewardedCart ?? previous.cart, cart);
  const discount = patch.cartDiscount === undefined ? previous.cartDiscount : patch.cartDiscount;
  const isUncounted =
    Boolean(discount) &&
    cart.length > 0 &&
    reviewedCartDiscount(cart, discount, isCannabisStore(snapshot)) !== discount;
  const startsNewSale =
    previous.checkoutStatus === 'completed' ||
    (previous.cart.length === 0 && cart.length > 0 && previous.latestOrderId != null);

  function lostDiscount(): string | null {
    // Said anew after a refusal, it would take the place of "Recording cash payment...".
    if (patch.checkoutStatus === 'submitting') return null;
    // Nobody reads the screen between two items or on the way to the next, and what was lost is still lost.
    const isOnTheWay = (cartChanged || patch.pageIndex !== undefined) && !changesGuest(previous, patch);
    const earlier = isOnTheWay && previous.checkoutStatus === 'idle' && cart.length > 0 ? previous.checkoutError : null;
    if (earlier && !cartChanged) return earlier;

    // What is said now takes the place of what was said before.
    const isRewardLost = rewardLapses || (isUncounted && earlier?.includes(REPEAT_REWARD));
    const toRepeat = [
      couponIsStale && 'Reapply the coupon to update the discount.',
      isRewardLost && REPEAT_REWARD,
      isUncounted && (couponIsStale || isRewardLost) && REPEAT_DISCOUNT,
    ].filter(Boolean);
    if (toRepeat.length > 0) return ['Cart changed.', ...toRepeat].join(' ');
    if (isUncounted) return DISCOUNT_NOT_COUNTED;
    const leftOrderId = startsNewSale && previous.appliedPromo ? leftOrderIdOf(previous) : null;
    if (leftOrderId !== null) return `The coupon stayed with order #${leftOrderId}. Apply it again.`;
    // Once the item discount is gone, the ticket's counts again by itself.
    return earlier === DISCOUNT_NOT_COUNTED ? null : (earlier?.replace(` ${REPEAT_DISCOUNT}`, '') ?? null);
  }

  return {
    ...previous,
    checkoutStatus: 'idle',
    checkoutError: lostDiscount(),
    // Its code stays, so that it can be counted anew before the ticket is charged.
    ...(couponIsStale && { appliedPromoOrderId: null }),
    ...(rewardLapses && { loyaltyRedemption: null }),
    ...(patch.loyaltyRedemption !== undefined && { rewardedCart: patch.loyaltyRedemption && cart }),
    ...(startsNewSale && newSale()),
    selectedOrderTypeId: previous.selectedOrderTypeId ?? resolveOrderTypeId(snapshot, previous.serviceMode),
    selectedPaymentCapabilityId: previous.selectedPaymentCapabilityId ?? resolveDefaultPaymentCapabilityId(snapshot),
    ...(cartChanged && NO_AUTHORIZATIONS),
    ...patch,
    cart,
  };
}
