import { cashierApi, wasRefused } from '@brivel/api';
import { isCannabisBusinessType } from '@brivel/core';
import { numberOr, positiveIdOf, recordsIn, textOf, type UnknownRecord } from '@brivel/core/values';
import { readOrderAtState } from '@brivel/regulator';
import {
  goodsMissingFrom,
  linesChangedIn,
  pickSavedOrderLines,
  plainCentsOf,
  type SoldLine,
  soldText,
} from '@brivel/sale-rules';
import { type OfflineQueueOperation, sentLines } from '../outbox';
import { ticketKeyOf } from '../outbox/operations';
import { type KdsOrderSyncRecord, lookUpOrder } from './find-order';
import { replayQueuedOrder } from './order-replay';
import type { Replay } from './replay';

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

const namesOf = (lines: readonly SoldLine[]): string =>
  lines.map(({ name, quantity }) => `${quantity} × ${name}`).join(', ');

/** What a person has to see to when the order stays as another station has left it. */
async function leftToDo(order: UnknownRecord, ticket: UnknownRecord): Promise<string[]> {
  const isPaid = order.paid === true;
  // Whoever has refunded something has seen to it.
  const isRefunded = recordsIn(order.orderPayments).some(({ refundAmount }) => numberOr(refundAmount, 0) > 0);
  const findings: [lines: readonly SoldLine[], finding: string, advice: string][] = [
    [
      goodsMissingFrom(order, ticket),
      'It lacks what was saved here',
      isPaid ? 'Charge that on a new ticket.' : 'Add that under Orders.',
    ],
    [
      isRefunded ? [] : await sentLines.takenOff(ticketKeyOf(ticket), order, ticket),
      'It still has what was taken off here',
      isPaid ? 'See under Orders whether to refund that.' : 'Take that off under Orders.',
    ],
    [
      isPaid ? [] : linesChangedIn(order, ticket),
      'Its options or notes are not those saved here',
      'Compare that under Orders.',
    ],
  ];
  const toDo = findings
    .filter(([lines]) => lines.length > 0)
    .map(([lines, finding, advice]) => `${finding}: ${namesOf(lines)}. ${advice}`);
  // The same at another price: what was sent before is what the other station has seen, and changed.
  const isNewTotal = soldText(order) === soldText(ticket) && !(await sentLines.isOurs(ticketKeyOf(ticket), ticket));
  if (!isPaid && isNewTotal) toDo.push('Its total is not what was saved here. Compare discount and tip under Orders.');
  // The kitchen doesn't start on a provisional order.
  const isUnfinished = !isPaid && order.kdsTicketState === 'PROVISIONAL';
  return toDo.length === 0 && isUnfinished ? ['Make sure that the kitchen has it.'] : toDo;
}

/**
 * The order, when it is still to get the ticket's lines. Nobody is there to be asked, so what another station has added,
 * paid or deleted stays. Where that isn't what the ticket sells, this fails and a person has to see to it.
 */
async function orderToChange(orderId: number, ticket: UnknownRecord): Promise<UnknownRecord | null> {
  const order = await cashierApi.orders.getAdminOrder(orderId);
  const isPaid = order.paid === true;
  if (order.deleted === true) {
    throw new Error(`Order #${orderId} was deleted at another station. Restore it under Orders, then retry.`);
  }
  const isOurs =
    pickSavedOrderLines(order).length === 0 ||
    sentLines.isSame(order, ticket) ||
    (await sentLines.isOurs(ticketKeyOf(ticket), order));
  if (!isPaid && isOurs) return order;

  const toDo = await leftToDo(order, ticket);
  if (toDo.length === 0) return null;
  const state = isPaid ? 'is paid already' : 'was changed at another station, and was left as it is';
  throw new Error(`Order #${orderId} ${state}. ${toDo.join(' ')}`);
}

/** The ticket may have an order, also one that arrived unanswered. That order then gets the ticket's lines. */
export async function replaySavedTicket(operation: OfflineQueueOperation, replay: Replay): Promise<number> {
  const { id, idempotencyKey } = operation;
  const { owner, outbox } = replay;
  const payload = await outbox.newestPayloadOf(operation, owner.scope);
  const ticketKey = ticketKeyOf(payload);
  owner.assertCurrent();

  async function save(order: UnknownRecord, key: string, mayRetry?: () => Promise<boolean>): Promise<number> {
    owner.assertCurrent();
    await sentLines.note(ticketKey, order);
    const send = () => cashierApi.orders.saveRunningOrder(order, { idempotencyKey: key, mayRetry });
    return replayQueuedOrder(order, send, owner.assertCurrent);
  }
  // Under the creation's key the service would only repeat its answer to that.
  async function bringLines(orderId: number): Promise<number> {
    const order = await orderToChange(orderId, payload);
    if (!order) return orderId;
    if (isCannabisBusinessType(textOf(payload.businessType))) await refuseIfDispensed(orderId);
    if (plainCentsOf(order.totalAmount) !== plainCentsOf(payload.totalAmount)) await replay.refuseNewTotal?.(orderId);
    return save({ ...payload, id: orderId }, `${idempotencyKey}:${id}`, sentLines.mayRetry(orderId, order, payload));
  }

  const ownOrderId = positiveIdOf(operation.payload.id);
  if (ownOrderId) return bringLines(ownOrderId);
  const storeId = positiveIdOf(payload.storeId);
  if (!storeId || !ticketKey) return save(payload, idempotencyKey);

  const earlier = await earlierOrderOf(storeId, ticketKey);
  owner.assertCurrent();
  if (!earlier) {
    const isRepeated = await sentLines.hasSent(ticketKey);
    if (!isRepeated) await outbox.markCreationSent(id, owner.scope);
    const orderId = await save(payload, idempotencyKey);
    // The answer may be to an earlier save of the ticket, or to the kitchen's, which had other lines.
    return isRepeated ? bringLines(orderId) : orderId;
  }

  // An order that this operation made has its lines, and may have got more at another station since.
  if (operation.creationSent && earlier.kdsTicketState !== 'PROVISIONAL') return earlier.orderId;
  return bringLines(earlier.orderId);
}
