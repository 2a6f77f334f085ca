import { settle } from '@brivel/api/testing';
import { authStore, connectivityStore, setActiveCashierSession, workspaceStore } from '@brivel/core';
import { prepareOfflineOperator } from '@brivel/offline';
import { openPreparedRegister } from '@brivel/offline/testing';
import { expect, onTestFinished, test } from 'vitest';
import { createOpeningTillFlow, isTillGateOpen } from '../opening-till/opening-till-flow';
import { createOfflineShortcut } from './offline-shortcut';

async function setConnected(connected: boolean): Promise<void> {
  connectivityStore.setNetworkConnected(connected);
  await settle();
}

test.each([false, true])(
  'a prepared register opens offline; as the recovery surface (%s) it stays so',
  async (recovery) => {
    await openPreparedRegister();
    const shortcut = createOfflineShortcut(recovery);
    onTestFinished(shortcut.start());
    await setConnected(true);
    expect(shortcut.getState().isOn).toBe(false);

    await setConnected(false);
    expect(shortcut.getState().isOn).toBe(true);
    expect(workspaceStore.getState()).toMatchObject({
      selectedStationId: 2,
      selectedDrawerId: 4,
      isWorkspaceReady: true,
    });
    await setConnected(true);
    expect(shortcut.getState().isOn).toBe(recovery);

    await setConnected(false);
    await authStore.setStoreId(9);
    await settle();
    expect(shortcut.getState().isOn).toBe(false);
  },
);

test('offline, the till gate opens only for the cashier and drawer whose count was seen online', async () => {
  const { service } = await openPreparedRegister({
    script: { 'GET cash-drawer/4': { id: 4, storeId: 3, status: 'OPEN' } },
  });
  const countRequired = { security: { requireOpeningTillCount: true } };
  const policyCall = Object.keys(service.script).find((call) => call.startsWith('GET pos/policy')) ?? '';
  Object.assign(service.script, { [policyCall]: countRequired, 'GET pos/policy?deviceId=&storeId=3': countRequired });
  await prepareOfflineOperator('123456', { id: 7 });
  workspaceStore.setState({ selectedDrawerId: 4 });
  await setConnected(false);

  const till = createOpeningTillFlow();
  onTestFinished(till.start());
  async function isOpenAfter(change: () => unknown): Promise<boolean> {
    await change();
    await settle();
    return isTillGateOpen(till.getState());
  }
  expect(await isOpenAfter(till.refresh)).toBe(false);
  expect(await isOpenAfter(() => setConnected(true))).toBe(true);
  expect(await isOpenAfter(() => setConnected(false))).toBe(true);
  expect(await isOpenAfter(() => workspaceStore.setState({ selectedDrawerId: 5 }))).toBe(false);
  expect(await isOpenAfter(() => workspaceStore.setState({ selectedDrawerId: 4 }))).toBe(true);
  expect(await isOpenAfter(() => setActiveCashierSession({ cashierId: 8 }))).toBe(false);
});
