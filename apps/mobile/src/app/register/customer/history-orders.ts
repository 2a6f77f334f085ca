/*
 * Turns the service's loose order records into typed orders, and those into the text the views
 * show. Readers settle missing values once, as null, empty text or a fallback, so the formatters
 * have few cases left. The sold-out check stands apart and compares one saved line with the
 * current catalog.
 */
import {
  asRecord,
  isPositiveId,
  recordsIn,
  statedNumber,
  textOf,
  trimmedText,
  type UnknownRecord,
} from '@brivel/core/values';
import { authoritativeProductStockQuantity, type StockedProduct } from '@brivel/sale-rules';

export interface CustomerHistoryOrder {
  readonly id: number;
  readonly orderDate: string | number | null;
  readonly totalAmount: number | null;
  readonly storeName: string;
  readonly status: string;
  readonly lines: readonly UnknownRecord[];
}

/**
 * Zero stands for a missing or unreadable date. An invalid date gives NaN, which would upset the
 * subtraction in the sort.
 */
const timeOf = (date: string | number | null) => (date ? new Date(date).getTime() || 0 : 0);

export function historyOrderOf(order: UnknownRecord): CustomerHistoryOrder {
  const status = asRecord(order.orderStatusModel);
  return {
    id: Number(order.id),
    orderDate: typeof order.orderDate === 'number' ? order.orderDate : textOf(order.orderDate) || null,
    totalAmount: statedNumber(order.totalAmount),
    storeName: textOf(order.storeName),
    status: textOf(status.name) || textOf(status.status) || (order.paid ? 'Paid' : 'Unpaid'),
    lines: recordsIn(order.orderDetails ?? order.orderDetailsModelList),
  };
}

/** Newest first, and those without a date last. */
export function readHistoryOrders(reply: unknown): CustomerHistoryOrder[] {
  // Records without a positive id go first, because opening and reordering both need the id.
  return recordsIn(reply)
    .filter(({ id }) => isPositiveId(id))
    .map(historyOrderOf)
    .sort((one, other) => timeOf(other.orderDate) - timeOf(one.orderDate));
}

export function orderDateText(date: string | number | null): string {
  const time = timeOf(date);
  return time ? new Date(time).toLocaleString() : 'Date unavailable';
}

export function formatAmount(amount: unknown, currencyCode?: string | null): string {
  const value = statedNumber(amount);
  if (value === null) return '—';
  const code = trimmedText(currencyCode);
  // A malformed currency code makes toLocaleString throw, so 'eu' or an empty code falls back to
  // USD.
  return value.toLocaleString(undefined, { style: 'currency', currency: /^[a-z]{3}$/i.test(code) ? code : 'USD' });
}

const codeOf = (value: unknown) => (typeof value === 'string' || typeof value === 'number' ? trimmedText(value) : '');

/** Only where the catalog knows for certain: it lists the line's package, and none of it is left. */
export function isNativeHistoryItemSoldOut(line: UnknownRecord, catalog: readonly StockedProduct[]): boolean {
  const ofRecords = [line.productCannabisModel, line.productCannabis].map((record) => asRecord(record).barcodeId);
  // The first code found wins, and the line's own fields come before those of its nested records.
  const key = [line.cannabisBarcodeId, line.barcodeId, ...ofRecords].map(codeOf).find(Boolean);
  if (!key) return false;
  const matching = catalog.filter((product) => {
    const record = product.productCannabisModel ?? product.productCannabis;
    return codeOf(record?.rldBarCode) === key || codeOf(record?.barcodeId) === key;
  });
  // The length check matters because every is true for an empty list. Unknown stock counts as 1,
  // and matches with 0 and 3 left are not sold out.
  return matching.length > 0 && matching.every((product) => (authoritativeProductStockQuantity(product) ?? 1) <= 0);
}
