import type { CartLineItem } from '@brivel/records';
import { computeCartLineSubtotal, computeCartLineUnitPrice } from '../cart/line-pricing';
import { plainCents } from '../money';

function withSubtotal(line: CartLineItem, subtotal: number): CartLineItem {
  const unitPrice = subtotal / line.quantity;
  if (line.discountedUnitPrice != null) return { ...line, discountedUnitPrice: unitPrice };
  const change = unitPrice - computeCartLineUnitPrice(line);
  return { ...line, unitPrice: line.unitPrice + change, basePrice: (line.basePrice ?? line.unitPrice) + change };
}

/**
 * The lines with so many cents more on the last of them that isn't free. What would take a line below 0 goes to the one
 * before it.
 */
export function withOddCents(lines: readonly CartLineItem[], cents: number): { lines: CartLineItem[]; left: number } {
  let left = cents;
  const borne = [...lines].reverse().map((line) => {
    const own = plainCents(computeCartLineSubtotal(line));
    const share = own === 0 ? 0 : Math.max(left, -own);
    left -= share;
    return share === 0 ? line : withSubtotal(line, (own + share) / 100);
  });
  return { lines: borne.reverse(), left };
}
