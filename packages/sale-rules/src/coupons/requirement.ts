/*
 * Finds the first thing that keeps a coupon from being used and words it for the cashier.
 * Availability comes first, then the minimum, then the targets, then the rules of the discount
 * type. For special prices the last step runs the real discount calculation, so an offer that
 * would save nothing isn't reported as ready.
 */
import { textOf } from '@brivel/core/values';
import { ARITHMETIC_NOISE, plainDollars, sumOf } from '../money';
import { allowedVariantGroups } from './allowed-variants';
import { couponAvailabilityReason } from './availability';
import { couponNumber, isTargetedCoupon, type CouponFields } from './coupon';
import { applyToEligibleLines } from './discount';
import { couponEligibleLines, wholeUnitsOf, type CouponEligibleLine, type CouponLines } from './eligible-lines';
import { largestProductWeight, WEIGHT_TOLERANCE_GRAMS } from './weight-savings';

export function couponCartRequirement(subtotal: number, minimum = 0): string | null {
  if (subtotal <= 0) return 'Add items to use';
  // Lines that make up the minimum exactly may add up to a hair under it.
  const shortfall = minimum - subtotal;
  return shortfall > ARITHMETIC_NOISE ? `Add ${plainDollars(shortfall)} more to use` : null;
}

function weightRequirement(coupon: CouponFields, eligible: readonly CouponEligibleLine[]): string | null {
  const grams = sumOf(eligible, (line) => line.grams);
  // The cap is held against all eligible lines together: 20 g and 10 g count as 30 g.
  if (grams > couponNumber(coupon.maximumEligibleGrams) + WEIGHT_TOLERANCE_GRAMS) {
    return `Maximum ${textOf(coupon.maximumEligibleGrams)}g per order`;
  }
  const missing = couponNumber(coupon.quantityGrams) - largestProductWeight(eligible);
  // Three decimals hide floating-point noise, and `Number` drops trailing zeros, so 3.500 reads as
  // 3.5.
  return missing > WEIGHT_TOLERANCE_GRAMS ? `Add ${Number(missing.toFixed(3))}g to one eligible product` : null;
}

/** What stands between this cart and the coupon, in words for the cashier, or null when the coupon applies. */
export function couponRequirement(
  coupon: CouponFields,
  subtotal: number,
  lines?: CouponLines,
  now = Date.now(),
): string | null {
  const reason =
    couponAvailabilityReason(coupon, now) ?? couponCartRequirement(subtotal, couponNumber(coupon.minimumAmount ?? 0));
  if (reason) return reason;

  const eligible = couponEligibleLines(coupon, lines);
  // Without lines the cart is unknown, so nothing is said about missing targets.
  if (isTargetedCoupon(coupon) && lines && eligible.length === 0) {
    return allowedVariantGroups(coupon).size > 0
      ? 'Add an eligible item with an allowed meat or topping choice'
      : 'Add an eligible product or category';
  }

  // No discount and a discount of 0 both count as saving nothing. At a special price of 5, a unit
  // at 8 saves 3 and a unit at 4 saves 0.
  const saves = () => Boolean(applyToEligibleLines(coupon, subtotal, eligible, { now })?.appliedValue);
  switch (coupon.discountType) {
    case 'buy_one_get_percent':
      // Units are floored line by line, so a single line of 1.9 counts as 1 and isn't enough.
      return wholeUnitsOf(eligible) < 2 ? 'Add two eligible items' : null;
    case 'fixed_price_item':
      if (!lines) return 'Select to check eligible items';
      return saves() ? null : 'Add an eligible item above the special price';
    case 'fixed_price_weight':
      if (!lines) return 'Select to check eligible weight';
      return (
        weightRequirement(coupon, eligible) ??
        (saves() ? null : 'Eligible products are already at or below the special price')
      );
    default:
      return null;
  }
}
