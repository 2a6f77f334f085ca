import { cashierApi } from '@brivel/api';
import { isFiniteNumber, textOf } from '@brivel/core/values';
import type { OfflineQueueOperation } from '../outbox';
import { replayQueuedOrder } from './order-replay';
import { PRINT_JOB_TYPES, type Replay } from './replay';
import { replaySavedTicket } from './ticket-replay';

async function captureCash({ id, payload, idempotencyKey }: OfflineQueueOperation, { owner, outbox }: Replay) {
  const orderId = await outbox.serverOrderIdOf(id, owner.scope);
  if (!orderId) throw new Error('The original order must synchronize before its cash payment.');
  if (payload.biotrackSalePayload) {
    throw new Error('Legacy cannabis offline payment requires DAV2I reconciliation before capture.');
  }
  owner.assertCurrent();
  const { deleted, paid } = await cashierApi.orders.getAdminOrder(orderId);
  owner.assertCurrent();
  if (deleted === true) throw new Error('Queued payment order was deleted. Review Orders before retrying.');
  if (paid === true) return;
  const amount = isFiniteNumber(payload.amount) ? payload.amount : undefined;
  await cashierApi.orders.markCashPaid(orderId, { ...payload, amount }, { idempotencyKey });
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
      return replaySavedTicket(operation, replay);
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
