import { wasCarriedOut, wasExplained } from '@brivel/api';
import { asRecord, errorText, positiveIdOf, type UnknownRecord } from '@brivel/core/values';
import { ticketKeyOf } from '../outbox/sent-lines';
import { awaitOrder, isAmbiguousOrderCreation } from './find-order';

/** The service has had the request, but didn't name the order. */
const TAKEN = /duplicate request|DUPLICATE_IDEMPOTENCY_KEY|did not return an order id/i;

/** Null when the service has no such order, and absent when nobody can say. */
async function findByClientKey(payload: UnknownRecord, assertOwner: () => void): Promise<number | null | undefined> {
  const storeId = positiveIdOf(payload.storeId);
  const ticketKey = ticketKeyOf(payload);
  if (!storeId || !ticketKey) return undefined;
  const order = await awaitOrder(storeId, ticketKey, assertOwner).catch(() => undefined);
  assertOwner();
  return order && order.orderId;
}

/** Sends an order once and answers its id. An outcome in doubt is settled by asking, never by sending again. */
export async function replayQueuedOrder(
  payload: UnknownRecord,
  send: () => Promise<unknown>,
  assertOwner: () => void,
): Promise<number> {
  assertOwner();
  try {
    const reply = asRecord(await send());
    const orderId = positiveIdOf(reply.id ?? reply.orderId);
    if (!orderId) throw new Error('Order save did not return an order id.');
    return orderId;
  } catch (error) {
    assertOwner();
    if (!isAmbiguousOrderCreation(error)) throw error;
    // Finding an order that existed before doesn't show that this change to it arrived.
    const findingSettles = wasCarriedOut(error) || TAKEN.test(errorText(error)) || !positiveIdOf(payload.id);
    const orderId = findingSettles ? await findByClientKey(payload, assertOwner) : undefined;
    if (orderId) return orderId;
    if (orderId === null && wasExplained(error)) throw error;
    throw new Error('Queued order outcome is unknown. Check Orders before retrying this ticket.', { cause: error });
  }
}
