import { positiveIdOf, recordsIn, statedNumber, textOf } from '@brivel/core/values';

/** One row of "order/customer/{guest id}". */
export interface GuestOrderSummary {
  readonly orderId: number | null;
  /** In dollars; null when the row states none. */
  readonly totalAmount: number | null;
  readonly status: string;
  /** Epoch milliseconds, or a text that may be no date at all. */
  readonly orderDate: number | string;
  readonly paymentType: string;
}

export function readGuestOrders(reply: unknown): GuestOrderSummary[] {
  return recordsIn(reply).map((row) => {
    const placed = row.orderDate || row.createdDate || '';
    return {
      orderId: positiveIdOf(row.orderId ?? row.id),
      totalAmount: statedNumber(row.totalAmount),
      status: textOf(row.orderStatus || row.status),
      orderDate: typeof placed === 'number' ? placed : textOf(placed),
      paymentType: textOf(row.paymentType),
    };
  });
}
