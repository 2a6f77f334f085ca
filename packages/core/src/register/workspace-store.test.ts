import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { authStore } from '../account';
import { startLocalDemoSession } from '../local-demo';
import { resetCoreState } from '../testing';
import { workspaceStore } from './workspace-store';

beforeEach(resetCoreState);

async function restart() {
  resetCoreState();
  authStore.setState({ tenantSlug: 'acme', token: 'test-token' });
  await workspaceStore.hydrateWorkspace();
  return workspaceStore.getState();
}

test('a verified cashier takes over an open register, while a new selection closes it', async () => {
  await Promise.all([workspaceStore.selectCashier(12), workspaceStore.selectStation(3)]);
  await expect(workspaceStore.startWorkspace()).rejects.toThrow('Select a cashier, station, and drawer');
  await workspaceStore.selectDrawer(7);
  await workspaceStore.startWorkspace();

  await expect(workspaceStore.activateVerifiedCashier(0)).rejects.toThrow('A verified employee is required.');
  await workspaceStore.activateVerifiedCashier(5);
  expect(await restart()).toMatchObject({ selectedCashierId: 5, selectedDrawerId: 7, isWorkspaceReady: true });

  await workspaceStore.selectDrawer(8);
  expect(workspaceStore.getState().isWorkspaceReady).toBe(false);
  expect(await restart()).toMatchObject({ selectedDrawerId: 8, isWorkspaceReady: false });
});

test.each([
  ['3', true, 'true'],
  ['abc', false, undefined],
  ['2.5', false, undefined],
])('an earlier version’s selection with station %j is ready: %s', async (station, ready, entry) => {
  testDevice.stored.set('brivel_ws_cashier', '12').set('brivel_ws_station', station).set('brivel_ws_drawer', '7');
  expect((await restart()).isWorkspaceReady).toBe(ready);
  expect(testDevice.stored.get('brivel_ws_ready')).toBe(entry);
});

test('a selection that could not be stored is not shown', async () => {
  vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('disk full'));
  await expect(workspaceStore.selectStation(3)).rejects.toThrow('disk full');
  expect(workspaceStore.getState().selectedStationId).toBeNull();
});

async function selectAll() {
  await Promise.all([
    workspaceStore.selectCashier(12),
    workspaceStore.selectStation(3),
    workspaceStore.selectDrawer(7),
  ]);
}

test('a workspace that is cleared while it starts is not ready', async () => {
  await selectAll();
  await Promise.all([workspaceStore.clearWorkspace(), workspaceStore.startWorkspace()]);
  expect(workspaceStore.getState()).toMatchObject({ selectedCashierId: null, isWorkspaceReady: false });
});

test.each([
  ['a selection', () => workspaceStore.selectStation(4)],
  ['a verified cashier', () => workspaceStore.activateVerifiedCashier(5)],
  ['a hydration', () => workspaceStore.hydrateWorkspace()],
  ['a clearing', () => workspaceStore.clearWorkspace()],
])('%s of the real register that ends inside a demo leaves the demo’s workspace alone', async (_, begin) => {
  await selectAll();
  const running = begin();
  startLocalDemoSession('restaurant');
  const demo = { selectedCashierId: 1, selectedStationId: 1, selectedDrawerId: 1, isWorkspaceReady: true };
  workspaceStore.setState(demo);
  await running;
  expect(workspaceStore.getState()).toMatchObject(demo);
});
