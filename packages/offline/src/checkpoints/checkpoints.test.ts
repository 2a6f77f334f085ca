import { authStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import type { RestaurantCheckpoint } from '@brivel/records';
import { beforeEach, expect, test, vi } from 'vitest';
import {
  mirrorRestaurantCheckpoint as mirror,
  readRestaurantCheckpoints as read,
  removeRestaurantCheckpoint as remove,
  scrubRestaurantCheckpointGuestIdentity as scrub,
} from '.';

const draft = (fields: Partial<RestaurantCheckpoint> = {}): RestaurantCheckpoint => ({
  version: 1,
  id: 'a',
  tenant: 'acme',
  storeId: 1,
  deviceId: 'web:1',
  updatedAt: 10,
  paymentPending: false,
  draft: {},
  ...fields,
});
const ids = async () => (await read()).map(({ id }) => id);

beforeEach(async () => {
  resetCoreState();
  await signInForTest({ storeId: 1 });
});

test('a device keeps its newest draft, and a removal takes only the draft that it names', async () => {
  const writes = [
    draft(),
    draft({ id: 'b' }),
    draft({ id: 'old', updatedAt: 9 }),
    draft({ id: 'c', deviceId: 'x', updatedAt: 11 }),
  ].map(mirror);
  expect(await ids()).toEqual(['c', 'b']);
  expect(await Promise.all(writes)).toEqual([true, true, false, true]);

  await remove('acme', 1, 'web:1', 'a');
  await remove('acme', 1, 'x', 'c');
  expect(await ids()).toEqual(['b']);
});

test('a draft that was stored before the clock was set back gives way', async () => {
  await mirror(draft({ id: 'future', updatedAt: Date.now() + 3_600_000 }));
  expect([await mirror(draft({ updatedAt: Date.now() })), await ids()]).toEqual([true, ['a']]);
});

test.each([{ tenant: 'Acme' }, { storeId: 12 }, { updatedAt: NaN }, { version: 2 }, { draft: null }])(
  'a draft with %o is refused',
  async (fields) => {
    expect(await mirror({ ...draft(), ...fields })).toBe(false);
    expect([...testDevice.stored.keys()].join()).not.toContain('restaurant-draft');
  },
);

test('a write that a change of store overtakes stays with its own store; a failed one stops no other', async () => {
  vi.spyOn(device.storage, 'getItem').mockRejectedValueOnce(new Error('Unreadable.'));
  await expect(mirror(draft())).rejects.toThrow('Unreadable.');

  const written = mirror(draft());
  await authStore.setStoreId(12);
  expect([await written, await ids()]).toEqual([false, []]);
  await authStore.setStoreId(1);
  expect(await ids()).toEqual(['a']);
});

test('the guests leave the drafts of every owner, also behind one that cannot be read', async () => {
  const guest = { displayName: 'Ana' };
  testDevice.stored.set('1_brivel:restaurant-draft:v1:unreadable', '{}');
  testDevice.stored.set('2_brivel:restaurant-draft:v1:broken', '{');
  await mirror(draft({ selectedGuest: guest, note: 'kept', draft: { selectedGuest: guest, items: [1] } }));
  await signInForTest({ id: 13, storeId: 1 });

  vi.spyOn(device.storage, 'getItem').mockRejectedValueOnce(new Error('Unreadable.'));
  await scrub();
  await signInForTest({ storeId: 1 });
  expect(await read()).toEqual([
    draft({ selectedGuest: null, note: 'kept', draft: { selectedGuest: null, items: [1] } }),
  ]);
});
