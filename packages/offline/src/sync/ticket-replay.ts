import { brivelApi, cashierApi, hasHttpStatus, wasRefused } from '@brivel/api';
import { isCannabisBusinessType } from '@brivel/core';
import { positiveIdOf, textOf, type UnknownRecord } from '@brivel/core/values';
import type { OfflineQueueOperation } from '../outbox';
import { newTicketKey } from '../outbox/operations';
import { type FoundOrder, lookUp, replayQueuedOrder } from './order-replay';
import type { Replay } from './replay';

/** A failure is tried again later. Only a service that will never say can't hold the ticket back. */
async function earlierOrderOf(storeId: number, ticketKey: string): Promise<FoundOrder | null> {
  try {
    return await lookUp(storeId, ticketKey);
  } catch (error) {
    if (wasRefused(error)) return null;
    throw error;
  }
}

/** What the regulator has heard of is never changed. */
async function refuseIfDispensed(orderId: number): Promise<void> {
  try {
    if ((await brivelApi.cannabisCompliance.status(orderId))?.status === 'NOT_STARTED') return;
  } catch (error) {
    if (hasHttpStatus(error, 404)) return;
    throw error;
  }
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
  if (!earlier) {
    await outbox.markCreationSent(id, owner.scope);
    return save(payload, idempotencyKey);
  }

  // An order that this operation made has its lines, and may have got more at another station since.
  if (earlier.paid || (operation.creationSent && !earlier.isProvisional)) return earlier.id;
  if (isCannabisBusinessType(textOf(payload.businessType))) await refuseIfDispensed(earlier.id);
  // Under the creation's key the service would only repeat its answer to that.
  return save({ ...payload, id: earlier.id }, `${idempotencyKey}:${id}`);
}
