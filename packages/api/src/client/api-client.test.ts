import { device } from '@brivel/device';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createApiClient } from './api-client';
import type { ApiClient, ApiPlatformAdapter, ApiRequestOptions, ApiSession } from './client.types';
import { requestDeadline } from './deadline';
import { ApiHttpError } from './http-error';
import { RequestCoordinator } from './request-coordinator';
import {
  type Behaviour,
  drop,
  dropInBody,
  held,
  type HttpService,
  ok,
  reply,
  startHttpService,
} from './testing/http-service';

const SIGNED_IN: ApiSession = {
  tenantName: 'cafe',
  bearerToken: 'secret',
  loginIdentity: 'login-1',
  cashierId: 7,
  drawerId: 0,
  stationId: Number.NaN,
  appVersion: '1.2.3',
  clientApp: 'pos',
  clientPlatform: 'android',
};
const SESSION_CHANGED = { name: 'AbortError', message: 'The signed-in session changed.' };
const duplicate = reply(409, { message: 'Duplicate request is being processed' });
const catalog = { domain: 'catalog' } as const;

let service: HttpService;
let session: ApiSession | null;
let adapter: ApiPlatformAdapter;
let client: ApiClient;
const onUnauthorized = vi.fn();

beforeEach(async () => {
  service = await startHttpService();
  session = SIGNED_IN;
  onUnauthorized.mockClear();
  adapter = {
    getBaseUrl: () => service.baseUrl,
    getSession: () => session,
    onUnauthorized,
    fetch: (address, init) => fetch(address, init),
    generateIdempotencyKey: () => crypto.randomUUID(),
  };
  const retryPolicy = { maxNetworkRetries: 3, maxServerRetries: 2, baseBackoffMs: 1 };
  client = createApiClient({ adapter, retryPolicy, coordinator: new RequestCoordinator() });
});
afterEach(() => service.close());

const failureOf = (call: Promise<unknown>) =>
  call.then(
    () => expect.unreachable(),
    (error: unknown) => error,
  );

describe('what is sent', () => {
  test('a write carries the session, its key and its JSON', async () => {
    await client.post('/order/save?x=1', { total: 5 }, { idempotencyKey: 'pos:1:save' });

    const [request] = service.received;
    expect(request).toMatchObject({ method: 'POST', url: '/app/v2/order/save?x=1', body: '{"total":5}' });
    expect(request?.headers).toMatchObject({
      authorization: 'Bearer secret',
      'tenant-name': 'cafe',
      'x-tenant-name': 'cafe',
      'x-acting-cashier-id': '7',
      'x-active-drawer-id': '0',
      'x-brivel-app-version': '1.2.3',
      'x-brivel-client-app': 'pos',
      'x-brivel-client-platform': 'android',
      'x-idempotency-key': 'pos:1:save',
      'content-type': 'application/json',
    });
    expect(request?.headers).not.toHaveProperty('x-active-station-id');
  });

  test('a caller may name the tenant and the cashier, but not the token', async () => {
    const extraHeaders = { 'X-Tenant-Name': ' bar ', 'X-Acting-Cashier-Id': '9', Authorization: 'Bearer mine' };
    await client.get('store', { extraHeaders });

    const { headers } = service.received[0] ?? expect.unreachable();
    expect(headers).toMatchObject({
      'tenant-name': 'bar',
      'x-tenant-name': 'bar',
      'x-acting-cashier-id': '9',
      authorization: 'Bearer secret',
    });
    expect(Object.keys(headers)).not.toContain('content-type');
    expect(Object.keys(headers)).not.toContain('x-idempotency-key');
  });

  test('no body, an empty one and null stay apart, and each write gets a key of its own', async () => {
    for (const body of [undefined, {}, null]) await client.patch('order/1', body);
    await client.delete('order/1', { skipIdempotencyKey: true });

    expect(service.received.map(({ body }) => body)).toEqual(['', '{}', 'null', '']);
    const keys = service.received.map(({ headers }) => headers['x-idempotency-key']);
    expect(new Set(keys).size).toBe(4);
    expect(keys[3]).toBeUndefined();
  });

  test('a logout leaves although the session is cleared in the same step', async () => {
    const logout = client.post('auth/logout', {});
    session = null;

    await expect(logout).rejects.toMatchObject(SESSION_CHANGED);
    expect(service.received[0]?.headers.authorization).toBe('Bearer secret');
  });
});

describe('replies', () => {
  test.each<[string, Behaviour, unknown]>([
    ['no content', reply(204), undefined],
    ['white space', reply(200, ' \n'), undefined],
    ['plain text', reply(200, 'a,b\n1,2'), 'a,b\n1,2'],
    ['an envelope around null', reply(200, { data: null, message: 'x' }), null],
    ['a record without an envelope', reply(200, { id: 1 }), { id: 1 }],
    ['a list', reply(200, [{ data: 1 }]), [{ data: 1 }]],
  ])('%s', async (_, behaviour, data) => {
    service.answer(behaviour);
    expect(await client.get('x')).toEqual(data);
  });

  test.each([
    ["a Wi-Fi's sign-in page", '\n<!DOCTYPE html><title>Hotel Wi-Fi</title>'],
    ['an older one', '<?xml version="1.0"?><!DOCTYPE html><html xmlns="http://www.w3.org/1999/xhtml">'],
    ['a reply that was cut off', '{"data":{"id":1,"paid":true,"totalAm'],
  ])('%s in place of the reply confirms no payment, and sends none again', async (_, text) => {
    service.answer(reply(200, text));
    await expect(client.post('order/paid/cash/1', {})).rejects.toThrow('Network error');
    expect(service.received).toHaveLength(1);
  });

  test.each<[string, unknown, string]>([
    ['the inner message outranks the outer', { message: 'outer', data: { title: ' inner ' } }, 'inner'],
    ['a blank message gives way', { message: ' ', error: 'Sold out.' }, 'Sold out.'],
    ['a long one is not replaced by a later one', { message: 'x'.repeat(301), error: 'short' }, '400 Bad Request'],
    ['a stack trace is not shown', 'Boom\tat Order.save', '400 Bad Request'],
    ['nor is a dumped exception', { exception: 'NullPointer' }, '400 Bad Request'],
    ["nor is a gateway's page", '<html><body>Blocked</body></html>', '400 Bad Request'],
    ['but the bare word may be', 'No exception is allowed.', 'No exception is allowed.'],
  ])('refusal: %s', async (_, body, message) => {
    service.answer(reply(400, body));
    const error = await failureOf(client.put('order/1', {}));
    expect(error).toBeInstanceOf(ApiHttpError);
    expect(error).toMatchObject({ name: 'ApiHttpError', method: 'PUT', path: 'order/1', status: 400, message });
  });

  test.each<[Record<string, string>, unknown, number | undefined]>([
    [{ 'Retry-After': '1.2' }, { retryAfterSeconds: 9 }, 2],
    [{ 'Retry-After': new Date(1_000_091_000).toUTCString() }, '', 91],
    [{ 'Retry-After': new Date(0).toUTCString() }, '', 0],
    [{ 'Retry-After': 'soon' }, { retryAfterSeconds: 4.1 }, 5],
    [{}, {}, undefined],
  ])('retry-after from %j and %j', async (headers, body, retryAfterSeconds) => {
    vi.spyOn(device.clock, 'now').mockReturnValue(1_000_000_500);
    service.answer(reply(429, body, headers));
    expect(await failureOf(client.get('x'))).toMatchObject({ retryAfterSeconds });
  });

  test('a refusal whose body breaks off is still a refusal', async () => {
    service.answer(dropInBody(422));
    expect(await failureOf(client.get('x'))).toMatchObject({ status: 422, responseBody: '', responseJson: undefined });
  });

  test('the time for the body is reported, and a faulty callback does no harm', async () => {
    const onTiming = vi.fn(() => expect.unreachable());
    expect(await client.get('x', { onTiming })).toBe(1);
    expect(onTiming).toHaveBeenCalledExactlyOnceWith('response', expect.any(Number));
  });
});

describe('retries', () => {
  test.each<[string, Behaviour, ApiRequestOptions, number]>([
    ['a dropped connection', drop, {}, 4],
    ['a server error', reply(500), {}, 3],
    ['a duplicate in progress', duplicate, {}, 6],
    ['a running order in progress', duplicate, { mutationName: 'saveRunningOrder' }, 21],
    ['a duplicate without a key', duplicate, { skipIdempotencyKey: true }, 1],
    ['a duplicate that is finished', reply(409, 'Duplicate request'), {}, 1],
    ['a success whose body breaks off', dropInBody(200), {}, 1],
    ['a dropped connection, retries off', drop, { disableRetries: true }, 1],
    ['a server error, retries off', reply(500), { disableRetries: true }, 1],
    ['a duplicate, retries off', duplicate, { disableRetries: true }, 1],
  ])('%s', async (_, behaviour, options, sends) => {
    service.answer(behaviour);
    await expect(client.post('order', {}, options)).rejects.toThrow();
    expect(service.received).toHaveLength(sends);
  });

  test('the budgets do not draw on each other, and every send carries the same key and body', async () => {
    service.answer(drop, reply(502), duplicate, drop, reply(500), duplicate, drop, ok('paid'));

    expect(await client.post('order/paid/cash/1', { amount: 5 })).toBe('paid');
    expect(service.received).toHaveLength(8);
    expect(new Set(service.received.map(({ headers, body }) => [headers['x-idempotency-key'], body].join())).size).toBe(
      1,
    );
  });

  test('a deadline ends a read that hangs, also where the platform ignores the signal', async () => {
    adapter.fetch = (address, init) => fetch(address, { ...init, signal: null });
    service.answer((response) => response.writeHead(200).write('{'));
    const { signal } = requestDeadline(150);

    await expect(client.get('x', { signal, enforceAbort: true })).rejects.toMatchObject({ name: 'TimeoutError' });
    expect(service.received.length).toBeLessThan(2);
  });
});

test.each([
  ['GET', 200, 300_000, { name: 'TimeoutError' }],
  ['POST', 200, 60_000, { name: 'TimeoutError' }],
  ['POST', 409, 10_000, { status: 409 }],
])('a reply to a %s of status %i that stops halfway ends with a failure', async (method, status, longestMs, failed) => {
  vi.useFakeTimers();
  adapter.fetch = async () => new Response(new ReadableStream(), { status });
  const request = failureOf(client.request(method, 'x'));
  await vi.advanceTimersByTimeAsync(longestMs);
  expect(await request).toMatchObject(failed);
});

describe('the session', () => {
  test('a 401 names the session that was refused, also after that session has ended', async () => {
    const request = held();
    service.answer(request.behaviour);
    const call = failureOf(client.get('store'));
    session = { ...SIGNED_IN, loginIdentity: 'login-2' };
    await request.release(reply(401, { message: 'jwt' }));

    expect(await call).toMatchObject({ status: 401, message: 'Session expired. Please sign in again.' });
    expect(onUnauthorized).toHaveBeenCalledExactlyOnceWith(SIGNED_IN);
  });

  test('a mistyped PIN does not end the session', async () => {
    service.answer(reply(401));
    await expect(client.post('authenticate', { pin: '000000' })).rejects.toMatchObject({ status: 401 });
    expect(onUnauthorized).not.toHaveBeenCalled();
  });

  test('a reply for the previous cashier is dropped and not kept', async () => {
    const call = client.get('product', catalog);
    session = { ...SIGNED_IN, cashierId: 8 };
    await expect(call).rejects.toMatchObject(SESSION_CHANGED);

    session = SIGNED_IN;
    expect(await client.get('product', catalog)).toBe(2);
  });

  test('a send that fails after the session changed reports the change, not the failure', async () => {
    service.answer(drop);
    const call = client.post('order', {}, { disableRetries: true });
    session = { ...SIGNED_IN, drawerId: 2 };
    await expect(call).rejects.toMatchObject(SESSION_CHANGED);
  });

  test('a refusal for the previous cashier is not shown to the next', async () => {
    service.answer(reply(403));
    const call = client.get('reports/tips');
    session = { ...SIGNED_IN, cashierId: 8 };
    await expect(call).rejects.toMatchObject(SESSION_CHANGED);
  });

  test('a reply is dropped when the session changes while its body is arriving', async () => {
    const onTiming = () => (session = null);
    await expect(client.get('product', { onTiming })).rejects.toMatchObject(SESSION_CHANGED);
  });

  test('a renewed token is the same sign-in', async () => {
    const call = client.get('product');
    session = { ...SIGNED_IN, bearerToken: 'renewed' };
    expect(await call).toBe(1);
  });
});

describe('sharing and keeping', () => {
  test('a reply is kept for its session, headers and time only', async () => {
    const now = vi.spyOn(device.clock, 'now').mockReturnValue(0);
    service.answer((response) => reply(200, service.received.length, { 'X-Result-Limit': '50' })(response));
    expect(await client.getWithHeaders('product', catalog)).toMatchObject({
      data: 1,
      headers: { 'x-result-limit': '50' },
    });

    now.mockReturnValue(4999);
    expect(await client.getWithHeaders('product', catalog)).toEqual({ data: 1, headers: {} });
    expect(await client.get('product', { ...catalog, extraHeaders: { 'X-Acting-Cashier-Id': '9' } })).toBe(2);
    session = { ...SIGNED_IN, tenantName: 'bar' };
    expect(await client.get('product', catalog)).toBe(3);

    session = SIGNED_IN;
    now.mockReturnValue(5000);
    expect(await client.get('product', catalog)).toBe(4);
    client.invalidateCache('product');
    expect(await client.get('product', catalog)).toBe(5);
    now.mockReturnValue(-5000);
    expect(await client.get('product', catalog)).toBe(6);
  });

  test('identical reads share a flight, unless they can be cancelled; orders are never kept', async () => {
    const orders = { domain: 'orders' } as const;
    expect(await Promise.all([client.get('order', orders), client.get('order', orders)])).toEqual([1, 1]);

    const { signal } = new AbortController();
    await Promise.all([client.get('order', { ...orders, signal }), client.get('order', { ...orders, signal })]);
    expect(service.received).toHaveLength(3);
  });

  test('a read that may join a running one leaves it alone when it is cancelled', async () => {
    const caller = new AbortController();
    const running = client.get('order', { domain: 'orders' });
    const joined = client.get('order', { domain: 'orders', signal: caller.signal, joinsRunning: true });
    caller.abort(new Error('Enough'));
    await expect(joined).rejects.toThrow('Enough');
    expect([await running, service.received.length]).toEqual([1, 1]);
  });

  test('a failed read is not handed to the next caller', async () => {
    service.answer(reply(404), ok('there'));
    await expect(client.get('product', catalog)).rejects.toThrow();
    expect(await client.get('product', catalog)).toBe('there');
  });

  test('writes with one key share a flight while it lasts', async () => {
    const pay = () => client.post('order/paid/cash/1', {}, { idempotencyKey: 'k' });
    expect(await Promise.all([pay(), pay()])).toEqual([1, 1]);
    expect(await pay()).toBe(2);
  });

  test.each<[string, ApiRequestOptions, () => Promise<unknown>, string]>([
    ['a fresh read', {}, () => client.get('product', { ...catalog, skipCache: true }), 'fresh'],
    [
      'a fresh read with a signal',
      {},
      () => client.get('product', { ...catalog, signal: new AbortController().signal }),
      'fresh',
    ],
    ['any named write', {}, () => client.post('clock-in', {}, { mutationName: 'workforceClockIn' }), 'later'],
    [
      'a named write, though the read has a signal,',
      { signal: new AbortController().signal },
      () => client.post('product', {}, { mutationName: 'createProduct' }),
      'later',
    ],
    ['an unnamed write', { signal: new AbortController().signal }, () => client.post('quote', {}), 'later'],
  ])('a slow read that is overtaken by %s reaches its caller but is not kept', async (_, options, overtake, kept) => {
    const slow = held();
    service.answer(slow.behaviour, ok('fresh'), ok('later'));
    const slowRead = client.get('product', { ...catalog, ...options });
    await slow.arrived;
    await overtake();
    await slow.release(ok('stale'));

    expect(await slowRead).toBe('stale');
    expect(await client.get('product', catalog)).toBe(kept);
  });

  test.each<[string, ApiRequestOptions, number, string[]]>([
    ['a listed name clears its domains', { mutationName: 'createProduct' }, 200, ['product']],
    ['an unlisted name clears none', { mutationName: 'constructor' }, 200, []],
    ['no name clears all', {}, 200, ['product', 'store']],
    ['no name, but the reads that it changes, clears those', { changesOnly: ['store'] }, 200, ['store']],
    ['a failed write clears none', {}, 400, []],
  ])('%s', async (_, options, status, readAgain) => {
    const readBoth = async () => [
      await client.get('product', catalog),
      await client.get('store', { domain: 'workspace' }),
    ];
    await readBoth();
    service.answer(reply(status), ok('new'));
    await Promise.allSettled([client.post('write', {}, options)]);
    await readBoth();

    expect(service.received.slice(3).map(({ url }) => url.split('/').pop())).toEqual(readAgain);
  });

  test('a third analytics read waits for a free place', async () => {
    const [first, second] = [held(), held()];
    service.answer(first.behaviour, second.behaviour, ok('third'));
    const reads = ['a', 'b', 'c'].map((report) => client.get(`dashboard/analytics/${report}`));
    await second.arrived;
    await client.get('store');
    expect(service.received.map(({ url }) => url)).not.toContain('/app/v2/dashboard/analytics/c');

    await first.release(ok('done'));
    expect(await reads[2]).toBe('third');
    await second.release(ok('done'));
    await Promise.all(reads);
  });
});

describe('downloads and streams', () => {
  test('they hand over the bytes, and carry no key', async () => {
    service.answer(reply(200, '{"data":1}'));
    // As on Android.
    vi.spyOn(Response.prototype, 'blob').mockRejectedValue(new Error('No Blob here.'));
    expect(await client.getBlob('sheet.pdf')).toEqual(new TextEncoder().encode('{"data":1}'));
    expect(await (await client.postStream('assistant', { ask: 'x' })).text()).toBe('{"data":1}');
    expect(service.received[1]).toMatchObject({ method: 'POST', body: '{"ask":"x"}' });
    expect(service.received[1]?.headers).not.toHaveProperty('x-idempotency-key');
  });

  test('they are sent once, and a 401 ends the session', async () => {
    service.answer(reply(500), reply(500), reply(401, { message: 'Not yours.' }));
    await expect(client.getBlob('sheet.pdf')).rejects.toMatchObject({ status: 500 });
    await expect(client.postStream('assistant')).rejects.toMatchObject({ status: 500 });
    await expect(client.getBlob('sheet.pdf')).rejects.toThrow('Not yours.');
    await expect(client.postStream('assistant')).rejects.toThrow('Session expired. Please sign in again.');
    expect(onUnauthorized).toHaveBeenCalledTimes(2);
  });

  test('they are dropped when the session changes', async () => {
    const calls = Promise.all([failureOf(client.getBlob('sheet.pdf')), failureOf(client.postStream('assistant'))]);
    session = null;
    expect(await calls).toMatchObject([SESSION_CHANGED, SESSION_CHANGED]);
  });
});
