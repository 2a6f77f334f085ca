// No caller in the app.
import { trimmedText } from '@brivel/core/values';
import { roundPlainCurrency } from '../../money';
import { couponNumber, type CouponFields } from '../coupon';
import { extractCouponApply } from '../discount';

export interface CouponSample {
  before: number;
  discount: number;
  after: number;
}

/** What the offer does to one eligible line on one of its days. A weight offer reads the quantity as grams. */
export function couponSamplePreview(draft: CouponFields, basePrice: number, quantity: number): CouponSample | null {
  const usable = Number.isFinite(basePrice) && basePrice >= 0 && Number.isFinite(quantity) && quantity > 0;
  if (!usable || trimmedText(draft.couponValue) === '') return null;
  const before = roundPlainCurrency(basePrice * quantity);
  if (before < couponNumber(draft.minimumAmount)) return null;

  const coupon: CouponFields = {
    ...draft,
    id: 0,
    activeWeekdays: [],
    productIds: [],
    categoryIds: [],
    allowedVariants: {},
    // In the editor a limit of 0 means none.
    maximumEligibleGrams: couponNumber(draft.maximumEligibleGrams) > 0 ? draft.maximumEligibleGrams : null,
  };
  const line = { basePrice, quantity, productCannabisModel: { cannabisQuantity: 1, uom: 'g' } };
  const discount = extractCouponApply(coupon, before, [line], { minimumLineAmount: 0.01 })?.appliedValue ?? 0;
  return discount > 0 ? { before, discount, after: roundPlainCurrency(before - discount) } : null;
}
