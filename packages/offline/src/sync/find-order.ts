import { brivelApi, cashierApi, type ClientOrderLookup, hasHttpStatus, wasRefused } from '@brivel/api';
import { pause } from '@brivel/core';
import { errorText, positiveIdOf, type UnknownRecord } from '@brivel/core/values';

/** An order that the service holds under a ticket's client order key. */
export interface KdsOrderSyncRecord extends ClientOrderLookup {
  readonly orderId: number;
}

const WAITS_BEFORE_LOOKUP_MS = [0, 300, 600];

/** In a refusal too, these words leave open whether the request went through. */
const CUT_OFF = /network|abort|timed? ?out/i;

/** The order may exist although its creation failed. */
export const isAmbiguousOrderCreation = (error: unknown): boolean =>
  !wasRefused(error) || CUT_OFF.test(errorText(error));

export async function lookUpOrder(storeId: number, clientOrderKey: string): Promise<KdsOrderSyncRecord | null> {
  const record: ClientOrderLookup | undefined = await brivelApi.orders.fetchKdsOrderSync(storeId, clientOrderKey);
  const orderId = positiveIdOf(record?.orderId);
  return record?.found === true && record.deleted !== true && orderId !== null ? { ...record, orderId } : null;
}

/** One that the service no longer has, say since a merge, is as good as deleted. Else its ticket could never end. */
export async function readOrder(orderId: number): Promise<UnknownRecord> {
  try {
    return await cashierApi.orders.getAdminOrder(orderId);
  } catch (error) {
    if (hasHttpStatus(error, 404)) return { id: orderId, deleted: true };
    throw error;
  }
}

/**
 * For a creation in doubt, which may still be under way. `assertWanted` is asked before and after each look. Null when the
 * last look has found nothing; fails when it could not be taken.
 */
export async function awaitOrder(storeId: number, clientOrderKey: string, assertWanted: () => void) {
  let look: Promise<KdsOrderSyncRecord | null> = Promise.resolve(null);
  for (const milliseconds of WAITS_BEFORE_LOOKUP_MS) {
    if (milliseconds > 0) await pause(milliseconds);
    assertWanted();
    look = lookUpOrder(storeId, clientOrderKey);
    // A lookup that fails has found nothing; the next one may.
    const order = await look.catch(() => null);
    assertWanted();
    if (order) return order;
  }
  return look;
}
