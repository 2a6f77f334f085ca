import type { CartLineItem } from '@brivel/records';

export function cartLine(changes: Partial<CartLineItem> = {}): CartLineItem {
  return {
    lineId: 'L',
    productId: 7,
    categoryId: 1,
    name: 'Gelato',
    quantity: 1,
    lineType: 'product',
    unitPrice: 10,
    ...changes,
  };
}
