import { readdirSync } from 'node:fs';
import { describe, expect, test } from 'vitest';
import type { SqlExecutor, Sqlite } from '../device.types';
import { device } from '../platform';
import { connectPage, startTestHost, temporaryFolder } from '../testing/host-page';
import { createLatch } from '../testing/peers';

async function openSales(sqlite: Sqlite) {
  const database = await sqlite.open('sales.db');
  await database.execute('CREATE TABLE IF NOT EXISTS sales (id TEXT PRIMARY KEY)');
  return database;
}
const add = (executor: SqlExecutor, id: string) => executor.execute('INSERT INTO sales VALUES (?)', [id]);
const idsIn = async (executor: SqlExecutor) =>
  (await executor.execute('SELECT id FROM sales ORDER BY rowid')).rows.map(({ id }) => id);

describe.each([
  ['in the process', async () => device.sqlite],
  ['through the host', async () => connectPage(await startTestHost()).sqlite],
])('%s', (_, getSqlite) => {
  test('gives rows and counts, with write-ahead logging and whole numbers kept whole', async () => {
    const database = await openSales(await getSqlite());
    expect(await database.execute('INSERT INTO sales VALUES (?), (?)', [7, 7.5])).toEqual({
      rows: [],
      rowsAffected: 2,
    });
    expect(await idsIn(database)).toEqual(['7', '7.5']);
    expect(await database.execute('PRAGMA journal_mode')).toEqual({ rows: [{ journal_mode: 'wal' }], rowsAffected: 0 });
    expect((await database.execute('DELETE FROM sales RETURNING id')).rowsAffected).toBe(2);
    expect((await database.execute("SELECT 'returning' AS guest")).rowsAffected).toBe(0);
  });

  test('a statement from outside waits, and is not rolled back with the transaction', async () => {
    const sqlite = await getSqlite();
    const [database, other] = [await openSales(sqlite), await openSales(sqlite)];
    let outside: Promise<unknown> | undefined;
    const failure = new Error('card declined');
    const failing = database.transaction(async (transaction) => {
      await add(transaction, 'inside');
      outside = add(other, 'outside');
      expect(await idsIn(transaction)).toEqual(['inside']);
      throw failure;
    });
    await expect(failing).rejects.toBe(failure);
    await outside;
    expect(await idsIn(database)).toEqual(['outside']);
  });

  test('nothing runs in a transaction that is over, even where SQLite itself ended it', async () => {
    const database = await openSales(await getSqlite());
    const kept = await database.transaction(async (transaction) => transaction);
    await database.transaction(() => expect(add(kept, 'late')).rejects.toThrow('The transaction is over.'));

    const halfDone = database.transaction(async (transaction) => {
      await add(transaction, 'a');
      await expect(transaction.execute("INSERT OR ROLLBACK INTO sales VALUES ('a')")).rejects.toThrow('UNIQUE');
      await expect(add(transaction, 'b')).rejects.toThrow('The transaction is over.');
    });
    await expect(halfDone).rejects.toThrow('The transaction is over.');
    await expect(database.execute('BEGIN')).rejects.toThrow('transaction()');
    expect(await idsIn(database)).toEqual([]);
  });

  test('closing waits for work under way and leaves other users alone', async () => {
    const sqlite = await getSqlite();
    const [database, other] = [await openSales(sqlite), await openSales(sqlite)];
    await Promise.all([database.transaction((transaction) => add(transaction, 'a')), database.close()]);
    await expect(idsIn(database)).rejects.toThrow('The database is closed.');
    expect(await idsIn(other)).toEqual(['a']);
    await other.close();
    expect(await idsIn(await openSales(sqlite))).toEqual(['a']);
  });

  test('a name is never a path', async () => {
    const sqlite = await getSqlite();
    for (const name of ['', '..', '../a.db', '/tmp/a.db', 'a\\b', ':memory:', 'file:a.db', 'sales.db-wal']) {
      await expect(sqlite.open(name), name).rejects.toThrow('plain file name');
    }
  });

  test('a statement reaches no other file', async () => {
    const database = await openSales(await getSqlite());
    const folder = temporaryFolder();
    for (const sql of [
      `ATTACH '${folder}/a.db' AS other`,
      `\ufeff; /* SELECT */ -- '\n attach'${folder}/a.db'as other`,
      `VACUUM main/**/INTO '${folder}/a.db'`,
      `EXPLAIN PRAGMA main."temp_store_directory" = '${folder}'`,
    ]) {
      await expect(database.execute(sql), sql).rejects.toThrow('outside its database');
      const inside = database.transaction((transaction) => transaction.execute(sql));
      await expect(inside, sql).rejects.toThrow('outside its database');
    }
    expect(readdirSync(folder)).toEqual([]);
    await database.execute("INSERT INTO sales VALUES ('attach the vacuum')");
    await database.execute('VACUUM');
  });
});

describe('two channels', () => {
  test("don't lose each other's updates", async () => {
    const host = await startTestHost();
    const pages = [await openSales(connectPage(host).sqlite), await openSales(connectPage(host).sqlite)];
    const numberNext = async (transaction: SqlExecutor) => add(transaction, String((await idsIn(transaction)).length));
    await Promise.all(pages.flatMap((page) => Array.from({ length: 10 }, () => page.transaction(numberNext))));
    for (const page of pages) expect(await idsIn(page)).toHaveLength(20);
  });

  test.each([
    ['goes away', 60_000],
    ['hangs', 300],
  ])("a page that %s loses its open transaction, and it's the other's turn", async (fate, transactionIdleMs) => {
    const host = await startTestHost({ transactionIdleMs });
    const page = connectPage(host);
    const [database, other] = [await openSales(page.sqlite), await openSales(connectPage(host).sqlite)];
    const [written, wakeUp] = [createLatch(), createLatch()];
    const open = database.transaction(async (transaction) => {
      await add(transaction, 'open');
      written.open();
      await wakeUp.opened;
    });
    await written.opened;

    if (fate === 'goes away') {
      const queued = database.transaction((transaction) => add(transaction, 'queued'));
      await page.storage.getAllKeys();
      page.goAway();
      await expect(queued).rejects.toThrow('The device host is not running.');
    }
    await add(other, 'other');
    wakeUp.open();
    await expect(open).rejects.toThrow('The transaction is over.');
    expect(await idsIn(other)).toEqual(['other']);
  });
});
