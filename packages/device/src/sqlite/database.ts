import type { SqlDatabase, SqlExecutor, SqlResult, SqlValue } from '../device.types';
import { createTurns } from '../turns';
import { namesAPath } from './statement';

/** A platform's bare connection to one file, which knows nothing of taking turns. */
export interface SqlConnection {
  execute(sql: string, params: readonly SqlValue[]): Promise<SqlResult>;
  inTransaction(): boolean;
  close(): Promise<void>;
}

export const DATABASE_CLOSED = 'The database is closed.';
export const TRANSACTION_OVER = 'The transaction is over.';

/** Makes statements and transactions take turns on one connection. */
export async function openDatabase(connection: SqlConnection): Promise<SqlDatabase> {
  try {
    await connection.execute('PRAGMA journal_mode = WAL', []);
    // A sale that was reported as stored must outlast a pulled plug, not only a crash.
    await connection.execute('PRAGMA synchronous = FULL', []);
  } catch (error) {
    await connection.close();
    throw error;
  }
  const inTurn = createTurns();

  async function run(sql: string, params: readonly SqlValue[]): Promise<SqlResult> {
    if (namesAPath(sql)) throw new Error('A statement may not reach files outside its database.');
    return connection.execute(sql, params);
  }

  async function executeAlone(sql: string, params: readonly SqlValue[]): Promise<SqlResult> {
    const result = await run(sql, params);
    if (!connection.inTransaction()) return result;
    // Left open, it would swallow everybody's later statements and never commit them.
    await connection.execute('ROLLBACK', []);
    throw new Error('Open a transaction with transaction(), not with a statement.');
  }

  async function transact<Result>(work: (transaction: SqlExecutor) => Promise<Result>): Promise<Result> {
    const inOrder = createTurns();
    let isOver = false;
    const execute: SqlExecutor['execute'] = (sql, params = []) =>
      inOrder(async () => {
        // SQLite rolls back by itself on some failures; what followed would be committed piecemeal.
        if (isOver || !connection.inTransaction()) throw new Error(TRANSACTION_OVER);
        return run(sql, params);
      });

    await connection.execute('BEGIN IMMEDIATE', []);
    try {
      const result = await work({ execute });
      await execute('COMMIT');
      return result;
    } finally {
      await inOrder(async () => {
        isOver = true;
        if (connection.inTransaction()) await connection.execute('ROLLBACK', []);
      });
    }
  }

  return {
    execute: (sql, params = []) => inTurn(() => executeAlone(sql, params)),
    transaction: (work) => inTurn(() => transact(work)),
    close: () => inTurn(() => connection.close()),
  };
}

/** One user's hold on a database: closing it refuses that user's later calls and lets go once. */
export function holdDatabase(database: SqlDatabase, release: () => Promise<void>): SqlDatabase {
  let closing: Promise<void> | undefined;
  const refuse = () => Promise.reject(new Error(DATABASE_CLOSED));
  return {
    execute: (sql, params) => (closing ? refuse() : database.execute(sql, params)),
    transaction: (work) => (closing ? refuse() : database.transaction(work)),
    close: () => (closing ??= release()),
  };
}
