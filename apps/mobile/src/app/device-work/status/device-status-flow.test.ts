/*
 * Drives the status flow with fake timers and reads that the test answers by hand, so it can
 * choose which read ends when.
 */
import { settle, shown } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { expect, test, vi } from 'vitest';
import { createDeviceStatusFlow } from './device-status-flow';
import { readStatus, type RestaurantDeviceStatus } from './read-status';

test("reads take turns, rest in the background, and the last cashier's counts are never shown", async () => {
  resetCoreState();
  await signInForTest();
  const empty = await readStatus();
  vi.useFakeTimers();
  const reads: ((status: RestaurantDeviceStatus) => void)[] = [];
  const flow = await shown(createDeviceStatusFlow(() => new Promise((resolve) => reads.push(resolve))));
  // Answers one read by its index and returns the queued count then shown, or undefined if no data
  // is shown.
  async function answer(read: number, queued: number) {
    reads[read]?.({ ...empty, queued });
    await settle();
    return flow.getState().data?.queued;
  }

  expect(await answer(0, 1)).toBe(1);
  await vi.advanceTimersByTimeAsync(60_000);
  // Four periods pass but only one more read starts, because it is still unanswered and holds the
  // others off.
  expect([reads.length, flow.getState()]).toMatchObject([2, { loading: true, data: { queued: 1 } }]);

  setActiveCashierSession({ cashierId: 8 });
  // Read 1 belongs to the former cashier and is dropped. Read 2 began with the switch.
  expect([await answer(1, 2), await answer(2, 3)]).toEqual([undefined, 3]);

  testDevice.changeAppState('background');
  await vi.advanceTimersByTimeAsync(60_000);
  expect([reads.length, flow.getState().data]).toEqual([3, null]);
  testDevice.changeAppState('active');
  expect(await answer(3, 4)).toBe(4);
});
