import type { KeyValueStorage, SqlDatabase, SqlValue } from '../device.types';
import { consoleLog } from '../log';
import { toError } from '../unknown';

// As JSON, because SQLite's text loses half a surrogate pair and some drivers stop at a NUL.
const encode = (text: string): string => JSON.stringify(text);
const decode = (stored: SqlValue | undefined): string => String(JSON.parse(String(stored)));

/** Key-value storage in a database of its own, which is opened at the first call. `ending` goes behind the file's name. */
export function createSqlStorage(open: (ending: string) => Promise<SqlDatabase>): KeyValueStorage {
  let opening: Promise<SqlDatabase> | undefined;

  /** The damaged file stays, so that every later start comes to the same other one. */
  function replaceDamaged(failure: unknown): Promise<SqlDatabase> {
    // With a bad page, the rest can still be read.
    if (!/file is not a database/i.test(toError(failure).message)) throw failure;
    consoleLog.warn('The key-value storage is damaged. Another file takes its place.', failure);
    return open('_replacement');
  }

  async function prepare(): Promise<SqlDatabase> {
    const database = await open('').catch(replaceDamaged);
    await database.execute('CREATE TABLE IF NOT EXISTS entries (key TEXT PRIMARY KEY, value TEXT NOT NULL)');
    return database;
  }

  const ready = (): Promise<SqlDatabase> =>
    (opening ??= prepare().catch((error: unknown) => {
      opening = undefined;
      throw error;
    }));

  const execute = async (sql: string, ...texts: string[]) => (await ready()).execute(sql, texts.map(encode));

  return {
    async getItem(key) {
      const [row] = (await execute('SELECT value FROM entries WHERE key = ?', key)).rows;
      return row ? decode(row.value) : null;
    },
    async setItem(key, value) {
      await execute('INSERT OR REPLACE INTO entries (key, value) VALUES (?, ?)', key, value);
    },
    async removeItem(key) {
      await execute('DELETE FROM entries WHERE key = ?', key);
    },
    async getAllKeys() {
      return (await execute('SELECT key FROM entries')).rows.map((row) => decode(row.key));
    },
    async removeMany(keys) {
      const database = await ready();
      await database.transaction(async (transaction) => {
        for (const key of keys) await transaction.execute('DELETE FROM entries WHERE key = ?', [encode(key)]);
      });
    },
  };
}
