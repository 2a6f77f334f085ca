import { asRecord, recordsIn, type UnknownRecord } from '@brivel/core/values';
import type { SavedOrder, SavedOrderLine, SavedOrderPayment } from '@brivel/records';
import { notBelowZero, roundPlainCurrency, sumOf } from '../money';
import { chargedLines } from './charged-lines';
import { orderDiscount } from './order-discount';
import { orderTax } from './order-tax';
import { mapSavedOrderItem, pickSavedOrderLines, savedNumber } from './saved-line';

/** Unlike with the lines, an empty list counts: it says that nothing was paid. */
export function mapSavedOrderPayments(rawOrder: unknown): SavedOrderPayment[] {
  const order = asRecord(rawOrder);
  return recordsIn(order.orderPayments ?? order.orderPaymentModelList ?? order.payments);
}

/**
 * What each line came to is worked out. Its own prices stay as they were sent, since a change of the line sends them
 * back.
 */
function savedOrderItems(order: UnknownRecord): SavedOrderLine[] {
  const lines = pickSavedOrderLines(order);
  const charged = chargedLines(order, lines).map(mapSavedOrderItem);
  return lines.map((line, place) => {
    const item = mapSavedOrderItem(line);
    const { unitPrice, totalPrice } = charged[place] ?? item;
    return { ...item, unitPrice, totalPrice };
  });
}

/** The order's stated subtotal serves only without lines. */
function subtotalOf(order: UnknownRecord, items: readonly SavedOrderLine[]): number {
  if (items.length > 0) return roundPlainCurrency(sumOf(items, ({ totalPrice }) => totalPrice));
  return roundPlainCurrency(Math.max(0, savedNumber(order.subTotal ?? order.subtotal) ?? 0));
}

/** What the lines come to after their own discounts. */
export function savedOrderMerchandiseSubtotal(rawOrder: unknown): number {
  const order = asRecord(rawOrder);
  return subtotalOf(order, savedOrderItems(order));
}

export function normalizeMobileSavedOrder(rawOrder: unknown): SavedOrder {
  const order = asRecord(rawOrder);
  const items = savedOrderItems(order);
  const subTotal = subtotalOf(order, items);
  const tax = orderTax(order, subTotal);
  const taxes = order.taxIncluded === true ? 0 : notBelowZero(tax) + notBelowZero(order.exciseTax);
  return {
    ...order,
    id: savedNumber(order.id) ?? 0,
    items,
    subTotal,
    ...(order.tax != null && { tax }),
    orderPayments: mapSavedOrderPayments(order),
    discount: orderDiscount(order, subTotal + taxes + notBelowZero(order.tip ?? order.tips)),
  };
}
