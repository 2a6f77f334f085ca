import { textOf } from '@brivel/core/values';
import { route } from '@brivel/demo';
import { askDemo, type StaffRequest, type StaffRoute } from '../demo-bridge';

/** The demo takes the amount off, and forgets whose it was: without the coupon, a receipt's total is too high. */
function setCoupon(request: StaffRequest, orderId: string, couponId?: string): unknown {
  const { business, state } = request;
  const couponModel = business.coupons.find(({ id }) => id === Number(couponId)) ?? null;
  for (const order of state.orders.filter(({ id }) => id === Number(orderId))) Object.assign(order, { couponModel });
  return askDemo(request);
}

/** The demo has no coupons. What one takes off is worked out by the register. */
export const couponRoutes: readonly StaffRoute[] = [
  route('GET', 'promo-code/client-type/cashier/{n}', ({ business }) => business.coupons),
  route('GET', 'promo-code/cashier/{n}/{text}', ({ business }, _, escapedCode) => {
    const code = decodeURIComponent(escapedCode).toLowerCase();
    const coupon = business.coupons.find(({ couponCode }) => textOf(couponCode).toLowerCase() === code);
    if (!coupon) throw new Error('This promo code is unknown.');
    return coupon;
  }),
  route('PATCH', 'order/{n}/coupon/{n}/{text}', setCoupon),
  route('PATCH', 'order/{n}/remove-coupon', (request, orderId) => setCoupon(request, orderId)),
];
