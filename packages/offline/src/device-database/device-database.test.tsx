import { demoOfflineRuntimeScope, type OfflineRuntimeScope } from '@brivel/core';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { OfflineDbProvider, useOfflineDbStatus } from '.';
import { createDeviceDatabase } from './device-database';
import type { OfflineDatabase } from './offline-database';

const scope = demoOfflineRuntimeScope('a', 1);

async function opened(inScope: OfflineRuntimeScope = scope) {
  const database = createDeviceDatabase(inScope);
  await database.open();
  const { db, processor } = database.getState();
  if (!db || !processor) throw new Error('The database did not open.');
  return { db, processor };
}

const rowsOf = async (db: OfflineDatabase, sql: string) => (await db.executeSql(sql)).rows;
const tablesOf = (db: OfflineDatabase) => rowsOf(db, "SELECT name FROM sqlite_master WHERE type = 'table'");

test('the markers decide how much of the schema is applied, and only "true" is a marker', async () => {
  testDevice.stored.set(`${scope.storagePrefix}schema_v1_applied`, 'true');
  expect(await tablesOf((await opened()).db)).toEqual([{ name: 'customer_product_preferences' }]);

  testDevice.stored.set(`${scope.storagePrefix}schema_v1_applied`, 'TRUE');
  expect(await tablesOf((await opened()).db)).toHaveLength(17);
  expect(testDevice.stored.get(`${scope.storagePrefix}schema_v1_applied`)).toBe('true');
});

test('a database that opens after it was given up is closed and never published', async () => {
  const open = vi.spyOn(device.sqlite, 'open');
  const database = createDeviceDatabase(scope);
  const opening = database.open();
  database.close();
  await opening;

  expect(database.getState()).toMatchObject({ db: null, status: 'opening' });
  await expect((await open.mock.results[0]?.value)?.execute('SELECT 1')).rejects.toThrow('closed');
});

test('a damaged file is replaced by one with all tables, but a full disk is waited for', async () => {
  await opened();
  const { open } = device.sqlite;
  const refusing = (message: string) => async (name: string) => {
    if (name === scope.databaseName) throw new Error(message);
    return open(name);
  };
  const opens = vi.spyOn(device.sqlite, 'open').mockImplementation(refusing('file is not a database'));
  for (const _ of ['first start', 'next start']) expect(await tablesOf((await opened()).db)).toHaveLength(17);

  opens.mockImplementation(refusing('database or disk is full'));
  await expect(opened()).rejects.toThrow('did not open');
});

test('the old lists are copied once; a bad row or list does not hold up the others', async () => {
  const store = (key: string, list: object[]) => testDevice.stored.set(key, JSON.stringify(list));
  const operation = { id: 'q', type: 'RECEIPT_SNAPSHOT', localOrderId: -17, status: 'syncing', createdAt: 5 };
  store('brivel_offline_sync_queue', [{ id: 'without a payload' }, { ...operation, payload: { a: 1, token: 't' } }]);
  store('brivel_offline_offline_orders', [{ localId: -17, createdAt: 5, syncStatus: 'syncing', orderPayload: {} }]);
  testDevice.stored.set('brivel_stripe_offline_reconcile', '[{');
  const legacy = { ...scope, migrateLegacyStorage: true };
  const { db } = await opened(legacy);

  expect(await rowsOf(db, 'SELECT id, type, entity_id, status, payload_json FROM sync_queue')).toEqual([
    { id: 'q', type: 'receipt_print', entity_id: 17, status: 'pending', payload_json: '{"a":1}' },
  ]);
  expect(await rowsOf(db, 'SELECT id, local_id, sync_status FROM orders')).toEqual([
    { id: 'order_17', local_id: -17, sync_status: 'pending' },
  ]);
  await db.executeSql('DELETE FROM orders');
  expect(await rowsOf((await opened(legacy)).db, 'SELECT id FROM orders')).toEqual([]);
});

test('the outbox takes interrupted rows up again, and a batch fails as a whole', async () => {
  const { processor } = await opened();
  for (const id of [-1, -2, -3]) await processor.enqueue('order_sync', id, { id });
  await processor.claimNextBatch(1);
  expect(await processor.recoverInterrupted()).toBe(1);

  const counts = await processor.processUntilIdle(async (batch) => {
    if (batch.some(({ entityId }) => entityId === 1)) throw new Error('No.');
  }, 2);
  expect(counts).toEqual({ processed: 1, failures: 2 });
  expect([await processor.getPendingCount(), await processor.getFailedCount()]).toEqual([0, 2]);
  expect([await processor.pruneSynced(), await processor.pruneSynced(-1000)]).toEqual([0, 1]);
});

function Status() {
  const { status, retry } = useOfflineDbStatus();
  return <button onClick={retry}>{status}</button>;
}

test('children wait for the database, and the failure page can try again', async () => {
  vi.spyOn(device.sqlite, 'open').mockRejectedValueOnce(new Error('Disk full.'));
  render(
    <OfflineDbProvider scope={scope} fallback="cover" failureFallback={<Status />}>
      register
    </OfflineDbProvider>,
  );
  screen.getByText('cover');
  const retry = await screen.findByText('failed');
  act(() => retry.click());
  await screen.findByText('register');
});

test('children that do not wait are told that the database is still opening', async () => {
  render(
    <OfflineDbProvider scope={scope} deferChildrenUntilReady={false}>
      <Status />
    </OfflineDbProvider>,
  );
  screen.getByText('opening');
  await screen.findByText('ready');
});
