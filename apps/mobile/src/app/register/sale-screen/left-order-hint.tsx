import { useStore } from '@brivel/core';
import { HintRow } from './hint-row';
import type { OfSale } from './sale-screen-flow';

/** The kitchen may be at work on it, and nobody has paid for it. */
export function LeftOrderHint({ sale }: OfSale) {
  const orderId = useStore(sale, (state) => state.leftOrderId);
  if (orderId === null) return null;
  return (
    <HintRow
      text={`Order #${orderId} stays open under Orders.`}
      accessibilityHint="Opens the order"
      onPress={() => sale.openOrder(orderId)}
    />
  );
}
