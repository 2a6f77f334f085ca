import { randomBase36 } from '@brivel/core';
import { errorMessage, parseJson, statedNumber, textOf } from '@brivel/core/values';
import { device, type SqlValue } from '@brivel/device';
import { scrubReceiptCredentials } from '../ledgers/credentials';
import type { OfflineDatabase } from './offline-database';

const ONE_DAY_MS = 86_400_000;

export type SyncQueueType = 'order_sync' | 'inventory_adjust' | 'receipt_print';

export interface SyncQueueRow {
  readonly id: string;
  readonly type: string;
  readonly entityId: number;
  readonly status: string;
  readonly payload: unknown;
  readonly attemptCount: number;
  readonly createdAt: number;
  readonly lastAttemptAt: number | null;
  readonly lastError: string | null;
  readonly dependsOn: unknown;
  readonly storeId: number | null;
  readonly cashierId: number | null;
}

interface EnqueueOptions {
  readonly storeId?: number | null;
  readonly cashierId?: number | null;
  readonly dependsOn?: readonly string[];
}

const queueRow = (row: Record<string, SqlValue>): SyncQueueRow => ({
  id: textOf(row.id),
  type: textOf(row.type),
  entityId: statedNumber(row.entity_id) ?? 0,
  status: textOf(row.status),
  payload: parseJson(textOf(row.payload_json)) ?? null,
  attemptCount: statedNumber(row.attempt_count) ?? 0,
  createdAt: statedNumber(row.created_at) ?? 0,
  lastAttemptAt: statedNumber(row.last_attempt_at),
  lastError: row.last_error == null ? null : textOf(row.last_error),
  dependsOn: parseJson(textOf(row.depends_on_json)) ?? null,
  storeId: statedNumber(row.store_id),
  cashierId: statedNumber(row.cashier_id),
});

/** A plain outbox over the table `sync_queue`, without back-off or a limit on attempts. */
export function createSqliteOutboxProcessor(getDatabase: () => OfflineDatabase) {
  const db = getDatabase();

  async function claimNextBatch(limit: number): Promise<SyncQueueRow[]> {
    // One statement, so that two claimers never get the same row.
    const { rows } = await db.executeSql(
      `UPDATE sync_queue SET status = 'syncing', last_attempt_at = ?
       WHERE id IN (SELECT id FROM sync_queue WHERE status = 'pending' ORDER BY created_at, rowid LIMIT ?)
       RETURNING *`,
      [device.clock.now(), limit],
    );
    return rows.map(queueRow).sort((a, b) => a.createdAt - b.createdAt);
  }

  async function markResult(id: string, status: 'synced' | 'failed', error?: string | null): Promise<void> {
    if (status === 'synced') {
      await db.executeSql("UPDATE sync_queue SET status = 'synced', last_error = NULL WHERE id = ?", [id]);
      return;
    }
    await db.executeSql(
      `UPDATE sync_queue SET status = 'failed', attempt_count = attempt_count + 1, last_attempt_at = ?, last_error = ?
       WHERE id = ?`,
      [device.clock.now(), error || 'Unknown error', id],
    );
  }

  async function processUntilIdle(handle: (batch: SyncQueueRow[]) => Promise<void>, batchSize = 5) {
    const counts = { processed: 0, failures: 0 };
    for (let batch = await claimNextBatch(batchSize); batch.length > 0; batch = await claimNextBatch(batchSize)) {
      let failure: string | null = null;
      try {
        await handle(batch);
      } catch (error) {
        failure = errorMessage(error, 'Unknown');
      }
      for (const { id } of batch) await markResult(id, failure === null ? 'synced' : 'failed', failure);
      counts[failure === null ? 'processed' : 'failures'] += batch.length;
    }
    return counts;
  }

  async function enqueue(type: SyncQueueType, entityId: number, payload: unknown, options: EnqueueOptions = {}) {
    const now = device.clock.now();
    const id = `sq_${now}_${randomBase36().padEnd(6, '0').slice(0, 6)}`;
    await db.executeSql(
      `INSERT INTO sync_queue (id, type, entity_id, status, payload_json, created_at, depends_on_json, store_id, cashier_id)
       VALUES (?, ?, ?, 'pending', ?, ?, ?, ?, ?)`,
      [
        id,
        type,
        Math.abs(entityId),
        JSON.stringify(scrubReceiptCredentials(payload) ?? null),
        now,
        options.dependsOn ? JSON.stringify(options.dependsOn) : null,
        options.storeId ?? null,
        options.cashierId ?? null,
      ],
    );
    return id;
  }

  const rowsChangedBy = async (sql: string, params?: SqlValue[]) => (await db.executeSql(sql, params)).rowsAffected;

  async function countWhere(condition: string): Promise<number> {
    const { rows } = await db.executeSql(`SELECT COUNT(*) AS count FROM sync_queue WHERE ${condition}`);
    return Number(rows[0]?.count);
  }

  return {
    db,
    dbRef: db,
    claimNextBatch,
    markResult,
    processUntilIdle,
    enqueue,
    pruneSynced: (maxAgeMs = ONE_DAY_MS) =>
      rowsChangedBy("DELETE FROM sync_queue WHERE status = 'synced' AND created_at < ?", [
        device.clock.now() - maxAgeMs,
      ]),
    getPendingCount: () => countWhere("status IN ('pending', 'syncing')"),
    getFailedCount: () => countWhere("status = 'failed'"),
    recoverInterrupted: () =>
      rowsChangedBy(
        "UPDATE sync_queue SET status = 'pending', last_error = 'Recovered after interrupt' WHERE status = 'syncing'",
      ),
    close: () => db.close(),
  };
}

export type SqliteOutboxProcessor = ReturnType<typeof createSqliteOutboxProcessor>;
