import { cashierApi, serviceClock } from '@brivel/api';
import { isNativeOfflineCardId } from '@brivel/offline';
import {
  calculateMobileTicketDraft,
  checkoutRepository,
  hasOrderPromo,
  putCouponOn,
  requestedLoyaltyDiscount,
  savedMobileCheckoutOrderId,
  type MobileTicketDraft,
} from '@brivel/payments';
import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import { isHeldAtState } from '@brivel/regulator';
import {
  cannabisPennySubtotalFloor,
  couponCartFingerprint,
  couponCodeFromScan,
  couponNeedsCartRevalidation,
  couponRequirement,
  extractCouponApply,
  plainDollars,
  roundPlainCurrency,
  type CouponFields,
} from '@brivel/sale-rules';
import { getDisplayError } from '../../display-error';
import { isCannabisStore, storeIdOf } from '../../state/store-facts';
import { heldOrderRefusal, isHeldByRegulator, regulatorLockRefusal } from '../../ticket/next-ticket';
import type { RestaurantPosActionContext } from '../action-context.types';
import { wasPaidOffline } from '../checkout/earlier-offline-payment';
import { couponCustomerRequirement } from './coupon-customer';
import { holdOpenSale, OFFLINE_CARD_UNRESOLVED, underQuote } from './order-in-hand';

/** What can still come off a cannabis ticket before a line would cost less than a cent. */
function roomAboveFloor(ticket: RestaurantPosTicket, { subtotal, cartDiscount }: MobileTicketDraft): number {
  const taken = cartDiscount + requestedLoyaltyDiscount(ticket);
  return Math.max(0, roundPlainCurrency(subtotal - cannabisPennySubtotalFloor(ticket.cart) - taken));
}

/** What the coupon takes off this ticket. Throws the reason when it takes nothing. */
function priceCoupon(coupon: CouponFields, snapshot: BootstrapSnapshot, ticket: RestaurantPosTicket) {
  const { cart } = ticket;
  const now = serviceClock.now();
  const draft = calculateMobileTicketDraft(snapshot, ticket);
  const { subtotal } = draft;
  const unmet =
    couponCustomerRequirement(coupon, ticket.selectedGuest?.id, ticket.anonymousGuest) ??
    couponRequirement(coupon, subtotal, cart, now);
  if (unmet) throw new Error(unmet);

  const isCannabis = isCannabisStore(snapshot);
  const apply = extractCouponApply(coupon, subtotal, cart, { now, minimumLineAmount: isCannabis ? 0.01 : 0 });
  if (!apply) throw new Error('Promo code response was not recognized.');

  const most = isCannabis ? roomAboveFloor(ticket, draft) : subtotal;
  const amount = Math.min(apply.appliedValue, most);
  // One that takes all there is may be worth more on a larger cart.
  const isForThisCart = couponNeedsCartRevalidation(coupon) || amount === most;
  if (amount > 0) return { couponId: apply.couponId, amount, isForThisCart };
  throw new Error(
    isCannabis
      ? 'This cannabis ticket is already at its $0.01-per-item discount minimum.'
      : 'This coupon does not reduce the order.',
  );
}

/** A coupon lives on an order, so a ticket without one is saved first. Null when the sale has ended meanwhile. */
async function saveForCoupon(
  context: RestaurantPosActionContext,
  snapshot: BootstrapSnapshot,
  ticket: RestaurantPosTicket,
  isOpen: () => boolean,
): Promise<number | null> {
  if ((await wasPaidOffline(context)) || !isOpen()) return null;
  const { orderId } = await checkoutRepository.saveCouponTicket(snapshot, underQuote(context, ticket));
  if (!isOpen()) return null;
  if (!orderId) throw new Error('The ticket could not be saved. The coupon was not applied.');
  context.stampTicket({ latestOrderId: orderId, checkoutStatus: 'idle' });
  return orderId;
}

export async function applyCouponCode(context: RestaurantPosActionContext, text: string): Promise<void> {
  const { ticketRef, setTicketError, stampTicket, orderMutationInFlightRef } = context;
  const ticket = ticketRef.current;
  if (ticket.cartDiscount?.totalIncludingTax != null) {
    return setTicketError('Remove the total including tax before applying a promo.');
  }
  const code = couponCodeFromScan(text);
  if (!code) return;

  const snapshot = context.snapshotRef.current;
  const storeId = storeIdOf(snapshot);
  if (!snapshot || !storeId) return setTicketError('Store bootstrap must finish before a promo code can be applied.');
  if (!context.workspaceSession.tokenConfigured) {
    return setTicketError('A saved bearer token is required to apply promo codes.');
  }
  if (!context.networkOnline) return setTicketError('Connect to the internet before applying a coupon.');
  if (orderMutationInFlightRef.isTaken()) return;
  if (ticket.cart.length === 0) return setTicketError('Add items before applying a coupon.');
  // The service knows nothing of that id, and an order in its place would let the ticket be paid again.
  if (isNativeOfflineCardId(ticket.latestOrderId)) return setTicketError(OFFLINE_CARD_UNRESOLVED);
  const lock = regulatorLockRefusal(ticket);
  if (lock) return setTicketError(lock);

  const isOpen = holdOpenSale(context);
  const release = orderMutationInFlightRef.take();
  const endLoading = context.showLoading();
  try {
    const coupon = await cashierApi.coupons.getByCode(storeId, code);
    if (!isOpen()) return;
    if (!coupon) throw new Error('Promo code was not found.');
    const { couponId, amount, isForThisCart } = priceCoupon(coupon, snapshot, ticket);

    // Also a send that fails later on may have given the ticket its order.
    if (ticketRef.current.latestOrderId === null) await context.awaitCurrentAutosendMutation();
    if (!isOpen()) return;
    const orderId = ticketRef.current.latestOrderId ?? (await saveForCoupon(context, snapshot, ticket, isOpen));
    if (orderId === null) return;

    // The state was told another total, under Orders or at another station.
    if (isCannabisStore(snapshot) && (await isHeldAtState(orderId))) {
      throw new Error(heldOrderRefusal(orderId, 'changing'));
    }
    await putCouponOn(orderId, ticket.clientOrderKey, { couponId, amount }, isOpen);
    if (!isOpen()) return;
    if (ticketRef.current.latestOrderId === orderId) {
      const pricedFor = isForThisCart && { cartFingerprint: couponCartFingerprint(ticket.cart) };
      stampTicket({ appliedPromoOrderId: orderId, appliedPromo: { code, amount, ...pricedFor } });
    }
    // Or the refusal of the code tried before would stand beside this one's success.
    setTicketError(null);
    // The ticket's own discount may still not count, and says so again.
    context.changeTicket({ checkoutStatus: ticketRef.current.checkoutStatus });
    const { appliedPromo: last } = ticket;
    const isReplaced = last && last.code !== code;
    const lost = isReplaced ? ` It took the place of ${last.code}, which took off ${plainDollars(last.amount)}.` : '';
    context.showReady(`Promo applied to order #${orderId}.${lost}`);
  } catch (error) {
    if (!isOpen()) return;
    stampTicket({ latestOrderId: savedMobileCheckoutOrderId(error) ?? ticketRef.current.latestOrderId });
    setTicketError(getDisplayError(error));
  } finally {
    endLoading();
    release?.();
  }
}

/**
 * Counts a coupon anew whose cart has changed since, as when it was scanned first and the rest rung up afterwards.
 * False, with the reason shown, when it takes nothing off any more: it is forgotten then, and the next try goes on
 * without it.
 */
export async function renewCoupon(context: RestaurantPosActionContext): Promise<boolean> {
  const { ticketRef } = context;
  const { appliedPromo, cartDiscount } = ticketRef.current;
  if (!appliedPromo || hasOrderPromo(ticketRef.current) || !context.networkOnline) return true;
  // What the customer pays was typed in since, or the state has heard of it. Neither takes a coupon.
  if (cartDiscount?.totalIncludingTax != null || isHeldByRegulator(ticketRef.current)) return true;
  const isOpen = holdOpenSale(context);
  await applyCouponCode(context, appliedPromo.code);
  if (!isOpen()) return false;
  if (hasOrderPromo(ticketRef.current)) return true;
  const { checkoutError } = ticketRef.current;
  // Only now: a kill during the wait must not lose it without a word.
  context.stampTicket({ appliedPromo: null });
  if (checkoutError) context.setTicketError(`Coupon ${appliedPromo.code} was taken off. ${checkoutError}`);
  return false;
}
