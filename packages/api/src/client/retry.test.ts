/*
 * Runs whole requests through the client against a scripted service and compares the times at
 * which they were sent. The clock is fake and starts at 0, so a recorded time is also the sum of
 * the waits before it. The tests cover the separate retry budgets, and what ends a retry early: a
 * newer read, a timeout, another cashier or a cancelled signal.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { failure, scriptedService } from '../testing';
import { createApiClient } from './api-client';
import { timeoutError } from './cancellation';
import type { ApiRequestOptions } from './client.types';
import { RequestCoordinator } from './request-coordinator';
import { MOBILE_RETRY_POLICY } from './retry-policy';

const ANALYTICS = 'dashboard/analytics/summary';
/**
 * The table hands out one response for every send of a row, which works because a null body can be
 * read again and again.
 */
const busyFor = (seconds: number) => new Response(null, { status: 503, headers: { 'Retry-After': String(seconds) } });

beforeEach(() => void vi.useFakeTimers({ now: 0 }));

/**
 * Starts a request without waiting for it, so that a test can move the clock or change `session`
 * meanwhile. A failure becomes the value of `outcome`, since a rejection that nobody handles yet
 * would fail the run.
 */
function start(method: string, path: string, answer: Response | Error, options?: ApiRequestOptions) {
  const sentAt: number[] = [];
  const session = { tenantName: 'cafe', bearerToken: 'k', cashierId: 1 };
  const respond = () => {
    sentAt.push(Date.now());
    return answer;
  };
  const { adapter } = scriptedService({ [`${method} ${path}`]: respond }, session);
  const client = createApiClient({ adapter, retryPolicy: MOBILE_RETRY_POLICY, coordinator: new RequestCoordinator() });
  const outcome = client.request(method, path, options).catch((error: unknown) => error);
  return { sentAt, session, outcome };
}

// With a base of 1000 ms the backoffs are 1000, 2000 and 4000, hence sends at 1000, 3000 and 7000.
// A duplicate waits 400 ms longer each time, five times at most: 400, 800, 1200, 1600, 2000.
test.each<[string, string, string, Response | Error, ApiRequestOptions, number[]]>([
  ['failed sends double their wait', 'GET', 'store', new Error('down'), {}, [0, 1000, 3000, 7000]],
  ['so do server errors', 'GET', 'store', failure(500), {}, [0, 1000, 3000]],
  ['what is not implemented stays so', 'GET', 'store', failure(501), {}, [0]],
  [
    'duplicates wait in small steps',
    'POST',
    'order',
    failure(409, 'Duplicate request in progress'),
    {},
    [0, 400, 1200, 2400, 4000, 6000],
  ],
  ['a read is never a duplicate', 'GET', 'order', failure(409, 'Duplicate request in progress'), {}, [0]],
  [
    'busy analytics wait as told, even with retries off',
    'GET',
    ANALYTICS,
    busyFor(10),
    { disableRetries: true },
    [0, 10_000, 20_000],
  ],
  ['at least a second', 'GET', ANALYTICS, busyFor(0), {}, [0, 1000, 2000]],
  ['but not for long', 'GET', ANALYTICS, busyFor(31), {}, [0]],
  ['without a retry-after they are server errors', 'GET', ANALYTICS, failure(503), {}, [0, 1000, 3000]],
  ['other paths ignore a retry-after', 'GET', 'store', busyFor(10), {}, [0, 1000, 3000]],
])('%s', async (_, method, path, answer, options, times) => {
  const { sentAt, outcome } = start(method, path, answer, options);
  await vi.runAllTimersAsync();
  expect(await outcome).toBeInstanceOf(Error);
  expect(sentAt).toEqual(times);
});

test('a read that a newer one has overtaken waits for that one, and one that nobody answers is not repeated', async () => {
  const sentAt: number[] = [];
  const { adapter } = scriptedService({
    'GET store': () => {
      sentAt.push(Date.now());
      if (sentAt.length < 3) return new Error('down');
      return 'answer';
    },
    'GET silent': timeoutError(),
  });
  const client = createApiClient({ adapter, retryPolicy: MOBILE_RETRY_POLICY, coordinator: new RequestCoordinator() });
  const read = () => client.get('store', { skipCache: true });
  const reads = [read()];
  await vi.advanceTimersByTimeAsync(500);
  reads.push(read());
  await vi.runAllTimersAsync();
  // The first read fails at 0 and the second at 500. When the first wakes at 1000 it finds the
  // newer one and waits for it instead of sending, so the third send, at 1500, answers both.
  expect([await Promise.all(reads), sentAt]).toEqual([
    ['answer', 'answer'],
    [0, 500, 1500],
  ]);

  // Nothing moves the clock here, so a backoff would leave this request pending for ever. It has
  // to fail on its first timeout.
  await expect(client.get('silent')).rejects.toMatchObject({ name: 'TimeoutError' });
  expect(Date.now()).toBe(1500);
});

test('a payment is not sent again for the next cashier', async () => {
  const { sentAt, session, outcome } = start('POST', 'order/paid/cash/1', failure(500));
  await vi.advanceTimersByTimeAsync(500);
  // The change falls within the first backoff of 1000 ms, and the owner check at its end throws
  // before a second send.
  session.cashierId = 2;
  await vi.runAllTimersAsync();

  expect(await outcome).toMatchObject({ message: 'The signed-in session changed.' });
  expect(sentAt).toEqual([0]);
});

test.each([
  ['a backoff', 'store', failure(500), 500],
  ['an analytics wait, at once', ANALYTICS, busyFor(30), 0],
])('a read that is cancelled in %s is not sent again', async (_, path, answer, remaining) => {
  const controller = new AbortController();
  const { sentAt, outcome } = start('GET', path, answer, { signal: controller.signal });
  await vi.advanceTimersByTimeAsync(500);
  controller.abort('left the screen');
  // A backoff doesn't listen to the signal, so its remaining 500 ms must pass before the check
  // ahead of the next send throws the reason. The analytics wait rejects at once, with 30 seconds
  // on its timer.
  await vi.advanceTimersByTimeAsync(remaining);

  expect(await outcome).toBe('left the screen');
  expect(sentAt).toEqual([0]);
});
