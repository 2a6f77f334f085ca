import { ordersRepository } from '@brivel/api';
import { isRecord, type UnknownRecord } from '@brivel/core/values';

/** An answer that is no order, such as a network's sign-in page, fails rather than printing as an empty one. */
export async function loadServiceOrder(orderId: number): Promise<UnknownRecord> {
  const order = await ordersRepository.getAdminOrder(orderId);
  if (!isRecord(order)) throw new Error('The service did not send the order.');
  return order;
}
