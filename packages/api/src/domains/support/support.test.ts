/*
 * Checks how the support helpers build, time and abandon requests, with scripted services doing
 * the answering. The first two tests cover a refused path and the reading of an order range from
 * its headers. The others run `withDeadline` on fake timers, where the timeout tests move the
 * clock by hand before they await an outcome. `lookUp` pairs a first path of chosen slowness with
 * a fallback that never answers, so that only the deadline or the caller's signal can end it.
 */
import { connectivityStore } from '@brivel/core';
import { expect, test, vi } from 'vitest';
import { brivelApi } from '../../facade';
import { path } from '../../paths';
import { failure, scriptAppService, scriptedService } from '../../testing';
import { NO_CACHE, operations, orderRangeResult, serviceCalls, whenNotFound, withDeadline } from '.';

test('a refused path rejects instead of throwing, and a good one is sent in the same step', async () => {
  const service = scriptedService();
  const api = serviceCalls(service.client, { domain: 'catalog', ...NO_CACHE });
  const domain = operations({ fetchTier: (name: string) => api.get(path`tier/${name}`, { skipCache: undefined }) });

  // Neither call is awaited yet: a refusal that threw would end the test here, and the good
  // request must be out before the first `await`.
  const calls = [domain.fetchTier('..'), domain.fetchTier('a/b')];
  expect(service.sent()).toEqual(['GET tier/a%2Fb']);
  // The `skipCache: undefined` of the call does not wipe out the default.
  expect(service.calls[0]?.options).toEqual({ domain: 'catalog', skipCache: true });
  expect(await Promise.allSettled(calls)).toMatchObject([{ status: 'rejected' }, { status: 'fulfilled' }]);
});

// With two orders a limit of 2 is reached and so means truncated, while 3 is not. The flag counts
// only in lower case, and a limit of 0 is read as no limit.
test.each<[Record<string, string>, boolean, number | null]>([
  [{}, false, null],
  [{ 'x-result-limit': '2' }, true, 2],
  [{ 'x-result-limit': '3', 'x-result-truncated': 'TRUE' }, false, 3],
  [{ 'x-result-limit': '0', 'x-result-truncated': 'true' }, true, null],
])('two orders with the headers %j', (headers, truncated, limit) => {
  expect(orderRangeResult({ data: [1, 2], headers })).toEqual({ orders: [1, 2], truncated, limit });
});

function lookUp(firstAnswerAfterMs: number, signal?: AbortSignal) {
  vi.useFakeTimers();
  const service = scriptedService({
    'GET list': () => new Promise((resolve) => setTimeout(resolve, firstAnswerAfterMs, failure(404))),
    'GET single': () => new Promise(() => {}),
  });
  const { get } = service.client;
  const lookup = withDeadline(7000, { signal }, (timed) =>
    whenNotFound(get('list', timed()), () => get('single', timed())),
  );
  // Turning the rejection into a value handles it at once, so it is not reported as unhandled
  // while the test moves the clock.
  return { service, outcome: lookup.catch((error: unknown) => error) };
}

// At 4000 ms the 404 leaves time to send the fallback, which hangs until 7000. At 8000 ms the
// deadline has already passed, so `timed()` throws and the fallback is never sent.
test.each([
  [4000, ['GET list', 'GET single']],
  [8000, ['GET list']],
])('one deadline covers a lookup whose first path answers after %i ms, and its fallback', async (delay, sent) => {
  const { service, outcome } = lookUp(delay);
  await vi.advanceTimersByTimeAsync(7000);
  expect(await outcome).toMatchObject({ name: 'TimeoutError' });
  // Lets the 404 due at 8000 ms arrive as well, to show that it sets nothing off.
  await vi.runAllTimersAsync();
  expect(service.sent()).toEqual(sent);
});

test('two lookups that give up while the line hangs are no lost connection', async () => {
  vi.useFakeTimers();
  scriptAppService({
    'GET guest': ({ signal }) =>
      new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason))),
  });
  const lookUpGuest = () => withDeadline(7000, undefined, (timed) => brivelApi.client.get('guest', timed()));
  const lookups = Promise.allSettled([lookUpGuest(), lookUpGuest()]);
  await vi.advanceTimersByTimeAsync(7000);
  expect(await lookups).toMatchObject([{ reason: { name: 'TimeoutError' } }, { reason: { name: 'TimeoutError' } }]);
  expect(connectivityStore.isConnected()).toBe(true);
});

test('a lookup that is cancelled straight away sends nothing and leaves no timer', async () => {
  const controller = new AbortController();
  const { service, outcome } = lookUp(0, controller.signal);
  // The work starts in a later microtask, so this abort comes before `timed()` is first called.
  controller.abort('scanned again');
  expect(await outcome).toBe('scanned again');
  expect(service.sent()).toEqual([]);
  expect(vi.getTimerCount()).toBe(0);
});
