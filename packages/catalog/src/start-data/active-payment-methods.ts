import { cashierApi } from '@brivel/api';
import type { PaymentCapability } from '@brivel/records';
import { listReply } from './list-reply';
import { mapPaymentCapabilities } from './payment-capabilities';

/** The store's active payment methods. */
export async function getCapabilities(storeId: number): Promise<PaymentCapability[]> {
  const gateways = listReply(await cashierApi.payments.getByStore(storeId), 'The payment methods could not be loaded.');
  return mapPaymentCapabilities(gateways).filter(({ active }) => active);
}
