import { ordersRepository } from '@brivel/api';
import { isCannabisBusinessType } from '@brivel/core';
import { asRecord, numberOr } from '@brivel/core/values';
import { creationKey, type KdsOrderSyncRecord, sentLines } from '@brivel/offline';
import type { CashierCheckoutPayload } from '@brivel/records';
import type { CannabisDispenseOutcome } from '@brivel/regulator';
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

/**
 * By the route and the key of the ticket's first creation, the kitchen's too: the service then knows one that arrived
 * unanswered, or that is still on its way.
 */
async function create(payload: CashierCheckoutPayload, useSaveRoute: boolean) {
  const { clientOrderKey } = payload;
  const wanted = useSaveRoute ? 'save' : 'checkout';
  const earlier = await sentLines.note(clientOrderKey, payload, wanted);
  const route = earlier ?? wanted;
  const options = clientOrderKey ? { idempotencyKey: creationKey(clientOrderKey, route) } : undefined;
  const reply =
    route === 'save'
      ? await ordersRepository.saveRunningOrder(payload, options)
      : await ordersRepository.createCashierCheckout(payload, options);
  const orderId = parseOrderId(reply);
  if (orderId === null) throw new Error('Checkout did not return an order id.');
  return { orderId, isRepeated: earlier !== undefined };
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
    const order = await readKeptOrder(orderId);
    if (order.paid === true) return asFound(ticketPayload, { ...recovered, found: true, orderId, paid: true });
    const isCannabis = isCannabisBusinessType(ticketPayload.businessType) && !ticketPayload.testMode;
    const payload = isCannabis ? underSavedQuote(ticketPayload, order) : ticketPayload;
    const reusedCompliance = isCannabis ? await earlierDispense(payload, orderId, order) : null;
    if (!reusedCompliance) await writeOver(orderId, order, payload);
    return { payload, orderId, recovered, reusedCompliance };
  });
}

/** One ticket, one order: however often this is asked, and whatever became of the tries before. */
export async function createOrRecoverOrder(
  payload: CashierCheckoutPayload,
  existingId: number | null,
  useSaveRoute: boolean,
): Promise<OrderCreationOutcome> {
  if (existingId !== null) return bringUpToDate(payload, existingId);

  const earlier = await findClientOrder(payload);
  if (earlier) {
    if (earlier.paid) return asFound(payload, earlier);
    const found = useSaveRoute ? { ...earlier, kdsTicketState: 'COMMITTED' } : earlier;
    return bringUpToDate(payload, earlier.orderId, found);
  }

  let created: Awaited<ReturnType<typeof create>>;
  try {
    created = await create(payload, useSaveRoute);
  } catch (error) {
    const found = await recoverClientOrder(error, payload.storeId, payload.clientOrderKey);
    // Saved, it is this very save that arrived. What is provisional is only the kitchen's copy.
    const isSaved = useSaveRoute && found.kdsTicketState === 'COMMITTED';
    return found.paid || isSaved ? asFound(payload, found) : bringUpToDate(payload, found.orderId, found);
  }
  // The service repeats its answer to an earlier creation of this ticket, which may have had other lines.
  const { orderId, isRepeated } = created;
  return isRepeated ? bringUpToDate(payload, orderId) : { payload, orderId, recovered: null, reusedCompliance: null };
}
