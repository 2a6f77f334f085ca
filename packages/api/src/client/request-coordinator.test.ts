/*
 * Checks that a domain's limit on entries costs only that domain, and that a listener held under
 * several tags hears of one mutation once.
 */
import { expect, test, vi } from 'vitest';
import { RequestCoordinator } from './request-coordinator';

test('a full domain gives up its own oldest entry, and nobody else pays for it', () => {
  vi.useFakeTimers();
  const coordinator = new RequestCoordinator();
  coordinator.setCacheEntry('store', 1, 'workspace');
  for (let index = 0; index < 9; index += 1) coordinator.setCacheEntry(`start ${index}`, index, 'bootstrap');
  // Writing `start 0` again renews its time, though not its place in the map. The eleventh key
  // therefore pushes out `start 1`, the first of those with the earliest time.
  vi.advanceTimersByTime(10);
  for (const key of ['start 0', 'tenth', 'eleventh']) coordinator.setCacheEntry(key, 'new', 'bootstrap');

  const kept = ['store', 'start 0', 'start 1', 'start 2', 'eleventh'].filter((key) => coordinator.getCached(key));
  expect(kept).toEqual(['store', 'start 0', 'start 2', 'eleventh']);
});

test('a listener of several cleared domains is told once, until it leaves', () => {
  const coordinator = new RequestCoordinator();
  const listener = vi.fn();
  const stops = [coordinator.onInvalidation('orders', listener), coordinator.onInvalidation('payments', listener)];

  // This mutation touches neither tag, so the single call expected below comes from the first
  // `markCashPaid`.
  coordinator.invalidateForMutation('createProduct');
  coordinator.invalidateForMutation('markCashPaid');
  for (const stop of stops) stop();
  coordinator.invalidateForMutation('markCashPaid');

  expect(listener).toHaveBeenCalledExactlyOnceWith(['orders', 'payments', 'reports']);
});
