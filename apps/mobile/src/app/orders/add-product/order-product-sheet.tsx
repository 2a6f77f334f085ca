import { restoreOrderGuest } from '@brivel/cannabis';
import { useActiveCashierSession } from '@brivel/core';
import type { CartLineItem, SavedOrder } from '@brivel/records';
import { useMemo } from 'react';
import { ProductDetailModal, type ProductDetailModalProps } from '../../catalog';

interface OrderProductSheetProps extends Pick<
  ProductDetailModalProps,
  'product' | 'loading' | 'onClose' | 'onAddToCart'
> {
  readonly order: SavedOrder;
  readonly storeId?: number | null;
  readonly editingLine?: CartLineItem;
}

/** The product sheet for one line of a saved order: a new one, or the one that is given. */
export function OrderProductSheet(props: OrderProductSheetProps) {
  const { order, storeId = order.storeId, editingLine, ...sheet } = props;
  const { stationId } = useActiveCashierSession();
  const scaleContext = useMemo(() => ({ storeId, stationId }), [storeId, stationId]);
  const saleMode = useMemo(() => (restoreOrderGuest(order).medical ? 'MEDICAL' : 'ADULT_USE'), [order]);
  const cart = useMemo(() => (editingLine ? [editingLine] : []), [editingLine]);
  return (
    <ProductDetailModal
      {...sheet}
      visible
      initialCart={cart}
      editingLine={editingLine}
      editingLineId={editingLine?.lineId}
      saleMode={saleMode}
      scaleContext={scaleContext}
      // Only the first line of the cart is taken, so a recommendation that was added beside it would be lost.
      recommendationsEnabled={false}
    />
  );
}
