/*
 * Checks when waits end and with what reason: at the deadline, through a parent signal, by the
 * clock alone, or not at all after disposal. The last test covers the order and the limit of the
 * analytics queue. Timers are fake, so time moves only when a test advances it or mocks the clock.
 */
import { device } from '@brivel/device';
import { beforeEach, expect, test, vi } from 'vitest';
import { AnalyticsReadQueue } from './analytics-queue';
import { assertRequestActive, requestDeadline, waitForRequest } from './deadline';

const TIMED_OUT = { name: 'TimeoutError', message: 'The request timed out. Please retry.' };
/**
 * Stays pending for good, so a wait on it can end only through its signal.
 */
const never = new Promise<never>(() => {});

beforeEach(() => void vi.useFakeTimers());

test('a deadline ends the wait as a time-out, and not early', async () => {
  const { signal } = requestDeadline(7000);
  const outcome = waitForRequest(never, signal).catch((error: unknown) => error);

  await vi.advanceTimersByTimeAsync(6999);
  expect(signal.aborted).toBe(false);
  await vi.advanceTimersByTimeAsync(1);
  expect(await outcome).toMatchObject(TIMED_OUT);
});

test("a parent's reason passes down, whether it aborts before or after", async () => {
  const parent = new AbortController();
  const before = requestDeadline(7000, parent.signal);
  parent.abort('scanned again');
  const after = requestDeadline(7000, parent.signal);

  // `before` hears of the abort through its listener; `after` finds the parent already aborted and
  // aborts while being created.
  for (const { signal } of [before, after]) await expect(waitForRequest(never, signal)).rejects.toBe('scanned again');
});

test('a reply that comes after the time is up counts as late although no timer has run', async () => {
  const clock = vi.spyOn(device.clock, 'monotonic').mockReturnValue(0);
  const outer = requestDeadline(1000);
  const inner = requestDeadline(7000, outer.signal);
  // At 1000 the outer deadline is due but the inner one, at 7000, is not. The inner signal must
  // therefore ask its parent, whose timer has not fired.
  clock.mockReturnValue(1000);

  await expect(waitForRequest(Promise.resolve('guest'), inner.signal)).rejects.toMatchObject(TIMED_OUT);
});

test('a disposed deadline never fires', async () => {
  const parent = new AbortController();
  const { signal, dispose } = requestDeadline(1000, parent.signal);
  dispose();
  parent.abort();
  await vi.advanceTimersByTimeAsync(2000);
  expect(() => assertRequestActive(signal)).not.toThrow();
});

test('analytics reads start in order; a cancelled one never runs and a failed one frees its place', async () => {
  const queue = new AnalyticsReadQueue();
  const started: string[] = [];
  const read = (name: string, signal?: AbortSignal) =>
    queue
      .run(() => {
        started.push(name);
        return new Promise((_, reject) => setTimeout(reject, 1000, 'failed'));
      }, signal)
      .catch((error: unknown) => error);

  // `early` aborts after its read was handed in but within the same turn, so the queue must not
  // start a task synchronously.
  const [early, waiting] = [new AbortController(), new AbortController()];
  const cancelled = [read('cancelled at once', early.signal)];
  void read('a');
  cancelled.push(read('cancelled in line', waiting.signal));
  for (const name of ['b', 'c', 'd', 'e']) void read(name);
  early.abort('gone');
  waiting.abort('gone');

  expect(await Promise.all(cancelled)).toEqual(['gone', 'gone']);
  await vi.advanceTimersByTimeAsync(999);
  // Two reads run at a time. 'a' and 'b' fail at 1000 ms, which lets 'c' and 'd' start while 'e'
  // still waits.
  expect(started).toEqual(['a', 'b']);
  await vi.advanceTimersByTimeAsync(1);
  expect(started).toEqual(['a', 'b', 'c', 'd']);
});
