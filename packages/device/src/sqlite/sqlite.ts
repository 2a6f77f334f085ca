import type { SqlDatabase, Sqlite } from '../device.types';
import { createTurns } from '../turns';
import { holdDatabase, openDatabase, type SqlConnection } from './database';

const PLAIN_NAME = /^[a-z0-9][\w.-]{0,127}$/i;
const SQLITE_SIDE_FILE = /-(wal|shm|journal)$/i;

/** Named databases. All who open one name share one connection, so that their transactions take turns. */
export function createSqlite(connect: (fileName: string) => Promise<SqlConnection>): Sqlite {
  const opened = new Map<string, { database: SqlDatabase; users: number }>();
  const inTurn = createTurns();

  return {
    open: (name) =>
      inTurn(async () => {
        if (!PLAIN_NAME.test(name) || SQLITE_SIDE_FILE.test(name)) {
          throw new Error('A database name is a plain file name of letters, digits, ".", "-" and "_".');
        }
        const entry = opened.get(name) ?? { database: await openDatabase(await connect(name)), users: 0 };
        opened.set(name, entry);
        entry.users += 1;
        return holdDatabase(entry.database, async () => {
          // Behind the work that is still waiting: a second connection must not open beside it.
          await entry.database.execute('SELECT 1');
          await inTurn(async () => {
            entry.users -= 1;
            if (entry.users > 0) return;
            opened.delete(name);
            await entry.database.close();
          });
        });
      }),
  };
}
