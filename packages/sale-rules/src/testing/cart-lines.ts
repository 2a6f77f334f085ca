import type { CartLineItem } from '@brivel/records';

/** One unit of product 1 at 10.00, unless the fields say otherwise. */
export function cartLine(fields: Partial<CartLineItem> = {}): CartLineItem {
  const unitPrice = fields.unitPrice ?? 10;
  return {
    lineId: 'a',
    productId: 1,
    categoryId: 1,
    name: 'Taco',
    quantity: 1,
    lineType: 'product',
    unitPrice,
    basePrice: unitPrice,
    ...fields,
  };
}

/** The amounts' sum in whole cents. */
export function centsOf(...amounts: number[]): number {
  return amounts.reduce((sum, amount) => sum + Math.round(amount * 100), 0);
}
