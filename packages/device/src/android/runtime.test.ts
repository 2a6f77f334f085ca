import { createServer } from 'node:http';
import { createRequire } from 'node:module';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { listenForTest } from '../testing/peers';
import { androidFetch } from './fetch';

// Only the native fetch is stood in for; the classes around it are the ones that React Native installs.
vi.mock('expo', () => ({}));
vi.mock('expo/fetch', () => ({
  async fetch(url: string, { method, body: sent }: RequestInit) {
    const { status, body, headers } = await fetch(url, {
      method,
      body: sent ?? (method === 'PATCH' ? Uint8Array.of(0) : null),
    });
    return { status, body, headers: new Headers([...headers]) };
  },
}));

beforeAll(async () => {
  // Node's fetch looks at the real classes as it loads.
  await fetch('data:,');
  const load = createRequire(import.meta.url);
  const classes = { ...load('abort-controller'), ...load('whatwg-fetch') };
  for (const name of ['AbortController', 'AbortSignal', 'Headers', 'Request', 'Response']) {
    vi.stubGlobal(name, classes[name]);
  }
  await import('./polyfills');
});
afterAll(() => void vi.unstubAllGlobals());

test('a signal has its reason by the time listeners run, and keeps the first', () => {
  const control = new AbortController();
  const heard: unknown[] = [];
  control.signal.addEventListener('abort', () => heard.push(control.signal.reason));
  control.signal.throwIfAborted();
  control.abort('timed out');
  control.abort('cancelled');
  expect([heard, control.signal.reason]).toEqual([['timed out'], 'timed out']);

  const plain = new AbortController();
  plain.abort();
  expect(() => plain.signal.throwIfAborted()).toThrow(expect.objectContaining({ name: 'AbortError' }));
});

test('a response made in the app can be read in chunks, or whole after a look at its body', async () => {
  const chunk = await new Response(Uint8Array.of(1, 2)).body?.getReader().read();
  expect(chunk?.value).toEqual(Uint8Array.of(1, 2));

  const reply = Response.json({ total: 5 }, { status: 201 });
  expect(reply.body).not.toBeNull();
  await Promise.resolve();
  expect([reply.status, await reply.json()]).toEqual([201, { total: 5 }]);
});

test('a reply can be read, cloned, and aborted with a reason while its body arrives', async () => {
  const port = await listenForTest(
    createServer((request, response) => {
      response.writeHead(402, { 'x-store': '7' }).write('{"name":');
      if (request.url !== '/stalls') response.end('"café"}');
    }),
  );
  const reply = await androidFetch(`http://127.0.0.1:${port}/`);
  expect([reply.ok, reply.status, reply.headers.get('X-Store')]).toEqual([false, 402, '7']);
  expect([await reply.clone().text(), await reply.json()]).toEqual(['{"name":"café"}', { name: 'café' }]);

  const control = new AbortController();
  const reading = (await androidFetch(`http://127.0.0.1:${port}/stalls`, { signal: control.signal })).text();
  control.abort('timed out');
  await expect(reading).rejects.toBe('timed out');
});

test('a write without a body sends nothing', async () => {
  const port = await listenForTest(
    createServer(async (request, response) => {
      let received = 0;
      for await (const chunk of request) received += chunk.length;
      response.end(String(received));
    }),
  );
  const reply = await androidFetch(`http://127.0.0.1:${port}/`, { method: 'PATCH' });
  expect(await reply.text()).toBe('0');
});
