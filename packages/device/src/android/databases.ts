import { openDatabaseAsync } from 'expo-sqlite';
import { openDatabase, type SqlConnection } from '../sqlite/database';
import { resultWithRows } from '../sqlite/result';
import { createSqlite } from '../sqlite/sqlite';
import { mayChangeRows } from '../sqlite/statement';
import { createSqlStorage } from '../storage/sql-storage';

async function connect(fileName: string): Promise<SqlConnection> {
  const file = await openDatabaseAsync(fileName, { useNewConnection: true });
  return {
    async execute(sql, params) {
      const statement = await file.prepareAsync(sql);
      try {
        const result = await statement.executeAsync([...params]);
        const hasColumns = (await statement.getColumnNamesAsync()).length > 0;
        if (hasColumns) return resultWithRows(sql, await result.getAllAsync());
        // After any other statement SQLite repeats the count of the last one that changed rows.
        return { rows: [], rowsAffected: mayChangeRows(sql) ? result.changes : 0 };
      } finally {
        // Finalising fails only to repeat the statement's own failure, which is on its way already.
        await statement.finalizeAsync().catch(() => undefined);
      }
    },
    inTransaction: () => file.isInTransactionSync(),
    close: () => file.closeAsync(),
  };
}

export const sqlite = createSqlite(connect);

// In SQLite rather than Android's usual key-value store, which can't read back a value above 2 MB.
// `sqlite.open` refuses a name that starts like this one.
export const storage = createSqlStorage(async (ending) => openDatabase(await connect(`_storage.db${ending}`)));
