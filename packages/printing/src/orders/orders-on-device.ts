import { ordersRepository } from '@brivel/api';
import { asRecord, type UnknownRecord } from '@brivel/core/values';
import { offlineOrderQueue } from '@brivel/offline';

/** What printing reads of a sale that was made on the device. Amounts are dollars. */
export interface OrderOnDevice {
  readonly localId: number;
  /** Once the service has it. */
  readonly serverId?: number | null;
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

/** The saved order in the form in which the service would answer it. Only cash is paid for certain before that. */
function asServiceOrder(saved: OrderOnDevice): UnknownRecord {
  const { localId, orderPayload, paymentType, cashTendered: amount, tipAmount, changeDue: change } = saved;
  const isCash = paymentType === 'cash';
  return {
    ...asRecord(orderPayload),
    id: localId,
    changes: change,
    paid: isCash || undefined,
    orderPaymentModelList: isCash ? [{ amount, paymentType, tipAmount, change }] : undefined,
  };
}

/** The device first: the service knows no negative id, and without a connection takes seconds to fail. */
export async function loadOrderToPrint(orderId: number, onDevice: OrdersOnDevice): Promise<UnknownRecord> {
  const saved = orderId < 0 ? await onDevice.findOfflineOrder(orderId) : undefined;
  return saved ? asServiceOrder(saved) : ordersRepository.getAdminOrder(orderId);
}
