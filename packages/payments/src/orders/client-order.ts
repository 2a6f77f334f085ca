import { brivelApi, type ClientOrderLookup, wasRefused } from '@brivel/api';
import { captureOfflineOwner, pause } from '@brivel/core';
import { asRecord, errorText, isPositiveId } from '@brivel/core/values';
import { sentLines } from '@brivel/offline';
import type { CashierCheckoutPayload } from '@brivel/records';

/** An order that the service holds under a ticket's client order key. */
export interface KdsOrderSyncRecord extends ClientOrderLookup {
  readonly orderId: number;
}

const WAITS_BEFORE_LOOKUP_MS = [0, 300, 600];

const AMBIGUOUS =
  /duplicate request|already been processed|already handled|DUPLICATE_IDEMPOTENCY_KEY|network request failed|network error|timed? ?out|abort|did not return an order id/i;

/** The order may exist although its creation failed. */
export function isAmbiguousOrderCreation(error: unknown): boolean {
  return !wasRefused(error) || AMBIGUOUS.test(errorText(error));
}

/** How the client fails a request once another cashier, drawer or station has taken over. It may have been applied. */
const isOwnerChange = (error: unknown) => asRecord(error).name === 'AbortError' && !AMBIGUOUS.test(errorText(error));

async function lookUp(storeId: number, clientOrderKey: string): Promise<KdsOrderSyncRecord | null> {
  const record: ClientOrderLookup | undefined = await brivelApi.orders.fetchKdsOrderSync(storeId, clientOrderKey);
  const orderId = record?.orderId;
  return record?.found && !record.deleted && isPositiveId(orderId) ? { ...record, orderId } : null;
}

export async function findClientOrder({
  storeId,
  clientOrderKey,
}: Pick<CashierCheckoutPayload, 'storeId' | 'clientOrderKey'>): Promise<KdsOrderSyncRecord | 'unknown' | null> {
  if (!clientOrderKey) return null;
  try {
    return await lookUp(storeId, clientOrderKey);
  } catch (error) {
    if (isOwnerChange(error)) throw error;
    // The sale goes on without the answer: the creation's idempotency key still guards against a second order.
    return 'unknown';
  }
}

/** The order of a ticket whose sends may all have lost their answers. Null too when the service can't be asked. */
export async function findSentOrderId(storeId: number, clientOrderKey: string): Promise<number | null> {
  const order = (await sentLines.hasSent(clientOrderKey)) && (await findClientOrder({ storeId, clientOrderKey }));
  return order && order !== 'unknown' ? order.orderId : null;
}

/** Settles a creation whose outcome is in doubt by asking for the order, never by sending it again. */
export async function recoverClientOrder(
  error: unknown,
  storeId: number,
  clientOrderKey: string | undefined,
): Promise<KdsOrderSyncRecord> {
  const unknownOutcome = () =>
    new Error('Order outcome is unknown. Check Orders for this ticket before retrying.', { cause: error });
  // The sale must not go on in somebody else's name. The ticket's next try finds the order by its key.
  if (isOwnerChange(error)) throw unknownOutcome();
  if (!clientOrderKey || !isAmbiguousOrderCreation(error)) throw error;

  const { ownerKey } = captureOfflineOwner();
  for (const milliseconds of WAITS_BEFORE_LOOKUP_MS) {
    if (milliseconds > 0) await pause(milliseconds);
    // A lookup that fails has found nothing; the next one may.
    const found = await lookUp(storeId, clientOrderKey).catch(() => null);
    if (captureOfflineOwner().ownerKey !== ownerKey) break;
    if (found) return found;
  }
  throw unknownOutcome();
}
