/** The regulator may still change its mind about these, so the service is asked again. */
const WATCHED_STATUSES = ['PENDING', 'SUBMITTING', 'UNKNOWN', 'REJECTED', 'REVIEW_REQUIRED'];

/** Whether the regulator has had its last word on a sale: it has it, or never will. */
export const isFinalStatus = (status: string | null | undefined): boolean => !WATCHED_STATUSES.includes(status ?? '');

// Sales are never deleted. Each of these conditions has an index of its own, so that a pass doesn't read through
// the settled ones; SQLite uses such an index only for a query that repeats the condition word for word.
export const UNSENT_SALE = "state = 'CASH_COLLECTED' AND server_receipt IS NULL";
export const WATCHED_SALE = `state = 'CASH_COLLECTED' AND json_extract(server_receipt, '$.complianceStatus') IN (${WATCHED_STATUSES.map((status) => `'${status}'`).join(', ')})`;
export const SALE_WITH_ERROR = "last_error <> ''";

export const CASH_SCHEMA: readonly string[] = [
  `CREATE TABLE IF NOT EXISTS native_cash_episodes (
    id TEXT PRIMARY KEY,
    scope TEXT NOT NULL,
    payload TEXT NOT NULL,
    uploaded INTEGER NOT NULL DEFAULT 0,
    closed_at INTEGER
  )`,
  'CREATE INDEX IF NOT EXISTS idx_native_cash_episode_scope ON native_cash_episodes (scope, closed_at)',
  `CREATE TABLE IF NOT EXISTS native_cash_sales (
    local_id INTEGER PRIMARY KEY AUTOINCREMENT,
    id TEXT NOT NULL UNIQUE,
    scope TEXT NOT NULL,
    payload TEXT NOT NULL,
    state TEXT NOT NULL DEFAULT 'AWAITING_CASH_CONFIRMATION',
    server_receipt TEXT,
    last_error TEXT,
    next_attempt INTEGER NOT NULL DEFAULT 0,
    attempt_count INTEGER NOT NULL DEFAULT 0
  )`,
  'CREATE INDEX IF NOT EXISTS idx_native_cash_sales_scope ON native_cash_sales (scope, state, next_attempt)',
  `CREATE INDEX IF NOT EXISTS idx_native_cash_sales_unsent ON native_cash_sales (scope, local_id) WHERE ${UNSENT_SALE}`,
  `CREATE INDEX IF NOT EXISTS idx_native_cash_sales_watched ON native_cash_sales (scope, local_id) WHERE ${WATCHED_SALE}`,
  `CREATE INDEX IF NOT EXISTS idx_native_cash_sales_errors ON native_cash_sales (scope, local_id) WHERE ${SALE_WITH_ERROR}`,
  `CREATE TABLE IF NOT EXISTS native_cash_reservations (
    sale_id TEXT PRIMARY KEY,
    subject TEXT NOT NULL,
    units REAL NOT NULL,
    balance_checked_at INTEGER NOT NULL DEFAULT 0
  )`,
  'CREATE INDEX IF NOT EXISTS idx_native_cash_reservation_subject ON native_cash_reservations (subject)',
  'CREATE TABLE IF NOT EXISTS native_cash_balance_checkpoints (sale_id TEXT PRIMARY KEY, accepted_at INTEGER NOT NULL)',
  'CREATE TABLE IF NOT EXISTS native_cash_legacy_imports (id TEXT PRIMARY KEY, imported_at INTEGER NOT NULL)',
];
