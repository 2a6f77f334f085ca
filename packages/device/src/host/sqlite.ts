import type BetterSqlite from 'better-sqlite3';
import { createRequire } from 'node:module';
import type { SqlValue } from '../device.types';
import type { SqlConnection } from '../sqlite/database';
import { resultWithRows } from '../sqlite/result';

/** Loads the driver at first use: most tests import the device and never open a database. */
export function openSqliteFile(path: string, options?: BetterSqlite.Options): BetterSqlite.Database {
  const Database: typeof BetterSqlite = createRequire(import.meta.url)('better-sqlite3');
  return new Database(path, options);
}

// The driver binds every number as a float, which would put "7.0" into a text column.
const toBinding = (value: SqlValue) =>
  typeof value === 'number' && Number.isSafeInteger(value) ? BigInt(value) : value;

export function connectSqlite(path: string): SqlConnection {
  const file = openSqliteFile(path);
  return {
    async execute(sql, params) {
      const statement = file.prepare(sql);
      const bindings = params.map(toBinding);
      if (!statement.reader) return { rows: [], rowsAffected: statement.run(...bindings).changes };
      return resultWithRows(sql, statement.all(...bindings));
    },
    inTransaction: () => file.inTransaction,
    close: async () => void file.close(),
  };
}
