/*
 * Builds the cart lines that a tapped product or a keypad amount starts as, and copies existing
 * lines. Each new line has quantity 1 and equal unit and base prices, so that options added later
 * are counted on top of the bare price.
 */
import { withoutAbsent } from '@brivel/core/values';
import type { CartLineItem, PosProduct } from '@brivel/records';
import { roundLineCurrency } from '../money';
import { newLineId, type LineIdSource } from './line-id';

export type CartProduct = Pick<PosProduct, 'id' | 'name' | 'categoryId' | 'price'> & Partial<PosProduct>;

export function createCartLineItem(product: CartProduct, ids?: LineIdSource): CartLineItem {
  // The adult-use price falls back to the normal price, but a missing medical price stays null
  // rather than borrowing it. The product's price is taken as it is, without rounding.
  return withoutAbsent<CartLineItem>({
    lineId: newLineId(`line_${product.id}`, 5, ids),
    productId: product.id,
    dineInOnly: product.dineInOnly === true,
    allowedOrderTypeIds: product.allowedOrderTypeIds ?? undefined,
    categoryId: product.categoryId,
    name: product.name,
    quantity: 1,
    unitPrice: product.price,
    basePrice: product.price,
    adultUseUnitPrice: product.adultUsePrice ?? product.price,
    medicalUnitPrice: product.medicalPrice ?? null,
    lineType: 'product',
    cannabisClassification: product.cannabisClassification,
    productCannabisModel: product.productCannabisModel ?? product.productCannabis ?? null,
  });
}

/** A line for an amount typed on the keypad. */
export function createCustomKeypadLine(amount: number, name = 'Keypad Product', ids?: LineIdSource): CartLineItem {
  // Rounded once, so that both price fields hold the same whole cents.
  const price = roundLineCurrency(amount);
  return {
    lineId: newLineId('custom', 5, ids),
    productId: 0,
    cannabisClassification: 'MERCHANDISE',
    categoryId: 0,
    name,
    quantity: 1,
    unitPrice: price,
    basePrice: price,
    lineType: 'custom',
  };
}

/** A copy whose variants and add-ons can be changed without touching the line. No caller in the app. */
export function deepCopyCartLineItem(line: CartLineItem): CartLineItem {
  // The spread is shallow: without the next two steps both lists would be shared, and other nested
  // values, such as the discount, still are.
  const copy = { ...line };
  if (line.variants) copy.variants = line.variants.map((variant) => ({ ...variant }));
  if (line.addons) copy.addons = line.addons.map((addon) => ({ ...addon }));
  return copy;
}
