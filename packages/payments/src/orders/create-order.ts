import { ordersRepository } from '@brivel/api';
import { isCannabisBusinessType } from '@brivel/core';
import { asRecord, numberOr } from '@brivel/core/values';
import { creationKey, type KdsOrderSyncRecord, sendCreation, sentLines } from '@brivel/offline';
import type { CashierCheckoutPayload } from '@brivel/records';
import { type CannabisDispenseOutcome, readOrderAtState } from '@brivel/regulator';
import { withSavedMobileCheckout } from './checkout-tags';
import { findClientOrder, recoverClientOrder } from './client-order';
import { readKeptOrder, writeOver } from './order-gate';
import { earlierDispense, underSavedQuote } from './recovered-order';

export interface OrderCreationOutcome {
  /** As it was sent. */
  readonly payload: CashierCheckoutPayload;
  readonly orderId: number;
  /** Set when the order was found by its key instead of being created, and whenever it is paid. */
  readonly recovered: KdsOrderSyncRecord | null;
  /** The dispense that an existing order already has, so that no second one is submitted. */
  readonly reusedCompliance: CannabisDispenseOutcome;
}

export function parseOrderId(reply: unknown, existingId?: number | null): number | null {
  const { id, orderId } = asRecord(reply);
  const number = numberOr(id ?? orderId ?? existingId, 0);
  return number > 0 ? number : null;
}

async function create(payload: CashierCheckoutPayload, useSaveRoute: boolean) {
  const { clientOrderKey } = payload;
  const route = useSaveRoute ? 'save' : 'checkout';
  const idempotencyKey = clientOrderKey && creationKey(clientOrderKey, route);
  const isRepeated = await sentLines.hasSent(clientOrderKey);
  const orderId = parseOrderId(await sendCreation({ route, idempotencyKey, order: payload }, ordersRepository));
  if (orderId === null) throw new Error('Checkout did not return an order id.');
  return { orderId, isRepeated };
}

const asFound = (payload: CashierCheckoutPayload, recovered: KdsOrderSyncRecord): OrderCreationOutcome => ({
  payload,
  orderId: recovered.orderId,
  recovered,
  reusedCompliance: null,
});

/**
 * Brings an order that exists up to the ticket. It is looked at first: a paid one is left alone, and so is one that the
 * state's system holds, whose dispense then serves for this sale.
 */
function bringUpToDate(
  ticketPayload: CashierCheckoutPayload,
  orderId: number,
  recovered: KdsOrderSyncRecord | null = null,
): Promise<OrderCreationOutcome> {
  return withSavedMobileCheckout(orderId, async () => {
    const isCannabis = isCannabisBusinessType(ticketPayload.businessType) && !ticketPayload.testMode;
    // Both at once: a customer waits. Whether the state answers matters only while the order is unpaid.
    const asking = isCannabis ? readOrderAtState(orderId) : null;
    asking?.catch(() => undefined);
    const order = await readKeptOrder(orderId);
    if (order.paid === true) return asFound(ticketPayload, { ...recovered, found: true, orderId, paid: true });
    const atState = await asking;
    const payload = atState ? underSavedQuote(ticketPayload, order) : ticketPayload;
    const reusedCompliance = atState && (await earlierDispense(payload, orderId, order, atState));
    if (!reusedCompliance) await writeOver(orderId, order, payload);
    return { payload, orderId, recovered, reusedCompliance };
  });
}

/** For an unpaid order that was found by its ticket's key. No caller in the app. */
export const updateRecoveredUnpaidOrder = async (payload: CashierCheckoutPayload, orderId: number) =>
  (await bringUpToDate(payload, orderId)).reusedCompliance;

/** One ticket, one order: however often this is asked, and whatever became of the tries before. */
export async function createOrRecoverOrder(
  payload: CashierCheckoutPayload,
  existingId: number | null,
  useSaveRoute: boolean,
): Promise<OrderCreationOutcome> {
  if (existingId !== null) return bringUpToDate(payload, existingId);

  const bringFoundUpToDate = (found: KdsOrderSyncRecord) =>
    found.paid ? asFound(payload, found) : bringUpToDate(payload, found.orderId, found);
  const earlier = await findClientOrder(payload);
  if (earlier) return bringFoundUpToDate(earlier);

  let created: Awaited<ReturnType<typeof create>>;
  try {
    created = await create(payload, useSaveRoute);
  } catch (error) {
    // It may be an earlier creation of this ticket that arrived, with other lines.
    return bringFoundUpToDate(await recoverClientOrder(error, payload.storeId, payload.clientOrderKey));
  }
  // The service repeats its answer to an earlier creation too.
  const { orderId, isRepeated } = created;
  return isRepeated ? bringUpToDate(payload, orderId) : { payload, orderId, recovered: null, reusedCompliance: null };
}
