import { asRecord, type UnknownRecord } from '@brivel/core/values';
import { offlineOrderQueue } from '@brivel/offline';

/** What printing reads of a sale that has not reached the service yet. Amounts are dollars. */
export interface OrderOnDevice {
  readonly localId: number;
  readonly orderPayload: unknown;
  readonly paymentType?: string | null;
  readonly cashTendered?: number | null;
  readonly tipAmount?: number | null;
  readonly changeDue?: number | null;
}

export interface OrdersOnDevice {
  /** Among those of the present owner. */
  readonly findOfflineOrder: (localId: number) => Promise<OrderOnDevice | undefined>;
}

export const ordersOnDevice: OrdersOnDevice = offlineOrderQueue;

/** The saved order in the form in which the service would answer it. */
export function savedOrderRecord({ localId, orderPayload }: OrderOnDevice): UnknownRecord {
  return { ...asRecord(orderPayload), id: localId };
}

/** Only cash is paid for certain before the service has seen the sale. */
export function orderOnDeviceAsReceipt(saved: OrderOnDevice): UnknownRecord {
  const { paymentType, cashTendered: amount, tipAmount, changeDue: change } = saved;
  const isCash = paymentType === 'cash';
  return {
    ...savedOrderRecord(saved),
    changes: change,
    paid: isCash || undefined,
    orderPaymentModelList: isCash ? [{ amount, paymentType, tipAmount, change }] : undefined,
  };
}
