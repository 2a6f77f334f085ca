/*
 * Runs the demo router against two small backends and checks what it answers, refuses, replays and
 * resets. `setUp` gives each test its own router, arrays and session, so nothing carries over.
 * Requests reach `orders` first and go on to `echo` when it declines; `orders` records writes in
 * the state, while `echo` shows how the router read the request. Tests change `running.session`
 * between calls to play a demo that restarts or ends.
 */
import { asRecord } from '@brivel/core/values';
import { expect, test } from 'vitest';
import { createDemoRouter, type DemoBackend, type DemoRouterSession } from './router';

/**
 * The "/shop" prefix makes the router find its root inside a longer path; backends see what
 * follows the root, while the unsupported message names the whole pathname.
 */
const API = 'https://service.invalid/shop/app/v2/';

const orders: DemoBackend<unknown[]> = (path, method, body, state) => {
  if (path === 'nobody') return null;
  if (!path.startsWith('order')) return undefined;
  // Fails while the array is empty and passes once another write is in, so the same request can be
  // refused first and accepted later.
  if (asRecord(body).refused && state.length === 0) throw new Error('Open the register first.');
  if (method === 'POST') state.push(body);
  return state;
};
const echo: DemoBackend<unknown[]> = (path, method, body) =>
  path.startsWith('unknown') ? undefined : { path, method, body };

function setUp() {
  const states = { restaurant: Array<unknown>(), cannabis: Array<unknown>() };
  // Held in an object because the router asks for the session again on each request and must see
  // what a test has put here since.
  const running: { session: DemoRouterSession | null } = { session: { sessionId: 'one', businessType: 'restaurant' } };
  const send = createDemoRouter({
    backends: [orders, echo],
    getState: (type) => states[type],
    resetState: (type) => void (states[type] = []),
    getSession: () => running.session,
  });
  async function post(path: string, key: string, body: unknown = 1): Promise<unknown> {
    const response = await send(API + path, {
      method: 'POST',
      headers: { 'x-idempotency-key': key },
      body: JSON.stringify(body),
    });
    return response.json();
  }
  return { send, post, states, running };
}

/**
 * JSON drops an undefined `code` and `toEqual` disregards one, so refusals without a code still
 * match.
 */
const refused = (message: string, code?: string) => ({ message, code });
const noUploads = refused('External uploads are disabled in the local demo.');

// The other site has the root in capitals and in its query, and neither counts: the search is
// case-sensitive and covers the pathname alone.
test.each<[string, string | URL | Request, RequestInit | undefined, number, unknown]>([
  [
    'a relative address',
    '/app/v2/menu/1?storeId=1',
    undefined,
    200,
    { path: 'menu/1?storeId=1', method: 'GET', body: {} },
  ],
  [
    'a request object',
    new Request(`${API}menu`, { method: 'PUT', body: '[1]' }),
    { method: 'patch' },
    200,
    { path: 'menu', method: 'PATCH', body: [1] },
  ],
  ['a null answer', new URL(`${API}nobody`), undefined, 200, null],
  [
    'another site',
    'https://maps.test/APP/V2/menu?x=/app/v2/',
    undefined,
    403,
    refused('External requests are disabled in the local demo.', 'LOCAL_DEMO_EXTERNAL_BLOCKED'),
  ],
  ['a form', `${API}menu`, { method: 'POST', body: new FormData() }, 403, noUploads],
  ['an empty body', new Request(`${API}menu`, { method: 'POST' }), undefined, 403, noUploads],
  [
    'a text that is no JSON',
    `${API}menu`,
    { method: 'POST', body: 'a=1' },
    400,
    refused('This upload format is unavailable in the local demo.'),
  ],
  [
    'an unknown path',
    `${API}unknown?x=1`,
    { method: 'DELETE' },
    501,
    refused('This operation is unavailable in the local demo (DELETE /shop/app/v2/unknown).', 'LOCAL_DEMO_UNSUPPORTED'),
  ],
])('the answer to %s', async (_, input, init, status, body) => {
  const response = await setUp().send(input, init);
  expect([response.status, await response.json()]).toEqual([status, body]);
  expect(response.headers.get('X-Brivel-Demo')).toBe('local');
});

// Key "a" is answered with "[1]" and that text is kept. The retried "early" then makes the array
// two long, yet repeating "a" still gives [1] and adds nothing.
test('a repeated write gets its first answer, but a refused one runs again', async () => {
  const { post, states } = setUp();
  expect(await post('order', 'early', { refused: true })).toEqual(
    refused('Open the register first.', 'LOCAL_DEMO_VALIDATION'),
  );
  await post('order', 'a');
  await post('order', 'early', { refused: true });
  expect(await post('order', 'a')).toEqual([1]);
  expect(states.restaurant).toHaveLength(2);
});

// A replayed read would give the first, empty list again, and a replayed commit would leave one
// entry instead of two.
test('reads and kitchen commits are never replayed', async () => {
  const { post, send } = setUp();
  const read = async () => (await send(`${API}order`, { headers: { 'Idempotency-Key': 'r' } })).json();
  await read();
  await post('order/7/kitchen-send-commit', 'same');
  await post('order/7/kitchen-send-commit', 'same');
  expect(await read()).toEqual([1, 1]);
});

test('a new session starts its own business afresh and leaves the other alone', async () => {
  const { post, states, running } = setUp();
  await post('order', 'a', 'taco');
  running.session = { sessionId: 'two', businessType: 'cannabis' };
  await post('order', 'a', 'flower');
  running.session = { sessionId: 'three', businessType: 'restaurant' };
  await post('order', 'a', 'burrito');
  expect(states).toEqual({ restaurant: ['burrito'], cannabis: ['flower'] });
});

test('a request that is still being read when the demo is reset leaves the new business alone', async () => {
  const { post, send, states, running } = setUp();
  // Reading a Request's body takes an await, so the session below changes before this write is
  // answered. Without the router's second look at the session, the late write would reset the new
  // business and add its taco.
  const late = send(new Request(`${API}order`, { method: 'POST', body: '"taco"' }));
  running.session = { sessionId: 'two', businessType: 'restaurant' };
  const outcomes = await Promise.allSettled([late, post('order', 'a', 'burrito')]);
  expect(outcomes[0]).toMatchObject({ status: 'rejected', reason: { name: 'AbortError' } });
  expect(states.restaurant).toEqual(['burrito']);
});

test('an aborted request and a missing session get no response', async () => {
  const { send, running } = setUp();
  await expect(send(`${API}menu`, { signal: AbortSignal.abort() })).rejects.toMatchObject({ name: 'AbortError' });
  running.session = null;
  await expect(send(`${API}menu`)).rejects.toThrow('Local demo session is missing.');
});
