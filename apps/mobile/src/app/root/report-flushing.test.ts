import { flushMobileFailureReportQueue, flushMobileKovraRuntimeQueue } from '@brivel/api';
import { testDevice } from '@brivel/device/testing';
import { expect, test, vi } from 'vitest';
import { startReportFlushing } from './report-flushing';

vi.mock('@brivel/api', () => ({
  flushMobileFailureReportQueue: vi.fn(() => Promise.reject(new Error('Offline.'))),
  flushMobileKovraRuntimeQueue: vi.fn(() => Promise.reject(new Error('Offline.'))),
}));

const flushes = () => ({
  failures: vi.mocked(flushMobileFailureReportQueue).mock.calls.length,
  bugs: vi.mocked(flushMobileKovraRuntimeQueue).mock.calls.length,
});

test('failure reports go out every minute in the foreground, bug records on each return to it', async () => {
  vi.useFakeTimers();
  const stop = startReportFlushing();
  await vi.advanceTimersByTimeAsync(120_000);
  expect(flushes()).toEqual({ failures: 3, bugs: 1 });

  testDevice.changeAppState('background');
  await vi.advanceTimersByTimeAsync(120_000);
  testDevice.changeAppState('active');
  expect(flushes()).toEqual({ failures: 4, bugs: 2 });

  stop();
  testDevice.changeAppState('active');
  await vi.advanceTimersByTimeAsync(120_000);
  expect(flushes()).toEqual({ failures: 4, bugs: 2 });
});
