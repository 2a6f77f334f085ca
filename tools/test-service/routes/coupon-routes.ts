import { textOf } from '@brivel/core/values';
import { route } from '@brivel/demo';
import type { StaffRoute } from '../demo-bridge';

/** The demo has no coupons. What one takes off is worked out by the register. */
export const couponRoutes: readonly StaffRoute[] = [
  route('GET', 'promo-code/client-type/cashier/{n}', ({ business }) => business.coupons),
  route('GET', 'promo-code/cashier/{n}/{text}', ({ business }, _, escapedCode) => {
    const code = decodeURIComponent(escapedCode).toLowerCase();
    const coupon = business.coupons.find(({ couponCode }) => textOf(couponCode).toLowerCase() === code);
    if (!coupon) throw new Error('This promo code is unknown.');
    return coupon;
  }),
];
