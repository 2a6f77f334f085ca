import { cashierApi } from '@brivel/api';
import { tell } from '@brivel/core';
import { errorMessage, numberOr, positiveIdOf, textOf } from '@brivel/core/values';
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
import { fetchSavedOrder, orderItemPayloadOf, type SavedOrderGuest } from '../load-and-save';
import type { ActionContext } from './action-context';
import { minimumLineAmount } from './order-discount';
import { isCannabisOrder } from './order-kind';

/** Whom a coupon that is limited for each customer is counted against. */
export const couponCustomerId = ({ selectedGuest, anonymousGuest }: SavedOrderGuest): number | null =>
  anonymousGuest ? null : positiveIdOf(selectedGuest?.id);

function assertRedeemable({ storeId }: SavedOrder, code: string): void {
  if (!code) throw new Error('Enter a coupon code.');
  if (numberOr(storeId, 0) <= 0) throw new Error('Store is required to validate a promo code.');
}

async function redeemCode(order: SavedOrder, code: string, guest: SavedOrderGuest): Promise<void> {
  const { items, subTotal } = order;
  const coupon = await cashierApi.coupons.getByCode(numberOr(order.storeId, 0), code);
  if (!coupon) throw new Error('Promo code was not found.');
  const unmet =
    couponCustomerRequirement(coupon, couponCustomerId(guest), guest.anonymousGuest) ??
    couponRequirement(coupon, subTotal, items);
  if (unmet) throw new Error(unmet);

  const cannabis = isCannabisOrder(order);
  const effect = extractCouponApply(coupon, subTotal, items, { minimumLineAmount: minimumLineAmount(cannabis) });
  if (!effect) throw new Error('Could not read discount from promo response.');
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

export function couponActions(context: ActionContext) {
  const { orderId, getState, setState, closeSheet } = context;

  async function redeem(order: SavedOrder, code: string): Promise<void> {
    await redeemCode(order, code, getState().guest);
    setState({ promoCode: '' });
    closeSheet('discount');
    await context.finish(`Promo applied to order #${order.id}.`);
  }

  async function handleApplyPromo(givenCode?: string | null): Promise<void> {
    const order = context.idleFacts()?.order;
    const code = (givenCode ?? getState().promoCode).trim();
    if (!order) return;
    await context.run('Promo apply failed.', async () => {
      assertRedeemable(order, code);
      await context.stopUnlessChangeable();
      await redeem(order, code);
    });
  }

  async function addCouponProduct(order: SavedOrder, line: CartLineItem, coupon: CouponDefinition): Promise<boolean> {
    const code = textOf(coupon.couponCode).trim();
    let isAdded = false;
    try {
      assertRedeemable(order, code);
      await addItem(order, orderItemPayloadOf(line), context.stopUnlessChangeable);
      isAdded = true;
      setState({ productCoupon: null });
      await redeem(await fetchSavedOrder(orderId), code);
    } catch (error) {
      const reason = errorMessage(error, 'Could not add coupon taco.');
      const text = isAdded ? `Taco added, but the coupon was not applied. ${reason}` : reason;
      context.report(text)(isAdded ? null : error);
      void tell('Coupon', text);
      if (isAdded) await context.reload();
    }
    return isAdded;
  }

  return {
    handleApplyPromo,
    /** Answers whether the product is on the order now. */
    async handleCouponProductConfirm([line]: readonly CartLineItem[]): Promise<boolean> {
      const order = context.idleFacts()?.order;
      const { productCoupon: coupon } = getState();
      let isAdded = false;
      if (!order || !line || !coupon) return isAdded;
      await context.whileBusy(async () => {
        isAdded = await addCouponProduct(order, line, coupon);
      });
      return isAdded;
    },
    setPromoCode: (promoCode: string) => setState({ promoCode }),
    chooseCouponProduct(productCoupon: CouponDefinition): void {
      closeSheet('discount');
      setState({ productCoupon });
    },
    cancelCouponProduct(): void {
      if (getState().busy) return;
      setState({ productCoupon: null });
      context.endDoubt();
    },
  };
}
