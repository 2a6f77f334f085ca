import type { cashierApi } from '@brivel/api';
import { positiveIdOf, type UnknownRecord } from '@brivel/core/values';
import { isAmbiguousOrderCreation, lookUpOrder } from '../sync/find-order';
import { type Creation, sentLines, ticketKeyOf } from './sent-lines';

type Orders = Pick<typeof cashierApi.orders, 'saveRunningOrder' | 'createCashierCheckout'>;

/**
 * Asks for a ticket's order. An earlier request of the ticket may have made it, or be on its way, so the first one's route
 * and key serve until the service has refused it. Where any went before (`hasSent`), the reply may be to other lines.
 */
export async function sendCreation(
  order: UnknownRecord,
  wanted: Creation,
  orders: Orders,
  mayRetry?: () => Promise<boolean>,
): Promise<unknown> {
  const earlier = await sentLines.note(order, wanted);
  const { route, idempotencyKey } = earlier?.creation ?? wanted;
  const storeId = positiveIdOf(order.storeId) ?? 0;
  const post = route === 'save' ? orders.saveRunningOrder : orders.createCashierCheckout;
  try {
    return await post(order, { idempotencyKey, mayRetry });
  } catch (error) {
    if (isAmbiguousOrderCreation(error)) throw error;
    // A refusal made nothing, but tells nothing of an earlier request.
    const found = earlier ? await lookUpOrder(storeId, ticketKeyOf(order)).catch(() => undefined) : null;
    if (found) return found;
    if (found === undefined) throw error;
    await sentLines.forget(order);
    if (earlier) return sendCreation(order, wanted, orders, mayRetry);
    throw error;
  }
}
