import { cashierApi, wasRefused } from '@brivel/api';
import { isCannabisBusinessType } from '@brivel/core';
import { positiveIdOf, textOf, type UnknownRecord } from '@brivel/core/values';
import { readOrderAtState } from '@brivel/regulator';
import { holdsSale, orderContents, plainCentsOf } from '@brivel/sale-rules';
import { type OfflineQueueOperation, sendCreation, sentLines } from '../outbox';
import { sellerHeaders } from '../outbox/operations';
import { hasPayment, isSameSale, ticketKeyOf } from '../outbox/sent-lines';
import { type KdsOrderSyncRecord, lookUpOrder, readOrder } from './find-order';
import { replayQueuedOrder } from './order-replay';
import { LeftToStaffError, type Replay } from './replay';

/** A failure is tried again later. Only a service that will never say can't hold the ticket back. */
async function earlierOrderOf(storeId: number, ticketKey: string): Promise<KdsOrderSyncRecord | null> {
  try {
    return await lookUpOrder(storeId, ticketKey);
  } catch (error) {
    if (wasRefused(error)) return null;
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

/** Nobody takes anything off it any more, nor adds the ticket's tip. */
const isPaidInPart = (order: UnknownRecord): boolean => order.paid !== true && hasPayment(order);

function leftToStaff(orderId: number, order: UnknownRecord, ticket: UnknownRecord): LeftToStaffError {
  const payment = order.paid === true ? 'paid' : isPaidInPart(order) ? 'paid in part' : null;
  const change = order.deleted === true ? 'deleted' : (payment ?? 'changed');
  const title = `Order #${orderId} was ${change} under Orders or at another station`;
  return new LeftToStaffError(orderId, title, orderContents(ticket));
}

/** The ticket may have an order, also one that arrived unanswered. That order then gets the ticket's lines. */
export async function replaySavedTicket(operation: OfflineQueueOperation, replay: Replay): Promise<number> {
  const { id, idempotencyKey } = operation;
  const { owner, outbox } = replay;
  const payload = await outbox.newestPayloadOf(operation, owner.scope);
  const ticketKey = ticketKeyOf(payload);
  owner.assertCurrent();
  const extraHeaders = operation.ownerKey === owner.ownerKey ? undefined : sellerHeaders(operation);

  // Under the creation's key the service would only repeat its answer to that.
  async function bringLines(orderId: number): Promise<number> {
    const order = await readOrder(orderId);
    const isOpen = order.paid !== true && order.deleted !== true;
    if (!isOpen || !(await sentLines.isOurs(order, payload))) {
      // A later save of the ticket tells staff itself.
      const isNewest = payload === operation.payload;
      const holdsAll = isPaidInPart(order) ? isSameSale : holdsSale;
      if (!isNewest || (order.deleted !== true && holdsAll(order, payload))) return orderId;
      throw leftToStaff(orderId, order, payload);
    }
    if (isCannabisBusinessType(textOf(payload.businessType))) await refuseIfDispensed(orderId);
    if (plainCentsOf(order.totalAmount) !== plainCentsOf(payload.totalAmount)) await replay.refuseNewTotal?.(orderId);
    const changed = { ...payload, id: orderId };
    const mayRetry = sentLines.mayRetry(orderId, payload);
    const options = { idempotencyKey: `${idempotencyKey}:${id}`, mayRetry, extraHeaders };
    await sentLines.note(changed);
    const send = () => cashierApi.orders.saveRunningOrder(changed, options);
    const savedId = await replayQueuedOrder(changed, send, owner.assertCurrent);
    await sentLines.noteHeld(changed);
    return savedId;
  }

  const ownOrderId = positiveIdOf(operation.payload.id);
  if (ownOrderId) return bringLines(ownOrderId);
  const storeId = positiveIdOf(payload.storeId);
  const earlier = storeId && ticketKey ? await earlierOrderOf(storeId, ticketKey) : null;
  owner.assertCurrent();
  if (earlier) return bringLines(earlier.orderId);
  const isRepeated = await sentLines.hasSent(ticketKey);
  const creation = { route: 'save', idempotencyKey, order: payload } as const;
  const create = () => sendCreation(creation, cashierApi.orders, undefined, extraHeaders);
  const orderId = await replayQueuedOrder(payload, create, owner.assertCurrent);
  // The answer may be to an earlier save of the ticket, or to the kitchen's, which had other lines.
  return isRepeated ? bringLines(orderId) : orderId;
}
