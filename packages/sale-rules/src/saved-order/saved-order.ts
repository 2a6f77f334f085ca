import { asRecord, recordsIn, type UnknownRecord } from '@brivel/core/values';
import type { SavedOrder, SavedOrderPayment } from '@brivel/records';
import { notBelowZero, roundPlainCurrency, sumOf } from '../money';
import { chargedLines } from './charged-lines';
import { orderDiscount } from './order-discount';
import { mapSavedOrderItem, savedNumber } from './saved-line';

const LINE_KEYS = ['items', 'orderDetailsModelList', 'orderDetails', 'orderDetailModelList'];

/** The service's records keep their lines under different names. The first list that holds one counts. */
export function pickSavedOrderLines(rawOrder: unknown): UnknownRecord[] {
  const order = asRecord(rawOrder);
  return LINE_KEYS.map((key) => recordsIn(order[key])).find((lines) => lines.length > 0) ?? [];
}

/** Unlike with the lines, an empty list counts: it says that nothing was paid. */
export function mapSavedOrderPayments(rawOrder: unknown): SavedOrderPayment[] {
  const order = asRecord(rawOrder);
  return recordsIn(order.orderPayments ?? order.orderPaymentModelList ?? order.payments);
}

/** What the lines come to after their own discounts. The order's stated subtotal serves only without lines. */
export function savedOrderMerchandiseSubtotal(rawOrder: unknown): number {
  const order = asRecord(rawOrder);
  const lines = chargedLines(order, pickSavedOrderLines(order));
  if (lines.length > 0) return roundPlainCurrency(sumOf(lines, (line) => mapSavedOrderItem(line).totalPrice));
  return roundPlainCurrency(Math.max(0, savedNumber(order.subTotal ?? order.subtotal) ?? 0));
}

export function normalizeMobileSavedOrder(rawOrder: unknown): SavedOrder {
  const order = asRecord(rawOrder);
  const subTotal = savedOrderMerchandiseSubtotal(order);
  const taxes = order.taxIncluded === true ? [] : [order.tax, order.exciseTax];
  const charges = subTotal + sumOf([...taxes, order.tip ?? order.tips], notBelowZero);
  return {
    ...order,
    id: savedNumber(order.id) ?? 0,
    items: chargedLines(order, pickSavedOrderLines(order)).map(mapSavedOrderItem),
    subTotal,
    orderPayments: mapSavedOrderPayments(order),
    discount: orderDiscount(order, charges),
  };
}
