import { cashierApi } from '@brivel/api';
import type { PaymentCapability } from '@brivel/records';
import { mapPaymentCapabilities } from './payment-capabilities';

/** The store's active payment methods. */
export async function getCapabilities(storeId: number): Promise<PaymentCapability[]> {
  return mapPaymentCapabilities(await cashierApi.payments.getByStore(storeId)).filter(({ active }) => active);
}
