import { numberOr, textOf } from '@brivel/core/values';
import { plainDollars } from '../money';
import { optionalNumber } from '../payload-values';
import type { CouponFields } from './coupon';

/** The offer in a few words, such as "15% off". */
export function couponOfferLabel(coupon: CouponFields): string {
  const value = optionalNumber(coupon.couponValue);
  if (value === undefined) return 'Coupon';
  const type = textOf(coupon.discountType);
  const dollars = plainDollars(value);

  if (type === 'fixed_price_item') {
    const offer = value === 0 ? 'Free item' : `${dollars} per item`;
    const mostItems = numberOr(coupon.maxDiscountedItems, 0);
    return mostItems ? `${offer} · up to ${mostItems} per order` : offer;
  }
  if (type === 'fixed_price_weight') {
    // An offer that is being set up has a price before it has a weight.
    const grams = optionalNumber(coupon.quantityGrams);
    const offer = `${dollars} per ${grams === undefined ? 'qualifying weight' : `${grams}g`}`;
    const mostGrams = numberOr(coupon.maximumEligibleGrams, 0);
    return mostGrams ? `${offer} · max ${mostGrams}g per order` : offer;
  }
  if (type === 'buy_one_get_percent') return `Buy 1, get 1 ${value}% off`;
  return type.startsWith('percent') ? `${value}% off` : `${dollars} off`;
}
