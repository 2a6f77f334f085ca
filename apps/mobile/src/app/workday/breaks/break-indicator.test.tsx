import { failure, type Script, settle } from '@brivel/api/testing';
import {
  beginNativeRegisterOperation,
  connectivityStore,
  currentRegisterScope,
  getNativeRegisterAccess,
  lockNativeRegister,
  setActiveCashierSession,
  unlockNativeRegister,
} from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { ShiftEndButton } from '../shift-end/shift-end-button';
import {
  answerDialog,
  END_BREAK,
  FEATURE,
  ON_BREAK,
  serveTimeClock,
  STATUS,
  WORKING,
} from '../testing/time-clock-service';
import { NativePosBreakIndicator } from './break-indicator';

async function showOnBreak(changes: Script = {}) {
  const breaks = [{ status: 'ACTIVE', startAt: Date.now() - 90_000 }];
  const service = await serveTimeClock({ [STATUS]: { activeSession: { ...ON_BREAK, breaks } }, ...changes });
  setActiveCashierSession({ cashierId: 7 });
  unlockNativeRegister(currentRegisterScope(), 7);
  render(
    <QueryClientProvider client={new QueryClient()}>
      <NativePosBreakIndicator />
      <ShiftEndButton />
    </QueryClientProvider>,
  );
  await act(settle);
  await act(settle);
  return service;
}

const press = (name: string) => userEvent.click(screen.getByRole('button', { name }));

test('a break is ended in place, and the next one begins with a lock', async () => {
  const service = await showOnBreak();
  screen.getByText('On break · 1 minute');
  service.script[END_BREAK] = () => (service.script[STATUS] = { activeSession: WORKING }).activeSession;
  await press('End break & continue');
  await act(() => answerDialog());
  expect([service.punches(), getNativeRegisterAccess().locked]).toEqual([[END_BREAK], false]);

  await press('Go on break');
  expect(getNativeRegisterAccess()).toMatchObject({ locked: true, intent: 'break' });
  expect(screen.queryByRole('group', { name: 'Your break status' })).toBeNull();
});

test.each([
  [WORKING, undefined],
  [{ ...ON_BREAK, id: 41 }, 'Your workday changed. Check your status before trying again.'],
  [{ id: 40, status: 'CLOSED' }, 'Your shift is no longer active. Open Time Clock to check your workday.'],
])('a session that has become %j elsewhere is not punched', async (activeSession, error) => {
  const service = await showOnBreak();
  service.script[STATUS] = { activeSession };
  await press('End break & continue');
  await act(() => answerDialog());
  expect([service.punches(), screen.queryByRole('alert')?.textContent]).toEqual([[], error]);
});

test('a dialog that outlasts a lock ends no break', async () => {
  const service = await showOnBreak();
  await press('End break & continue');
  act(() => lockNativeRegister());
  await act(() => answerDialog());
  expect(service.punches()).toEqual([]);
});

test('a store without employee management has neither banner nor shift end', async () => {
  const service = await showOnBreak({ [FEATURE]: { enabled: false } });
  expect([screen.queryAllByRole('button'), service.sent()]).toEqual([[], [FEATURE]]);
});

test('a break that a receipt keeps waiting shows that the register is about to lock', async () => {
  await showOnBreak();
  const endSale = beginNativeRegisterOperation();
  await press('Break & shift options');
  screen.getByRole('button', { name: 'Locking…' });
  act(endSale);
  expect(getNativeRegisterAccess().locked).toBe(true);
});

test('settings that can’t be read again take no button away, but a lost connection does', async () => {
  const service = await showOnBreak();
  service.script[FEATURE] = failure(403);
  act(() => testDevice.changeAppState('active'));
  await act(settle);
  expect(service.sent().filter((call) => call === FEATURE)).toHaveLength(2);
  screen.getByRole('button', { name: 'End break & continue' });
  screen.getByRole('button', { name: 'Shift End' });

  act(() => connectivityStore.setNetworkConnected(false));
  expect(screen.queryAllByRole('button')).toEqual([]);
});
