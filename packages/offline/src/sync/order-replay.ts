import { brivelApi, wasRefused } from '@brivel/api';
import { pause } from '@brivel/core';
import { asRecord, errorMessage, positiveIdOf, trimmedText, type UnknownRecord } from '@brivel/core/values';

const WAITS_BEFORE_LOOKUP_MS = [0, 300, 600];

/** The service has had the request, but didn't name the order. */
const TAKEN =
  /duplicate request|already processed|already handled|DUPLICATE_IDEMPOTENCY_KEY|did not return an order id/i;
/** In a refusal too, these words leave open whether the request went through. */
const CUT_OFF = /network|abort|timed? ?out/i;

export interface FoundOrder {
  readonly id: number;
  readonly paid: boolean;
  /** Only the kitchen's send has written it. */
  readonly isProvisional: boolean;
}

export async function lookUp(storeId: number, clientOrderKey: string): Promise<FoundOrder | null> {
  const order = asRecord(await brivelApi.orders.fetchKdsOrderSync(storeId, clientOrderKey));
  const id = positiveIdOf(order.orderId);
  if (order.found !== true || order.deleted === true || !id) return null;
  return { id, paid: order.paid === true, isProvisional: order.kdsTicketState === 'PROVISIONAL' };
}

async function findByClientKey(payload: UnknownRecord, assertOwner: () => void): Promise<number | null> {
  const storeId = positiveIdOf(payload.storeId);
  const clientOrderKey = trimmedText(payload.clientOrderKey);
  if (!storeId || !clientOrderKey) return null;
  for (const milliseconds of WAITS_BEFORE_LOOKUP_MS) {
    if (milliseconds > 0) await pause(milliseconds);
    assertOwner();
    // A lookup that fails has found nothing; the next one may.
    const order = await lookUp(storeId, clientOrderKey).catch(() => null);
    assertOwner();
    if (order) return order.id;
  }
  return null;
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
    const message = errorMessage(error, '');
    if (wasRefused(error) && !TAKEN.test(message) && !CUT_OFF.test(message)) throw error;
    // Finding an order that existed before doesn't show that this change to it arrived.
    const findingSettles = TAKEN.test(message) || !positiveIdOf(payload.id);
    const orderId = findingSettles ? await findByClientKey(payload, assertOwner) : null;
    if (orderId) return orderId;
    throw new Error('Queued order outcome is unknown. Check Orders before retrying this ticket.', { cause: error });
  }
}
