// What several kinds of paper say about an order in the same way.
import { trimmedText } from '@brivel/core/values';
import { isValidTime } from '../text/dates';
import type { AdminOrderPayload } from './admin-order';

/** The reference to print, in capitals; null when the order number is no well-formed reference. */
export function receiptOrderReference(orderNumber: unknown): string | null {
  if (typeof orderNumber !== 'string') return null;
  const reference = orderNumber.trim().toUpperCase();
  return /^KQ-[0-9A-F]{16}$/.test(reference) ? reference : null;
}

export function orderReferenceLine(orderNumber: unknown, prefix = 'Order '): string {
  const reference = receiptOrderReference(orderNumber);
  return reference ? prefix + reference : 'Order reference unavailable';
}

/** When the order was made; an order without a usable date is dated now. */
export function resolveOrderDateMs(order: AdminOrderPayload, now: number): number {
  return [order.orderDate, Date.parse(order.createdAt ?? '')].find(isValidTime) ?? now;
}

export function checkoutFieldValue(order: AdminOrderPayload, fieldName: string): string {
  return trimmedText(order.orderCheckoutDataList?.find((row) => row.fieldName === fieldName)?.fieldValue);
}

export function tableDisplay(order: AdminOrderPayload): string {
  return (
    trimmedText(order.tableNumber) || trimmedText(order.tableModel?.tableNumber) || checkoutFieldValue(order, 'Table')
  );
}

/** Customers see only the cashier's first name. */
export function getEmployeeDisplayName({ cashierModel }: AdminOrderPayload): string {
  const name = trimmedText(cashierModel?.firstName) || trimmedText(cashierModel?.employeeName);
  return name.split(/\s+/)[0] ?? '';
}

export function isMedicalSale(order: AdminOrderPayload): boolean {
  return trimmedText(order.cannabisSaleMode).toLowerCase() === 'medical';
}

export function orderTypeName({ orderTypeModel }: AdminOrderPayload): string | undefined {
  return orderTypeModel?.type ?? orderTypeModel?.orderTypeName;
}
