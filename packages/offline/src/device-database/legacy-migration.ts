import { parseJson, recordsIn, statedNumber, textOf, type UnknownRecord } from '@brivel/core/values';
import { device, type SqlValue } from '@brivel/device';
import { scrubReceiptCredentials } from '../ledgers/credentials';
import { isMarked, setMarker } from './markers';
import type { OfflineDatabase } from './offline-database';
import type { SyncQueueType } from './outbox-processor';

const MIGRATED_MARKER = 'brivel_offline_migrated_v1';

type Row = Record<string, SqlValue>;

const text = (value: unknown): string | null => (value == null ? null : textOf(value));
const json = (value: unknown): string | null =>
  value === undefined ? null : JSON.stringify(scrubReceiptCredentials(value));

function magnitude(value: unknown): number | null {
  const number = statedNumber(value);
  return number === null ? null : Math.abs(number);
}

/** Whoever was sending it is gone. */
const restingStatus = (status: unknown): string | null => (status === 'syncing' ? 'pending' : text(status));

function queueType(operationType: unknown): SyncQueueType {
  if (operationType === 'INVENTORY_MUTATION') return 'inventory_adjust';
  return operationType === 'RECEIPT_SNAPSHOT' ? 'receipt_print' : 'order_sync';
}

const operationRow = (operation: UnknownRecord): Row => ({
  id: text(operation.id),
  type: queueType(operation.type),
  entity_id: magnitude(operation.localOrderId),
  status: restingStatus(operation.status),
  payload_json: json(operation.payload),
  attempt_count: statedNumber(operation.attemptCount) ?? 0,
  created_at: statedNumber(operation.createdAt),
  last_attempt_at: statedNumber(operation.lastAttemptAt),
  last_error: text(operation.error),
});

function orderRow(order: UnknownRecord): Row {
  const { paymentType, cashTendered, changeDue, tipAmount } = order;
  return {
    id: `order_${magnitude(order.localId)}`,
    local_id: statedNumber(order.localId),
    server_id: statedNumber(order.serverId),
    created_at: statedNumber(order.createdAt),
    updated_at: device.clock.now(),
    sync_status: restingStatus(order.syncStatus),
    order_json: json(order.orderPayload),
    idempotency_key: text(order.idempotencyKey),
    payment_context_json: json({ paymentType, cashTendered, changeDue, tipAmount }),
  };
}

const cardPaymentRow = (payment: UnknownRecord): Row => ({
  id: `stripe_${textOf(payment.localPaymentIntentId)}`,
  order_local_id: statedNumber(payment.orderId) ?? 0,
  payment_intent_id: text(payment.localPaymentIntentId),
  amount: statedNumber(payment.amountCents),
  currency: text(payment.currency),
  status: payment.status === 'reconciled' || payment.status === 'forwarded' ? 'synced' : 'pending',
  stored_offline: 1,
  offline_details_json: json(payment.metadata),
  created_at: statedNumber(payment.storedAt),
  updated_at: statedNumber(payment.reconciledAt ?? payment.forwardedAt ?? payment.storedAt),
});

async function copyList(db: OfflineDatabase, key: string, table: string, rowOf: (entry: UnknownRecord) => Row) {
  try {
    for (const entry of recordsIn(parseJson(await device.storage.getItem(key)))) {
      const row = rowOf(entry);
      const columns = Object.keys(row);
      await db.executeSql(
        `INSERT OR IGNORE INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`,
        Object.values(row),
      );
    }
  } catch {
    // Nothing is lost: the list stays under its key, and it must not keep the database from opening.
  }
}

/** Copies the lists from the time before each owner had a scope, once per device. */
export async function migrateLegacyStorage(db: OfflineDatabase): Promise<void> {
  if (await isMarked(MIGRATED_MARKER)) return;
  await copyList(db, 'brivel_offline_sync_queue', 'sync_queue', operationRow);
  await copyList(db, 'brivel_offline_offline_orders', 'orders', orderRow);
  await copyList(db, 'brivel_stripe_offline_reconcile', 'stripe_offline_payments', cardPaymentRow);
  await setMarker(MIGRATED_MARKER);
}
