import { shown } from '@brivel/api/testing';
import {
  actingCashierId,
  connectivityStore,
  lockNativeRegister,
  setActiveCashierSession,
  workspaceStore,
} from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { openPreparedRegister } from '@brivel/offline/testing';
import { expect, test, vi } from 'vitest';
import { isUnlocked } from '../register-access';
import { lockedGate } from '../testing/locked-gate';
import { answerDialog } from '../testing/time-clock-service';
import { createWorkdayGate } from './workday-gate';

/** Cashier 7 prepared station 2; the device has since been moved to another, and lost its connection. */
async function enterPinOffline(pin: string) {
  await openPreparedRegister();
  setActiveCashierSession({ cashierId: 12, stationId: 9 });
  workspaceStore.setState({ selectedStationId: 9 });
  connectivityStore.setNetworkConnected(false);
  const gate = await shown(createWorkdayGate({ invalidate: vi.fn() }));
  gate.setEnabled(true);
  await vi.waitFor(() => expect(gate.getState()).toMatchObject({ feature: 'off', operatorPrepared: true }));
  gate.typePin(pin);
  return { gate, verified: gate.verify() };
}

const askedToEnable = () => vi.waitFor(() => expect(testDevice.dialogs).toHaveLength(1), { timeout: 10_000 });

test('the prepared PIN opens the register at the prepared station, and that change doesn’t lock it again', async () => {
  const { verified } = await enterPinOffline('123456');
  await askedToEnable();
  await answerDialog();
  await verified;
  expect([isUnlocked(), actingCashierId(), workspaceStore.getState().selectedStationId]).toEqual([true, 7, 2]);
});

test('another PIN opens nothing', async () => {
  const { gate, verified } = await enterPinOffline('654321');
  await verified;
  expect([gate.getState().error, isUnlocked(), actingCashierId()]).toEqual(['PIN is incorrect.', false, 12]);
});

test.each([
  ['declined', 'cancel', false, 'Offline mode was not enabled.'],
  ['accepted only after a lock', 'confirm', true, ''],
] as const)('offline terms that are %s leave it locked', async (_, answer, locks, error) => {
  const { gate, verified } = await enterPinOffline('123456');
  await askedToEnable();
  if (locks) lockNativeRegister();
  await answerDialog(answer);
  await verified;
  expect([isUnlocked(), gate.getState().error]).toEqual([false, error]);
});

test('a register that nobody prepared says so', async () => {
  const { state } = await lockedGate({}, () => connectivityStore.setNetworkConnected(false));
  await vi.waitFor(() => expect(state().error).toMatch(/^Offline operator access is not prepared or expired/));
  expect(state().operatorPrepared).toBe(false);
});
