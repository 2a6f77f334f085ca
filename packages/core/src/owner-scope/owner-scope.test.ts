import { createHash } from 'node:crypto';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import {
  captureOfflineOwner,
  demoOfflineRuntimeScope,
  getActiveOfflineRuntimeScope,
  offlineStorage,
  setActiveOfflineRuntimeScope,
  ticketNotes,
} from '.';
import { authStore } from '../account';
import { setActiveCashierSession } from '../register';
import { resetCoreState, signInForTest } from '../testing';
import { sha256Namespace } from './sha256-namespace';

beforeEach(resetCoreState);

test('an owner’s namespace is named after service, tenant, profile and store', async () => {
  await signInForTest({ tenant: ' Café ', id: 12, storeId: 3 });
  const scope = getActiveOfflineRuntimeScope();
  const ownerKey = '["https://service.invalid/app/v2/","café",12,3]';
  const name = `brivel_owner_${createHash('sha256').update(ownerKey).digest('hex')}`;
  expect(scope).toEqual({
    key: `production:${ownerKey}`,
    ownerKey,
    databaseName: name,
    storagePrefix: `${name}_`,
    migrateLegacyStorage: false,
  });

  await signInForTest({ tenant: 'café', id: 12, storeId: 3, token: 'another' });
  expect(getActiveOfflineRuntimeScope()).toBe(scope);
  await authStore.setStoreId(0);
  expect(getActiveOfflineRuntimeScope().key).toBe('production:unavailable');
});

test('half a surrogate pair names no namespace, a whole one does', () => {
  expect(() => sha256Namespace('a\uD83C')).toThrow('UTF-8');
  expect(sha256Namespace('🌮')).toBe(createHash('sha256').update('🌮').digest('hex'));
});

test.each([
  ['Demo Session #42!!', /^demo:demo_session_42_3f_pvp1ux$/],
  ['_ ?!', /^demo:session_3f_/],
  ['A'.repeat(40), /^demo:a{32}_3f_/],
])('the demo %j gets a key that is safe as a file name', (sessionId, key) => {
  expect(demoOfflineRuntimeScope(sessionId, 123).key).toMatch(key);
});

test.each<[string, () => unknown, boolean]>([
  ['a renewed token', () => authStore.setAuth('renewed', 'acme', { preserveLogin: true }), true],
  ['the same account signing in again', () => signInForTest(), false],
  ['another store', () => authStore.setStoreId(4), false],
  ['another drawer', () => setActiveCashierSession({ drawerId: 9 }), false],
  ['a demo', () => setActiveOfflineRuntimeScope(demoOfflineRuntimeScope('d', 1)), false],
])('whether the captured owner is still current after %s', async (_, change, current) => {
  await signInForTest();
  const owner = captureOfflineOwner();
  await change();
  expect(owner.isCurrent()).toBe(current);
  if (!current) expect(owner.assertCurrent).toThrow(expect.objectContaining({ name: 'AbortError' }));
});

test('a demo’s owner does not depend on the account', async () => {
  setActiveOfflineRuntimeScope(demoOfflineRuntimeScope('d', 1));
  const owner = captureOfflineOwner();
  await signInForTest();
  expect(owner.isCurrent()).toBe(true);
  expect(owner.ownerKey).toBe(`${owner.scope.key}:register:[null,null,null]`);
});

test('owners neither see nor clear each other’s entries', async () => {
  await signInForTest({ storeId: 3 });
  const first = getActiveOfflineRuntimeScope();
  await offlineStorage.set('catalog:meta', { pages: 2 });
  await offlineStorage.set('guests', []);
  expect(await offlineStorage.getAllKeys('catalog:')).toEqual(['catalog:meta']);

  await authStore.setStoreId(4);
  expect(await offlineStorage.get('catalog:meta')).toBeNull();
  await offlineStorage.set('guests', ['Al']);
  await offlineStorage.clear();
  expect(await offlineStorage.getAllKeys()).toEqual([]);
  expect(await offlineStorage.get('catalog:meta', first)).toEqual({ pages: 2 });
});

test("a store's ticket notes go from one person to the next, and never take another store's older ones", async () => {
  const atStore = (storeId: number, id = 12) => signInForTest({ storeId, id });
  for (const storeId of [3, 4]) {
    await atStore(storeId);
    await offlineStorage.set('sent', [`of store ${storeId}`]);
  }
  await atStore(3);
  const notes = ticketNotes('sent');
  await atStore(4);
  expect(await notes.read()).toEqual(['of store 3']);

  await notes.write(['newer']);
  expect(await ticketNotes('sent').read()).toEqual(['of store 4']);
  await atStore(3, 13);
  expect(await ticketNotes('sent').read()).toEqual(['newer']);
});

test('a read gives nothing when the owner changes meanwhile, nobody is signed in, or storage fails', async () => {
  await offlineStorage.set('queue', [1]);
  expect(testDevice.stored.get('brivel_offline_unavailable_queue')).toBe('[1]');
  expect(await offlineStorage.get('queue')).toBeNull();

  await signInForTest();
  await offlineStorage.set('queue', [2]);
  const read = offlineStorage.get('queue');
  setActiveCashierSession({ cashierId: 5 });
  expect(await read).toBeNull();
  expect(await offlineStorage.get('queue')).toEqual([2]);

  vi.spyOn(device.storage, 'getItem').mockRejectedValue(new Error('disk'));
  expect(await offlineStorage.get('queue')).toBeNull();
});
