/*
 * Checks the network boundary against a real local server and fake connection classes. The
 * boundary goes in once for the whole file, since it can't be taken out again; each test therefore
 * begins by ending the session. Most tests begin some traffic, start a demo, and then look at what
 * became of the earlier traffic and of new attempts.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import { clearLocalDemoSession, startLocalDemoSession } from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { installLocalDemoNetworkBoundary } from './boundary';

/** Stands for the platform's WebSocket and EventSource, which not every Node has. */
class Connection extends EventTarget {
  static readonly CLOSED = 3;
  /**
   * Counts real constructions, which shows whether a gated one got through to this class.
   */
  static opened = 0;
  readyState = 1;
  constructor() {
    super();
    Connection.opened++;
  }
  close() {
    this.readyState = Connection.CLOSED;
  }
}

/**
 * `send` sits on the prototype, where the gate replaces it, while `abort` is a separate spy for
 * each request.
 */
class LegacyRequest extends EventTarget {
  readonly abort = vi.fn();
  send() {}
}

const received: (string | undefined)[] = [];
const server = createServer((request, response) => {
  received.push(request.url);
  // `/stream` sends a first part and never ends, and `/silent` never answers, so a test can catch
  // a request in either state for as long as it needs.
  if (request.url === '/stream') response.write('first chunk');
  else if (request.url !== '/silent') response.end('service');
});
let origin = '';

beforeAll(async () => {
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  origin = `http://127.0.0.1:${Number(asRecord(server.address()).port)}`;
  // The fakes must be in place before the install, which wraps whatever it finds on `globalThis`
  // at that moment.
  vi.stubGlobal('WebSocket', Connection)
    .stubGlobal('EventSource', Connection)
    .stubGlobal('XMLHttpRequest', LegacyRequest);
  vi.stubGlobal('navigator', { sendBeacon: () => true });
  installLocalDemoNetworkBoundary(async () => new Response('demo'));
  // Has no effect, because the first install left its flag: the tests expect 'demo' as the reply.
  installLocalDemoNetworkBoundary(async () => new Response('installed twice'));
});
// The replies left open above would otherwise keep the server from closing.
afterAll(() => server.close().closeAllConnections());
beforeEach(() => {
  clearLocalDemoSession();
  received.length = 0;
});

describe.each([
  ['the device', (url: string, init?: RequestInit) => device.http.fetch(url, init)],
  ['the global fetch', (url: string, init?: RequestInit) => fetch(url, init)],
])('through %s', (_, send) => {
  test('nothing leaves during a demo, and everything does again after it', async () => {
    startLocalDemoSession('restaurant');
    expect(await (await send(`${origin}/during`)).text()).toBe('demo');
    clearLocalDemoSession();
    expect(await (await send(`${origin}/after`)).text()).toBe('service');
    expect(received).toEqual(['/after']);
  });

  test('a starting demo ends requests that wait for a reply and those still reading one', async () => {
    const waiting = send(`${origin}/silent`);
    // `send` resolves once the headers are in, so here only the body is still outstanding.
    const reading = (await send(`${origin}/stream`)).text();
    startLocalDemoSession('restaurant');
    const aborted = { status: 'rejected', reason: { name: 'AbortError' } };
    expect(await Promise.allSettled([waiting, reading])).toMatchObject([aborted, aborted]);
  });

  test('the caller can still abort while the body is read, and its reason arrives', async () => {
    const caller = new AbortController();
    const reading = (await send(`${origin}/stream`, { signal: caller.signal })).text();
    caller.abort(new Error('Too slow.'));
    await expect(reading).rejects.toThrow('Too slow.');
    // A signal that was aborted beforehand fails the request with that same reason.
    await expect(send(`${origin}/late`, { signal: caller.signal })).rejects.toThrow('Too slow.');
  });
});

test.each(['WebSocket', 'EventSource'] as const)('a demo closes every %s and opens none', (name) => {
  const Gated = globalThis[name];
  const earlier = new Gated('wss://live.test');
  // Read after the first connection was made, so an equal count later means that the second never
  // reached the real class.
  const { opened } = Connection;
  startLocalDemoSession('cannabis');
  expect(earlier.readyState).toBe(Gated.CLOSED);

  const inert = new Gated('wss://live.test');
  inert.addEventListener('open', () => undefined);
  expect(inert).toMatchObject({ url: 'wss://live.test', readyState: 0 });
  inert.close();
  expect([inert.readyState, Connection.opened]).toEqual([3, opened]);
  expect([earlier instanceof Gated, inert instanceof Gated]).toEqual([true, true]);
});

test('a demo aborts the legacy requests still running and sends neither these nor beacons', () => {
  const [running, ended] = [new LegacyRequest(), new LegacyRequest()];
  running.send();
  ended.send();
  // A request that has ended is no longer tracked, so the demo must leave it alone.
  ended.dispatchEvent(new Event('loadend'));
  expect(navigator.sendBeacon('/stats')).toBe(true);

  startLocalDemoSession('restaurant');
  expect(running.abort).toHaveBeenCalledOnce();
  expect(ended.abort).not.toHaveBeenCalled();
  expect(() => new LegacyRequest().send()).toThrow('External XMLHttpRequest is disabled in the local demo.');
  expect(navigator.sendBeacon('/stats')).toBe(false);
});

test('a demo ends the open sockets and opens none', async () => {
  const connect = () => device.tcp.connect({ host: '127.0.0.1', port: Number(new URL(origin).port), timeoutMs: 5000 });
  // Resolves with what the write's callback receives: nothing on success, an error on failure.
  // Without an argument it connects anew, which tries a socket opened during the demo.
  const write = (socket = connect()) => new Promise((done) => socket.write('GET /socket HTTP/1.0\r\n', done));
  const earlier = connect();
  expect(await write(earlier)).toBeUndefined();
  startLocalDemoSession('restaurant');
  expect([await write(earlier), await write()]).toEqual([expect.any(Error), expect.any(Error)]);
});
