import { wasExplained } from '@brivel/api';
import { captureOfflineOwner } from '@brivel/core';
import { asRecord, errorText } from '@brivel/core/values';
import { awaitOrder, isAmbiguousOrderCreation, type KdsOrderSyncRecord, lookUpOrder, sentLines } from '@brivel/offline';
import type { CashierCheckoutPayload } from '@brivel/records';

/** How the client fails a request once another cashier, drawer or station has taken over. It may have been applied. */
const isOwnerChange = (error: unknown) =>
  asRecord(error).name === 'AbortError' && !/abort|timed? ?out/i.test(errorText(error));

export async function findClientOrder({
  storeId,
  clientOrderKey,
}: Pick<CashierCheckoutPayload, 'storeId' | 'clientOrderKey'>): Promise<KdsOrderSyncRecord | null> {
  if (!clientOrderKey) return null;
  try {
    return await lookUpOrder(storeId, clientOrderKey);
  } catch (error) {
    if (isOwnerChange(error)) throw error;
    // The sale goes on without the answer: the creation's idempotency key still guards against a second order.
    return null;
  }
}

/** The order of a ticket whose sends may all have lost their answers. Null too when the service can't be asked. */
export async function findSentOrderId(storeId: number, clientOrderKey: string): Promise<number | null> {
  const order = (await sentLines.hasSent(clientOrderKey)) && (await findClientOrder({ storeId, clientOrderKey }));
  return order ? order.orderId : null;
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

  const { assertCurrent } = captureOfflineOwner();
  const found = await awaitOrder(storeId, clientOrderKey, assertCurrent).catch(() => undefined);
  if (found) return found;
  // Nothing was made, and the service has said why.
  throw found === null && wasExplained(error) ? error : unknownOutcome();
}
