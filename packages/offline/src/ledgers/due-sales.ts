import { device, type SqlExecutor } from '@brivel/device';
import { cashRow, type NativeCashRow } from './cash-row';
import { UNSENT_SALE, WATCHED_SALE } from './cash-schema';

const SALES_PER_PASS = 25;

/** How long a sale is put off after a try. */
export const NEXT_ATTEMPT_AFTER_MS = 30_000;

// One that is put off for longer was stored before the clock was set back, and would wait for that hour to return.
const IS_DUE = 'next_attempt NOT BETWEEN ? AND ?';

/**
 * Chooses the sales of one pass. A sale under the regulator's review stays due for days, so those that the service has
 * never seen go first, and the watched ones share what room is left in turn. Of the unseen, those that keep failing go
 * behind the others.
 */
export function createDueSales(database: SqlExecutor, owner: string) {
  let lastPolled = 0;

  return async function pending(now = device.clock.now()): Promise<NativeCashRow[]> {
    const putOff = [now + 1, now + NEXT_ATTEMPT_AFTER_MS];
    const { rows: unsent } = await database.execute(
      `SELECT * FROM native_cash_sales INDEXED BY idx_native_cash_sales_unsent
       WHERE scope = ? AND ${UNSENT_SALE} AND ${IS_DUE} ORDER BY next_attempt, local_id LIMIT ?`,
      [owner, ...putOff, SALES_PER_PASS],
    );
    const { rows: watched } = await database.execute(
      `SELECT * FROM native_cash_sales INDEXED BY idx_native_cash_sales_watched
       WHERE scope = ? AND ${WATCHED_SALE} AND ${IS_DUE} ORDER BY local_id <= ?, local_id LIMIT ?`,
      [owner, ...putOff, lastPolled, SALES_PER_PASS - unsent.length],
    );
    lastPolled = Number(watched.at(-1)?.local_id ?? lastPolled);
    return [...unsent, ...watched].sort((a, b) => Number(a.local_id) - Number(b.local_id)).map(cashRow);
  };
}
