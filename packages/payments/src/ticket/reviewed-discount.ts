import { numberOr } from '@brivel/core/values';
import type { CartDiscount, CartLineItem } from '@brivel/records';

function hasItemDiscount(line: CartLineItem): boolean {
  return (
    numberOr(line.lineDiscount?.value, 0) > 0 ||
    (line.discountedUnitPrice != null && line.discountedUnitPrice < line.unitPrice) ||
    (line.discountedLineTotal != null && line.discountedLineTotal < line.unitPrice * line.quantity)
  );
}

/** Names the cart's item discounts, whatever the order of its lines. Null when no line has one. */
export function productDiscountKey(cart: readonly CartLineItem[]): string | null {
  if (!cart.some(hasItemDiscount)) return null;
  const entries = [...cart]
    .sort((one, other) => one.lineId.localeCompare(other.lineId))
    .map(({ lineId, quantity, unitPrice, lineDiscount, discountedUnitPrice, discountedLineTotal }) => [
      lineId,
      quantity,
      unitPrice,
      lineDiscount ? [lineDiscount.mode, lineDiscount.value, lineDiscount.perUnit === true] : null,
      discountedUnitPrice ?? null,
      discountedLineTotal ?? null,
    ]);
  return JSON.stringify(entries);
}

/** In a cannabis store a ticket discount stacks only on the item discounts that it was reviewed against. */
export function reviewedCartDiscount(
  cart: readonly CartLineItem[],
  cartDiscount: CartDiscount | null | undefined,
  isCannabis: boolean,
): CartDiscount | null {
  if (!isCannabis || !cartDiscount) return cartDiscount ?? null;
  return productDiscountKey(cart) === (cartDiscount.productDiscountKey || null) ? cartDiscount : null;
}
