/*
 * Checks the probe by real requests: its verdict, and the methods that the service received in
 * order, so a needless second request fails a row as well.
 */
import { expect, onTestFinished, test } from 'vitest';
import { probeApiReachability } from './reachability';
import { type Behaviour, drop, reply, startHttpService } from './testing/http-service';

test.each<[string, Behaviour[], boolean, string[]]>([
  ['any status is an answer', [reply(405)], true, ['HEAD']],
  ['a dropped HEAD is followed by a GET', [drop, reply(500)], true, ['HEAD', 'GET']],
  ['both dropped', [drop], false, ['HEAD', 'GET']],
  ['silence is not waited for twice', [() => {}], false, ['HEAD']],
])('%s', async (_, behaviours, reachable, methods) => {
  const service = await startHttpService();
  onTestFinished(service.close);
  service.answer(...behaviours);

  // The silent row lasts the full 1000 ms, until the abort ends the HEAD, and that outcome asks
  // for no GET.
  expect(await probeApiReachability(service.baseUrl, { fetchFn: fetch, timeoutMs: 1000 })).toBe(reachable);
  expect(service.received.map(({ method }) => method)).toEqual(methods);
});
