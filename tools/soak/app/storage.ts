/* oxlint-disable no-restricted-imports -- the device host's storage alone: the whole host takes long to load */
import { join } from 'node:path';
import { createTurns, type KeyValueStorage, type SqlExecutor, type Sqlite } from '@brivel/device';
import { connectSqlite } from '../../../packages/device/src/host/sqlite';
import { createSecrets } from '../../../packages/device/src/secrets/secrets';
import { createSqlite } from '../../../packages/device/src/sqlite/sqlite';
import { createSqlStorage } from '../../../packages/device/src/storage/sql-storage';
import { isStorageFailing } from '../weather';
import { pause } from './clock';
import { shop } from './shop-link';
import type { Surroundings } from './surroundings';

const TICKET_CHANGE = /^(writing|removing) brivel_restaurant_pos_draft/;
const TICKET_CHANGED = /^after (writing|removing) brivel_restaurant_pos_draft/;

/** Real SQLite files. Only the secrets are not sealed, and the PIN is not hashed, which is slow on purpose. */
export function openStorage(surroundings: Surroundings) {
  const { life, chance, steps } = surroundings;
  const files = createSqlite(async (name) => connectSqlite(join(life.dataFolder, name)));

  function mayFail(what: string): void {
    if (!surroundings.mayStorageFail || !isStorageFailing(life.weatherSeed, Date.now()) || !chance.oneIn(4)) return;
    shop('trace', `storage fails at ${what}`);
    // A kill would take the ticket away, or bring back a finished one, and nobody could know of it.
    if (TICKET_CHANGE.test(what)) steps.spareUntil(TICKET_CHANGED);
    throw new Error('database or disk is full');
  }

  /** Takes a moment, in which the app's other work goes on, and can be cut off on either side. */
  async function written<Result>(what: string, write: () => Promise<Result>): Promise<Result> {
    await pause(chance.between(1, 12));
    steps.take(`before ${what}`);
    mayFail(what);
    const result = await write();
    steps.take(`after ${what}`);
    return result;
  }

  function keyValues(fileName: string): KeyValueStorage {
    const storage = createSqlStorage(() => files.open(fileName));
    const inTurn = createTurns();
    const change = (what: string, write: () => Promise<void>) => inTurn(() => written(what, write));
    return {
      getItem: (key) =>
        inTurn(async () => {
          mayFail(`reading ${key}`);
          return storage.getItem(key);
        }),
      getAllKeys: () => inTurn(storage.getAllKeys),
      setItem: (key, value) => change(`writing ${key}`, () => storage.setItem(key, value)),
      removeItem: (key) => change(`removing ${key}`, () => storage.removeItem(key)),
      removeMany: (keys) => change('removing several keys', () => storage.removeMany(keys)),
    };
  }

  const counted = (sql: SqlExecutor): SqlExecutor => ({
    execute(statement, params) {
      const [change] = /^\s*(INSERT|UPDATE|DELETE)[^(=]*/.exec(statement) ?? [];
      return change ? written(change, () => sql.execute(statement, params)) : sql.execute(statement, params);
    },
  });

  const sqlite: Sqlite = {
    async open(name) {
      const database = await files.open(name);
      return {
        ...counted(database),
        transaction: (work) => database.transaction((sql) => work(counted(sql))),
        close: database.close,
      };
    },
  };

  const secrets = createSecrets(keyValues('secrets.db'), {
    hash: async (pin) => pin,
    matches: async (pin, kept) => pin === kept,
  });
  return { storage: keyValues('storage.db'), secrets, sqlite };
}
