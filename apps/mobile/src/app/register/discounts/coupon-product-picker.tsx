/*
 * Lets the cashier choose the product that a coupon gives free, in the ordinary product sheet held
 * to a quantity of one. The coupon's first product id is loaded and narrowed to the allowed
 * choices, and the sheet hands back a whole cart. That cart reaches the caller only if it adds
 * exactly one unit the coupon discounts; otherwise the sheet shows an error.
 */
import { catalogRepository } from '@brivel/catalog';
import { createLatest, tell, useAuthStore } from '@brivel/core';
import type { CannabisSaleMode, CartLineItem, ProductDetail } from '@brivel/records';
import { couponProductForSelection, extractCouponApply, type CouponDefinition } from '@brivel/sale-rules';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { ProductDetailModal } from '../../catalog';
import { useFlowInstance } from '../../common';

export interface CouponProductPickerProps {
  readonly coupon: CouponDefinition;
  readonly initialCart: readonly CartLineItem[];
  readonly saleMode?: CannabisSaleMode;
  readonly onCancel: () => void;
  /** Gets the whole cart. False refuses it. */
  readonly onConfirm: (cart: CartLineItem[]) => Promise<unknown>;
}

/** Exactly one unit more than before, and one that the coupon takes something off. */
export function addsCouponUnit(
  coupon: CouponDefinition,
  before: readonly CartLineItem[],
  cart: readonly CartLineItem[],
): boolean {
  // Compares by line: a line going from 2 to 3 counts as one added unit, and a new line counts in
  // full. Two lines that each grow by one are refused.
  const had = new Map(before.map((line) => [line.lineId, line.quantity]));
  const added = cart
    .map((line) => ({ ...line, quantity: line.quantity - (had.get(line.lineId) ?? 0) }))
    .filter((line) => line.quantity > 0);
  // Only the added unit is priced, with a subtotal of 0, so the discount cannot come from items
  // already on the ticket.
  return added.length === 1 && added[0]?.quantity === 1 && Boolean(extractCouponApply(coupon, 0, added)?.appliedValue);
}

/** The product sheet for the one free item of a coupon, with only the choices that the coupon allows. */
export function CouponProductPicker({ coupon, initialCart, saleMode, onCancel, onConfirm }: CouponProductPickerProps) {
  const [loaded, setLoaded] = useState<{ coupon: CouponDefinition; product: ProductDetail } | null>(null);
  const [error, setError] = useState<string | null>(null);
  const loads = useFlowInstance(createLatest);
  // The product is kept with its coupon, so after a change of coupon the sheet shows loading and
  // not the former product.
  const product = loaded?.coupon === coupon ? loaded.product : null;
  // A regulator's product is prepared for a store. The fixed quantity keeps the scale out of it.
  const storeId = useAuthStore((account) => account.storeId);
  const scaleContext = useMemo(() => ({ storeId }), [storeId]);

  // An effect event sees the latest onCancel without being a dependency, so a new callback from
  // the parent does not load the product again.
  const giveUp = useEffectEvent(() => {
    void tell('Coupon', 'Could not load the coupon product. Try again.');
    onCancel();
  });
  useEffect(() => {
    const isCurrent = loads.begin();
    catalogRepository.getProductById(Number(coupon.productIds?.[0])).then(
      (detail) => isCurrent() && setLoaded({ coupon, product: couponProductForSelection(detail, coupon) }),
      () => isCurrent() && giveUp(),
    );
    // Closing the sheet or changing the coupon drops the pending answer, so a late failure cannot
    // cancel the next choice.
    return () => loads.cancel();
  }, [coupon, loads]);

  function accept(cart: CartLineItem[]) {
    if (addsCouponUnit(coupon, initialCart, cart)) return onConfirm(cart);
    setError('Choose one eligible item with an allowed choice.');
    return false;
  }

  return (
    <ProductDetailModal
      visible
      coupon={coupon}
      product={product}
      loading={!product && !error}
      initialCart={initialCart}
      saleMode={saleMode}
      fixedQuantity={1}
      scaleContext={scaleContext}
      recommendationsEnabled={false}
      offerNotice="One of this product is free with the coupon, its allowed choices included."
      externalError={error}
      onClose={onCancel}
      onAddToCart={accept}
    />
  );
}
