import type { NativeCashSale } from '@brivel/api';
import { device, type SqlDatabase, type SqlExecutor } from '@brivel/device';
import { isSameRecord } from './canonical-json';
import { assertCashAmounts } from './cash-amounts';
import { cashRow, isCashReceipt, type NativeCashRow, type NativeCashState } from './cash-row';
import { CASH_SCHEMA, isFinalStatus } from './cash-schema';
import { createCashCounts } from './cash-counts';
import { readCashSummaries } from './cash-summaries';
import { createDueSales, NEXT_ATTEMPT_AFTER_MS } from './due-sales';
import { createEpisodeBook } from './episodes';
import {
  dropReservation,
  type MedicalReservation,
  noteLastWord,
  releaseCountedUnits,
  reserveUnits,
} from './medical-reservations';

/** One owner's offline cash. A sale's facts never change once stored, and no sale is ever deleted. */
export function createNativeCashLedger(database: SqlDatabase, owner: string) {
  async function findIn(sql: SqlExecutor, saleId: string): Promise<NativeCashRow | null> {
    const { rows } = await sql.execute('SELECT * FROM native_cash_sales WHERE id = ? AND scope = ?', [saleId, owner]);
    return rows[0] ? cashRow(rows[0]) : null;
  }

  const setState = (sql: SqlExecutor, saleId: string, state: NativeCashState) =>
    sql.execute('UPDATE native_cash_sales SET state = ? WHERE id = ?', [state, saleId]);

  /** Stores the intent to take cash. The same sale again answers the stored row. */
  async function prepare(sale: NativeCashSale, reservation?: MedicalReservation | null): Promise<NativeCashRow> {
    assertCashAmounts(sale);
    const id = sale.clientSaleId;
    return database.transaction(async (sql) => {
      const [stored] = (await sql.execute('SELECT * FROM native_cash_sales WHERE id = ?', [id])).rows;
      if (stored) {
        if (stored.scope !== owner) throw new Error('Cash intent belongs to another register owner.');
        const row = cashRow(stored);
        if (isSameRecord(row.sale, sale)) return row;
        throw new Error('This cash intent already has different immutable sale details.');
      }
      if (reservation) await reserveUnits(sql, id, reservation);
      const { rows } = await sql.execute(
        'INSERT INTO native_cash_sales (id, scope, payload) VALUES (?, ?, ?) RETURNING *',
        [id, owner, JSON.stringify(sale)],
      );
      return cashRow(rows[0] ?? {});
    });
  }

  const confirm = (saleId: string, reservation?: MedicalReservation | null): Promise<NativeCashRow> =>
    database.transaction(async (sql) => {
      const row = await findIn(sql, saleId);
      if (!row) throw new Error('Cash intent not found for this register.');
      if (row.state === 'CASH_COLLECTED') return row;
      if (row.state !== 'AWAITING_CASH_CONFIRMATION') throw new Error('This cash intent was cancelled.');
      if (reservation) await reserveUnits(sql, saleId, reservation);
      await setState(sql, saleId, 'CASH_COLLECTED');
      return { ...row, state: 'CASH_COLLECTED' };
    });

  const cancel = (saleId: string): Promise<void> =>
    database.transaction(async (sql) => {
      if ((await findIn(sql, saleId))?.state !== 'AWAITING_CASH_CONFIRMATION') {
        throw new Error('Only an unconfirmed cash intent can be cancelled.');
      }
      await setState(sql, saleId, 'CANCELLED');
      await dropReservation(sql, saleId);
    });

  /** Takes the service's answer as it came. One that is no newer than the stored receipt changes nothing. */
  async function recordReceipt(saleId: string, receipt: unknown): Promise<void> {
    if (!isCashReceipt(receipt) || receipt.clientSaleId !== saleId) {
      throw new Error('The server did not acknowledge the collected cash.');
    }
    await database.transaction(async (sql) => {
      const row = await findIn(sql, saleId);
      if (!row) throw new Error('Cash sale not found for this owner.');
      if (row.receipt && row.receipt.revision >= receipt.revision) return;
      const nextAttempt = device.clock.now() + NEXT_ATTEMPT_AFTER_MS;
      await sql.execute(
        'UPDATE native_cash_sales SET server_receipt = ?, last_error = ?, next_attempt = ? WHERE id = ?',
        [JSON.stringify(receipt), receipt.lastErrorCode || null, nextAttempt, saleId],
      );
      if (isFinalStatus(receipt.complianceStatus)) await noteLastWord(sql, saleId);
    });
  }

  return {
    async initialize(): Promise<void> {
      for (const statement of CASH_SCHEMA) await database.execute(statement);
    },
    ...createEpisodeBook(database, owner),
    ...createCashCounts(database, owner),
    prepare,
    confirm,
    cancel,
    recordReceipt,
    pending: createDueSales(database, owner),
    summaries: () => readCashSummaries(database, owner),
    find: (saleId: string) => findIn(database, saleId),

    async findByLocalId(localId: number): Promise<NativeCashRow | null> {
      const { rows } = await database.execute('SELECT * FROM native_cash_sales WHERE local_id = ? AND scope = ?', [
        -localId,
        owner,
      ]);
      return rows[0] ? cashRow(rows[0]) : null;
    },

    /** Every sale the owner ever took here. What runs with each sale uses `find` or `awaitingConfirmation`. */
    async list(): Promise<NativeCashRow[]> {
      const { rows } = await database.execute('SELECT * FROM native_cash_sales WHERE scope = ? ORDER BY local_id', [
        owner,
      ]);
      return rows.map(cashRow);
    },

    async awaitingConfirmation(): Promise<NativeCashRow[]> {
      const { rows } = await database.execute(
        `SELECT * FROM native_cash_sales INDEXED BY idx_native_cash_sales_scope
         WHERE scope = ? AND state = 'AWAITING_CASH_CONFIRMATION' ORDER BY local_id`,
        [owner],
      );
      return rows.map(cashRow);
    },

    acknowledgeFreshBalance: (subject: string, checkedAt: number) =>
      releaseCountedUnits(database, owner, subject, checkedAt),

    async failed(saleId: string, message: string): Promise<void> {
      await database.execute(
        `UPDATE native_cash_sales SET last_error = ?, attempt_count = attempt_count + 1, next_attempt = ?
         WHERE id = ? AND scope = ?`,
        [message, device.clock.now() + NEXT_ATTEMPT_AFTER_MS, saleId, owner],
      );
    },
  };
}

export type NativeCashLedger = ReturnType<typeof createNativeCashLedger>;
