import { asRecord, textOf, trimmedText } from '@brivel/core/values';
import type { SavedOrder } from '@brivel/records';
import { paymentTypeOf } from '@brivel/sale-rules';

/** Of a listed order or a whole one: not every record names its type in the same place. */
export function orderTypeLabel(order: { readonly orderType?: unknown; readonly orderTypeModel?: unknown }): string {
  const type = asRecord(order.orderTypeModel);
  return textOf(order.orderType || type.orderTypeName || type.type);
}

/** What the order's checkout form asked, without the table: the order states its own, and may have moved since. */
export function checkoutRowsOf({ orderCheckoutDataList, tableNumber }: SavedOrder) {
  return (orderCheckoutDataList ?? []).filter(({ fieldName }) => fieldName !== 'Table' || !textOf(tableNumber));
}

/** Cash, for the service's "cash". */
export function paymentLabel(payment: object): string {
  const name = trimmedText(paymentTypeOf(payment)) || 'payment';
  return name.charAt(0).toUpperCase() + name.slice(1);
}
