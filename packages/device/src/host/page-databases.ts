import type { SqlDatabase, SqlExecutor, Sqlite } from '../device.types';
import { consoleLog } from '../log';
import { TRANSACTION_OVER } from '../sqlite/database';
import { newHandle, sqlValues, text, type Handlers } from './arguments';

interface PageTransaction extends SqlExecutor {
  commit(): Promise<void>;
  rollBack(): void;
}

/** Holds a transaction open between a page's messages. Resolves when it is that transaction's turn. */
function begin(database: SqlDatabase, idleMs: number, onOver: () => void): Promise<PageTransaction> {
  return new Promise((onTurn, onFailure) => {
    const outcome: Promise<void> = database.transaction(
      (executor) =>
        new Promise<void>((commit, fail) => {
          const rollBack = () => fail(new Error(TRANSACTION_OVER));
          // A page that hangs must not keep the database from all others.
          let idle = setTimeout(rollBack, idleMs);
          const cleanUp = () => {
            clearTimeout(idle);
            onOver();
          };
          outcome.then(cleanUp, cleanUp);
          onTurn({
            execute(sql, params) {
              clearTimeout(idle);
              idle = setTimeout(rollBack, idleMs);
              return executor.execute(sql, params);
            },
            commit() {
              commit();
              return outcome;
            },
            rollBack,
          });
        }),
    );
    outcome.catch(onFailure);
  });
}

/** The databases and transactions that one page holds. */
export function createPageDatabases(sqlite: Sqlite, transactionIdleMs: number) {
  const databases = new Map<string, Promise<SqlDatabase>>();
  const transactions = new Map<unknown, PageTransaction>();
  let isPageGone = false;

  // Opened by name at any call, so that a page carries on after its channel was interrupted.
  function database(name: string): Promise<SqlDatabase> {
    const known = databases.get(name);
    if (known) return known;
    const opening = sqlite.open(name);
    databases.set(name, opening);
    opening.catch(() => databases.delete(name));
    return opening;
  }

  async function close(name: string): Promise<void> {
    const opening = databases.get(name);
    databases.delete(name);
    await (await opening)?.close();
  }

  function transaction(handle: unknown): PageTransaction {
    const open = transactions.get(handle);
    if (!open) throw new Error(TRANSACTION_OVER);
    return open;
  }

  const handlers: Handlers<'sqlite'> = {
    async 'sqlite.open'(name) {
      await database(text(name));
    },
    'sqlite.execute': async (name, sql, params) => (await database(text(name))).execute(text(sql), sqlValues(params)),
    'sqlite.close': (name) => close(text(name)),
    async 'sqlite.begin'(given, name) {
      const handle = newHandle(given, transactions);
      const open = await begin(await database(text(name)), transactionIdleMs, () => transactions.delete(handle));
      if (isPageGone) open.rollBack();
      else transactions.set(handle, open);
    },
    'sqlite.executeIn': (handle, sql, params) => transaction(handle).execute(text(sql), sqlValues(params)),
    'sqlite.commit': (handle) => transaction(handle).commit(),
    'sqlite.rollback': (handle) => transactions.get(handle)?.rollBack(),
  };

  async function release(): Promise<void> {
    isPageGone = true;
    for (const open of transactions.values()) open.rollBack();
    for (const name of Array.from(databases.keys())) {
      await close(name).catch((error: unknown) => consoleLog.warn(`The database ${name} did not close.`, error));
    }
  }

  return { handlers, release };
}
