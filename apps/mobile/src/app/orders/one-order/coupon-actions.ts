/*
 * Applies promo codes to a saved order, either typed in or tied to a product that must be added
 * first. handleApplyPromo checks the input and lets redeemCode look up the coupon, test its
 * conditions and send the amount. handleCouponProductConfirm adds the product, fetches the order
 * anew and passes it to handleApplyPromo with the coupon's code. Outcomes reach the user through
 * the context's message line.
 */
import { cashierApi } from '@brivel/api';
import { createExclusive, tell } from '@brivel/core';
import { errorMessage, numberOr, positiveIdOf } from '@brivel/core/values';
import type { CartLineItem, SavedOrder } from '@brivel/records';
import { couponCustomerRequirement } from '@brivel/register';
import {
  cannabisPennySubtotalFloor,
  couponRequirement,
  extractCouponApply,
  roundCurrency,
  type CouponDefinition,
} from '@brivel/sale-rules';
import { addItem, applyCoupon } from '../order-requests';
import { fetchSavedOrder, orderItemPayloadOf, type SavedOrderGuest } from '../saved-order';
import type { ActionContext } from './action-context';
import { minimumLineAmount } from './order-discount';
import { isCannabisOrder } from './order-kind';

/** Whom a coupon that is limited for each customer is counted against. */
export const couponCustomerId = ({ selectedGuest, anonymousGuest }: SavedOrderGuest): number | null =>
  anonymousGuest ? null : positiveIdOf(selectedGuest?.id);

/**
 * Every reason not to apply the coupon is thrown as an error whose text is meant for the user;
 * handleApplyPromo reports it. Nothing is sent until all the checks have passed.
 */
async function redeemCode(order: SavedOrder, storeId: number, code: string, guest: SavedOrderGuest): Promise<void> {
  const { items, subTotal } = order;
  const coupon = await cashierApi.coupons.getByCode(storeId, code);
  if (!coupon) throw new Error('Promo code was not found.');
  const unmet =
    couponCustomerRequirement(coupon, couponCustomerId(guest), guest.anonymousGuest) ??
    couponRequirement(coupon, subTotal, items);
  if (unmet) throw new Error(unmet);

  const cannabis = isCannabisOrder(order);
  const effect = extractCouponApply(coupon, subTotal, items, { minimumLineAmount: minimumLineAmount(cannabis) });
  if (!effect) throw new Error('Could not read discount from promo response.');
  // A cannabis discount must leave the floor standing. With a subtotal of 10 and a floor of 0.02,
  // a coupon worth 12 is cut to 9.98. Other orders have no cap here.
  const most = cannabis ? subTotal - cannabisPennySubtotalFloor(items) : Infinity;
  const amount = roundCurrency(Math.min(effect.appliedValue, most));
  if (amount <= 0) {
    throw new Error(
      cannabis
        ? 'This ticket already has the maximum cannabis discount. Each item must remain at least $0.01.'
        : 'This coupon does not reduce the order.',
    );
  }
  await applyCoupon(order, effect.couponId, amount);
}

/** Neither takes the order's busy flag: each has one of its own. */
export function couponActions(context: ActionContext) {
  const { orderId, getState, setState, refuse, reload, closeSheet } = context;
  // Kept apart from promoBusy because confirming a product calls handleApplyPromo, which returns
  // at once while promoBusy is set.
  const confirming = createExclusive();

  // A fresh order takes the place of the one in the state, which may lack a product that was just
  // added. A given code goes before the typed one.
  async function handleApplyPromo(givenCode?: string | null, freshOrder?: SavedOrder): Promise<void> {
    const { promoBusy, promoCode, guest } = getState();
    const order = freshOrder ?? getState().order;
    if (!order || promoBusy) return;
    const code = (givenCode ?? promoCode).trim();
    const storeId = numberOr(order.storeId, 0);
    if (!code) return refuse('Enter a coupon code.');
    if (storeId <= 0) return refuse('Store is required to validate a promo code.');

    setState({ promoBusy: true, message: null });
    try {
      await redeemCode(order, storeId, code, guest);
      setState({ promoCode: '' });
      closeSheet('discount');
      await context.finish(`Promo applied to order #${order.id}.`);
    } catch (error) {
      // A fresh order means that a product was added just before, so the screen has to catch up
      // even though the coupon failed. The message is set after the reload.
      if (freshOrder) await reload();
      context.report('Promo apply failed.')(error);
    }
    setState({ promoBusy: false });
  }

  /** Answers whether the product is on the order now. */
  async function handleCouponProductConfirm([line]: readonly CartLineItem[]): Promise<boolean> {
    const { order, productCoupon: coupon } = getState();
    // The flag is taken last, so a missing order, line or coupon doesn't leave it held. A second
    // tap during the first confirm gets false.
    const release = order && line && coupon && confirming.take();
    if (!release) return false;
    context.say(null);
    let isAdded = false;
    try {
      await addItem(order, orderItemPayloadOf(line));
      isAdded = true;
      // Cleared as soon as the product is on the order, so a failure of the coupon doesn't invite
      // adding the product again.
      setState({ productCoupon: null });
      // The amount depends on the subtotal and the items, so it has to be worked out from the
      // order with the new product on it. A refused coupon is reported in there and doesn't change
      // the answer, which stays true.
      await handleApplyPromo(coupon.couponCode, await fetchSavedOrder(orderId));
    } catch (error) {
      const reason = errorMessage(error, 'Could not add coupon taco.');
      const text = isAdded ? `Taco added, but the coupon was not applied. ${reason}` : reason;
      // Once the product is on, null is passed in place of the error, so that the combined text is
      // shown and not the bare reason.
      context.report(text)(isAdded ? null : error);
      void tell('Coupon', text);
      if (isAdded) await reload();
    }
    release();
    return isAdded;
  }

  return {
    handleApplyPromo,
    handleCouponProductConfirm,
    setPromoCode: (promoCode: string) => setState({ promoCode }),
    chooseCouponProduct(productCoupon: CouponDefinition): void {
      closeSheet('discount');
      setState({ productCoupon });
    },
    cancelCouponProduct(): void {
      // While a confirm is running the choice stays, as the product may already be on its way to
      // the order.
      if (confirming.isTaken()) return;
      setState({ productCoupon: null });
      context.endDoubt();
    },
  };
}
