import { cannabisProductClassification } from '@brivel/cannabis';
import type { CartLineItem, LineDiscount } from '@brivel/records';
import { notBelowZero, roundLineCurrency, sumOf, withoutNoise } from '../money';
import { newLineId, type LineIdSource } from './line-id';
import { hasOptions, resolveCartLineDiscount } from './line-pricing';
import { createCartLineItem, type CartProduct } from './new-lines';

type Cart = readonly CartLineItem[];

function changeLine(cart: Cart, lineId: string, change: (line: CartLineItem) => CartLineItem): CartLineItem[] {
  return cart.map((line) => (line.lineId === lineId ? change(line) : line));
}

function hasPricesOf(line: CartLineItem, { price, adultUsePrice, medicalPrice }: CartProduct): boolean {
  // The line's own price, whatever a deal or the ticket's sale mode makes of it.
  const ownPrice = line.adultUseUnitPrice ?? line.originalUnitPrice ?? line.unitPrice;
  return ownPrice === (adultUsePrice ?? price) && (line.medicalUnitPrice ?? null) === (medicalPrice ?? null);
}

/** A unit added to any other line would inherit options, a note or a price that nobody chose for it. */
function isPlainLineOf(line: CartLineItem, product: CartProduct): boolean {
  return (
    line.productId === product.id &&
    hasPricesOf(line, product) &&
    !line.lineNote &&
    line.lineType !== 'custom' &&
    line.lineType !== 'bundle_parent' &&
    line.lineType !== 'bundle_child' &&
    !hasOptions(line) &&
    line.discountedLineTotal == null &&
    line.discountedUnitPrice == null &&
    !line.lineDiscount &&
    !line.marketingOfferCode
  );
}

/** One more unit: on the product's first plain line, else on a new one. */
export function addProductToCart(cart: Cart, product: CartProduct, ids?: LineIdSource): CartLineItem[] {
  const target = cart.findIndex((line) => isPlainLineOf(line, product));
  if (target < 0) return [...cart, createCartLineItem(product, ids)];
  return cart.map((line, index) => (index === target ? { ...line, quantity: withoutNoise(line.quantity + 1) } : line));
}

export function addConfiguredCartLine(cart: Cart, line: CartLineItem, ids?: LineIdSource): CartLineItem[] {
  return [...cart, { ...line, lineId: line.lineId || newLineId('line', 7, ids) }];
}

function withDiscount(line: CartLineItem, discount: LineDiscount | null | undefined): CartLineItem {
  const { lineDiscount: _replaced, ...plain } = line;
  const lineDiscount = discount && resolveCartLineDiscount({ ...plain, lineDiscount: discount });
  return lineDiscount ? { ...plain, lineDiscount } : plain;
}

/** Puts an edited line in the old one's place. It keeps the old id and discount, and cannabis stays cannabis. */
export function replaceConfiguredCartLine(cart: Cart, lineId: string, edited: CartLineItem): CartLineItem[] {
  return changeLine(cart, lineId, (old) => {
    const line = { ...edited, lineId };
    if (cannabisProductClassification(old) === 'REGULATED') line.cannabisClassification = 'REGULATED';
    return withDiscount(line, edited.lineDiscount ?? old.lineDiscount);
  });
}

function storedUnitPrice({ discountedUnitPrice, discountedLineTotal, quantity }: CartLineItem): number | undefined {
  if (discountedUnitPrice != null) return discountedUnitPrice;
  return discountedLineTotal != null && quantity > 0 ? discountedLineTotal / quantity : undefined;
}

/** Raises or lowers a line's quantity. A line that reaches 0 leaves the cart. */
export function updateCartLineQuantity(cart: Cart, lineId: string, change: number): CartLineItem[] {
  const changed = changeLine(cart, lineId, (line) => {
    const quantity = withoutNoise(line.quantity + change);
    const discountedUnitPrice = storedUnitPrice(line);
    if (discountedUnitPrice === undefined) return { ...line, quantity };
    const discountedLineTotal = roundLineCurrency(discountedUnitPrice * quantity);
    return { ...line, quantity, discountedUnitPrice, discountedLineTotal };
  });
  return changed.filter((line) => line.quantity > 0);
}

/** Sets or removes a line's discount. A stored discounted price goes too, since it would override the change. */
export function updateCartLineDiscount(cart: Cart, lineId: string, discount?: LineDiscount | null): CartLineItem[] {
  return changeLine(cart, lineId, ({ discountedUnitPrice: _unit, discountedLineTotal: _total, ...line }) =>
    withDiscount(line, discount),
  );
}

export function removeCartLine(cart: Cart, lineId: string): CartLineItem[] {
  return cart.filter((line) => line.lineId !== lineId);
}

/** A bundle counts as the items in it. */
export function computeCartItemCount(cart: Cart): number {
  return withoutNoise(sumOf(cart, (line) => (line.lineType === 'bundle_parent' ? 0 : notBelowZero(line.quantity))));
}
