import { cashierApi, wasRefused } from '@brivel/api';
import { isCannabisBusinessType } from '@brivel/core';
import { positiveIdOf, textOf, type UnknownRecord } from '@brivel/core/values';
import { readOrderAtState } from '@brivel/regulator';
import type { OfflineQueueOperation } from '../outbox';
import { newTicketKey } from '../outbox/operations';
import { type FoundOrder, lookUp, replayQueuedOrder } from './order-replay';
import type { Replay } from './replay';

/** A failure is tried again later. Only a service that will never say can't hold the ticket back. */
async function earlierOrderOf(storeId: number, ticketKey: string): Promise<FoundOrder | 'unknown' | null> {
  try {
    return await lookUp(storeId, ticketKey);
  } catch (error) {
    if (wasRefused(error)) return 'unknown';
    throw error;
  }
}

/** What the regulator has heard of is never changed. */
async function refuseIfDispensed(orderId: number): Promise<void> {
  if ((await readOrderAtState(orderId)).held === 'free') return;
  throw new Error(
    `Order #${orderId} already has a cannabis compliance attempt. Reconcile it before changing this ticket.`,
  );
}

/** An earlier save or kitchen send of the ticket may have arrived unanswered. Its order then gets the ticket's lines. */
export async function replaySavedTicket(operation: OfflineQueueOperation, replay: Replay): Promise<number> {
  const { id, type, idempotencyKey } = operation;
  const { owner, outbox } = replay;
  const save = (order: UnknownRecord, key: string) =>
    replayQueuedOrder(
      order,
      () => cashierApi.orders.saveRunningOrder(order, { idempotencyKey: key }),
      owner.assertCurrent,
    );
  const storeId = positiveIdOf(operation.payload.storeId);
  const ticketKey = newTicketKey(type, operation.payload);
  if (!storeId || !ticketKey) return save(operation.payload, idempotencyKey);

  const payload = await outbox.newestPayloadOf(operation, owner.scope);
  owner.assertCurrent();
  const earlier = await earlierOrderOf(storeId, ticketKey);
  owner.assertCurrent();
  // Under the creation's key the service would only repeat its answer to that.
  const bringLines = async (orderId: number) => {
    if (isCannabisBusinessType(textOf(payload.businessType))) await refuseIfDispensed(orderId);
    return save({ ...payload, id: orderId }, `${idempotencyKey}:${id}`);
  };
  if (!earlier || earlier === 'unknown') {
    await outbox.markCreationSent(id, owner.scope);
    const orderId = await save(payload, idempotencyKey);
    // The answer may be to an earlier save of the ticket, which had fewer lines.
    return earlier ? bringLines(orderId) : orderId;
  }

  // An order that this operation made has its lines, and may have got more at another station since.
  if (earlier.paid || (operation.creationSent && !earlier.isProvisional)) return earlier.id;
  return bringLines(earlier.id);
}
