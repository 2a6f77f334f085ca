import type { SqlDatabase } from '@brivel/device';
import { SALE_WITH_ERROR, UNSENT_SALE, WATCHED_SALE } from './cash-schema';

const sales = (index: string, condition: string) =>
  `SELECT local_id FROM native_cash_sales INDEXED BY idx_native_cash_sales_${index} WHERE scope = ? AND ${condition}`;

const watchedIn = (statuses: string) =>
  sales('watched', `${WATCHED_SALE} AND json_extract(server_receipt, '$.complianceStatus') IN (${statuses})`);

const PENDING = `${sales('unsent', UNSENT_SALE)} UNION ALL ${watchedIn("'PENDING', 'SUBMITTING', 'UNKNOWN'")}`;
const FAILED = `${sales('errors', SALE_WITH_ERROR)} UNION ${watchedIn("'REJECTED', 'REVIEW_REQUIRED'")}`;

/** Asked on a timer, so the database counts and no sale is read. */
export function createCashCounts(database: SqlDatabase, owner: string) {
  async function count(selection: string): Promise<number> {
    const { rows } = await database.execute(`SELECT COUNT(*) AS sales FROM (${selection})`, [owner, owner]);
    return Number(rows[0]?.sales);
  }
  return {
    /** Collected, and not yet taken by the service or not yet judged by the regulator. */
    countPending: () => count(PENDING),
    countFailed: () => count(FAILED),
    /** Whether there is a collected one that the service has never taken. */
    async hasUnsent(): Promise<boolean> {
      return (await database.execute(`${sales('unsent', UNSENT_SALE)} LIMIT 1`, [owner])).rows.length > 0;
    },
  };
}
