import type { CartLineItem, LineDiscount } from '@brivel/records';
import { roundLineCurrency, withoutNoise } from '../money';
import { calculateCartLinePricing, computeCartLineUnitPrice, type LinePricingInput } from './line-pricing';

const CAPPED = 'Cannabis penny minimum';

/**
 * Cannabis may not be given away: a discount that would leave less than a cent is cut down to leave one for each unit,
 * and at least one for the line.
 */
export function withPennyMinimum(priced: LinePricingInput): LineDiscount | null {
  const { qty, lineDiscount = null } = priced;
  const { gross, net } = calculateCartLinePricing(priced);
  if (!lineDiscount || qty <= 0 || net >= 0.01) return lineDiscount;

  // The service stores a price per unit in whole cents: half a unit must cost 0.02 for the line to cost 0.01.
  const leastUnitPrice = Math.ceil(withoutNoise(Math.max(1, 1 / qty))) / 100;
  const least = roundLineCurrency(leastUnitPrice * qty);
  // By the same rounding, all but a cent off 1.25 g may take that cent too.
  const discount = [least, least + 0.01]
    .map((left): LineDiscount => ({ label: CAPPED, mode: 'fixed', value: roundLineCurrency(gross - left) }))
    .find((capped) => calculateCartLinePricing({ ...priced, lineDiscount: capped }).net >= 0.01);
  return discount && discount.value > 0 ? discount : null;
}

/**
 * The cart with that minimum on every line: a discount that was given to two units may be worth more than one. Gives
 * back the very list when nothing changed.
 */
export function keepPennyMinimums(cart: CartLineItem[]): CartLineItem[] {
  const kept = cart.map((line): CartLineItem => {
    const { lineDiscount, ...plain } = line;
    if (!lineDiscount) return line;
    const discount = withPennyMinimum({ unitPrice: computeCartLineUnitPrice(line), qty: line.quantity, lineDiscount });
    if (discount === lineDiscount) return line;
    return discount ? { ...plain, lineDiscount: discount } : plain;
  });
  return kept.every((line, index) => line === cart[index]) ? cart : kept;
}
