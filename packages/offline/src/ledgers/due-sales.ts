import { device, type SqlExecutor } from '@brivel/device';
import { cashRow, type NativeCashRow } from './cash-row';
import { UNSENT_SALE, WATCHED_SALE } from './cash-schema';

const SALES_PER_PASS = 25;

/**
 * Chooses the sales of one pass. A sale under the regulator's review stays due for days, so those that the service has
 * never seen go first, and the watched ones share what room is left in turn.
 */
export function createDueSales(database: SqlExecutor, owner: string) {
  let lastPolled = 0;

  return async function pending(now = device.clock.now()): Promise<NativeCashRow[]> {
    const { rows: unsent } = await database.execute(
      `SELECT * FROM native_cash_sales INDEXED BY idx_native_cash_sales_unsent
       WHERE scope = ? AND ${UNSENT_SALE} AND next_attempt <= ? ORDER BY local_id LIMIT ?`,
      [owner, now, SALES_PER_PASS],
    );
    const { rows: watched } = await database.execute(
      `SELECT * FROM native_cash_sales INDEXED BY idx_native_cash_sales_watched
       WHERE scope = ? AND ${WATCHED_SALE} AND next_attempt <= ? ORDER BY local_id <= ?, local_id LIMIT ?`,
      [owner, now, lastPolled, SALES_PER_PASS - unsent.length],
    );
    lastPolled = Number(watched.at(-1)?.local_id ?? lastPolled);
    return [...unsent, ...watched].sort((a, b) => Number(a.local_id) - Number(b.local_id)).map(cashRow);
  };
}
