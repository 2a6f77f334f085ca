import { cashierApi } from '@brivel/api';
import type { OfflineOwner } from '@brivel/core';
import { asRecord, positiveIdOf, textOf } from '@brivel/core/values';
import type { OfflineOrderQueue, OfflineQueueOperation } from '../outbox';
import { newTicketKey } from '../outbox/operations';
import { lookUp, replayQueuedOrder } from './order-replay';

const PRINT_JOB_TYPES = ['receipt', 'kitchen_ticket', 'report'] as const;

/** What a replay needs of printing. Start-up hands it in, since printing imports this room. */
export interface ReplayPrinting {
  readonly print: (job: {
    readonly type: (typeof PRINT_JOB_TYPES)[number];
    readonly plainText: string;
  }) => Promise<{ readonly success: boolean; readonly message: string }>;
  readonly updateOrderMapping: (localOrderId: number, serverOrderId: number) => Promise<void>;
}

export interface Replay {
  readonly owner: OfflineOwner;
  readonly outbox: OfflineOrderQueue;
  readonly printing: ReplayPrinting | null;
}

/** An earlier save or kitchen send of the ticket may have arrived unanswered. Its order then gets the ticket's lines. */
async function saveTicket({ id, type, payload, idempotencyKey }: OfflineQueueOperation, { owner }: Replay) {
  const save = (order: OfflineQueueOperation['payload'], key: string) =>
    replayQueuedOrder(
      order,
      () => cashierApi.orders.saveRunningOrder(order, { idempotencyKey: key }),
      owner.assertCurrent,
    );
  const storeId = positiveIdOf(payload.storeId);
  const ticketKey = newTicketKey(type, payload);
  const earlier = storeId && ticketKey ? await lookUp(storeId, ticketKey) : null;
  if (!earlier) return save(payload, idempotencyKey);
  // Under the creation's key the service would only repeat its answer to that.
  return earlier.paid ? earlier.id : save({ ...payload, id: earlier.id }, `${idempotencyKey}:${id}`);
}

async function captureCash({ id, payload, idempotencyKey }: OfflineQueueOperation, { owner, outbox }: Replay) {
  const orderId = await outbox.serverOrderIdOf(id, owner.scope);
  if (!orderId) throw new Error('The original order must synchronize before its cash payment.');
  if (payload.biotrackSalePayload) {
    throw new Error('Legacy cannabis offline payment requires DAV2I reconciliation before capture.');
  }
  owner.assertCurrent();
  const { deleted, paid } = asRecord(await cashierApi.orders.getAdminOrder(orderId));
  owner.assertCurrent();
  if (deleted === true) throw new Error('Queued payment order was deleted. Review Orders before retrying.');
  if (paid !== true) await cashierApi.orders.markCashPaid(orderId, payload, { idempotencyKey });
}

async function printSnapshot({ payload }: OfflineQueueOperation, { printing }: Replay): Promise<void> {
  const plainText = textOf(payload.plainText);
  if (!plainText) return;
  if (!printing) throw new Error('Printing has not been started.');
  const type = PRINT_JOB_TYPES.find((known) => known === payload.type) ?? 'receipt';
  const { success, message } = await printing.print({ type, plainText });
  if (!success) throw new Error(message);
}

/** Answers the service's id for an order that was saved, and null for everything else. */
export async function replayOperation(operation: OfflineQueueOperation, replay: Replay): Promise<number | null> {
  const { type, payload, idempotencyKey } = operation;
  const { assertCurrent } = replay.owner;
  const { createCashierCheckout } = cashierApi.orders;
  assertCurrent();
  switch (type) {
    case 'ORDER_SAVE':
      return saveTicket(operation, replay);
    case 'ORDER_CHECKOUT':
      return replayQueuedOrder(payload, () => createCashierCheckout(payload, { idempotencyKey }), assertCurrent);
    case 'ORDER_UPDATE':
    case 'INVENTORY_MUTATION':
      throw new Error(`Unsupported queued operation ${type}; retained for review.`);
    case 'ORDER_PAYMENT_CAPTURE':
      await captureCash(operation, replay);
      break;
    case 'RECEIPT_SNAPSHOT':
      await printSnapshot(operation, replay);
      break;
  }
  return null;
}
