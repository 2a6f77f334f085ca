import {
  apiRuntimeConfig,
  authStore,
  connectivityStore,
  getActiveCashierSession,
  resetActiveCashierSession,
  setActiveCashierSession,
  setLookedUpTenant,
  startLocalDemoSession,
} from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { abortError, WAIT_MS } from '../client';
import { failure, inTurn, type Script, scriptAppService, scriptedFetch, type SentRequest } from '../testing';
import { brivelApi } from './brivel-api';
import { registerLocalDemoFetch } from './local-demo-answers';
import { mobilePlatformAdapter as adapter } from './platform-adapter';

const address = (path: string) => apiRuntimeConfig.baseUrl + path;

beforeEach(() => {
  resetCoreState();
  registerLocalDemoFetch(null);
});

const AT_REGISTER = { cashierId: 7, drawerId: 8, stationId: 9 };

test.each<[string, () => unknown, unknown[]]>([
  ['the account and its cashier', () => {}, ['acme', 'test-token', 7]],
  [
    'the cashier under a renewed token',
    () => authStore.setAuth('renewed', 'acme', { preserveLogin: true }),
    ['acme', 'renewed', 7],
  ],
  ['no cashier of an earlier sign-in', () => authStore.setAuth('newer', 'acme'), ['acme', 'newer', null]],
  ['nobody once the register is cleared', resetActiveCashierSession, ['acme', 'test-token', undefined]],
])('a request carries %s', async (_, change, expected) => {
  await signInForTest();
  setActiveCashierSession(AT_REGISTER);
  await change();
  const { tenantName, bearerToken, cashierId } = adapter.getSession();
  expect([tenantName, bearerToken, cashierId]).toEqual(expected);
});

test('until somebody signs in, the tenant that was looked up is asked', () => {
  setLookedUpTenant(' acme ');
  expect(adapter.getSession()).toMatchObject({ tenantName: 'acme', bearerToken: '' });
});

describe('a 401', () => {
  test('signs the register out', async () => {
    await signInForTest();
    setActiveCashierSession(AT_REGISTER);
    scriptAppService({ 'GET store': failure(401) });
    await expect(brivelApi.workspace.fetchStores()).rejects.toThrow('Session expired. Please sign in again.');
    expect([authStore.getState().token, getActiveCashierSession().cashierId]).toEqual([null, null]);
  });

  test('of an earlier sign-in clears nothing', async () => {
    await signInForTest();
    const earlier = adapter.getSession();
    await signInForTest({ token: 'newer' });
    setActiveCashierSession(AT_REGISTER);
    adapter.onUnauthorized(earlier);
    expect([authStore.getState().token, getActiveCashierSession().cashierId]).toEqual(['newer', 7]);
  });
});

test('two lost requests take the register offline, a cancelled one doesn’t count, and any reply brings it back', async () => {
  const lost = new TypeError('Network request failed');
  scriptAppService({ 'GET store': inTurn(lost, abortError('Cancelled.'), lost, failure(500)) });
  const statuses = [];
  for (let sends = 0; sends < 4; sends++) {
    await Promise.allSettled([adapter.fetch(address('store'))]);
    statuses.push(connectivityStore.getState().status);
  }
  expect(statuses).toEqual(['unknown', 'unknown', 'offline', 'online']);
});

test('requests that nothing answers end by themselves, the third sooner, and the register goes offline', async () => {
  vi.useFakeTimers();
  const silence: Script[string] = ({ signal }) =>
    new Promise((_, fail) => signal?.addEventListener('abort', () => fail(signal.reason)));
  const setUp = 'cannabis-compliance/admin/stores/3/rld/production-setup';
  scriptAppService({ 'GET store': silence, 'POST order': silence, [`POST ${setUp}`]: silence });
  const settingUp = vi.fn();
  adapter.fetch(address(setUp), { method: 'POST' }).catch(settingUp);
  const waits: number[] = [];
  for (let sends = 0; sends < 3; sends++) {
    const start = Date.now();
    const ended = adapter.fetch(address('store')).catch((error: unknown) => {
      waits.push(Date.now() - start);
      return error;
    });
    await vi.advanceTimersByTimeAsync(60_000);
    expect(await ended).toMatchObject({ name: 'TimeoutError' });
  }
  expect([waits, connectivityStore.isConnected()]).toEqual([[20_000, 20_000, 10_000], false]);
  // The regulator takes its time, and is asked only once.
  expect(settingUp).not.toHaveBeenCalled();

  // What is long in the making, and a payment.
  connectivityStore.recordSuccess();
  const [report, payment] = [vi.fn(), vi.fn()];
  adapter.fetch(address('store'), { answerWithinMs: WAIT_MS.work }).catch(report);
  adapter.fetch(address('order'), { method: 'POST' }).catch(payment);
  await vi.advanceTimersByTimeAsync(59_999);
  expect([report, payment].map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
  await vi.advanceTimersByTimeAsync(1);
  expect([report, payment].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);

  // A video on a slow line.
  const upload = vi.fn();
  adapter.fetch(address('store'), { body: new Uint8Array(9) }).catch(upload);
  await vi.advanceTimersByTimeAsync(600_000);
  expect(upload).not.toHaveBeenCalled();
});

test('two slow reports that time out together leave a register online whose other requests are answered', async () => {
  vi.useFakeTimers();
  const silence = ({ signal }: SentRequest) =>
    new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));
  scriptAppService({ 'GET report': silence, 'GET store': [] });
  const reports = Promise.allSettled([adapter.fetch(address('report')), adapter.fetch(address('report'))]);
  await vi.advanceTimersByTimeAsync(30_000);
  await adapter.fetch(address('store'));
  await vi.advanceTimersByTimeAsync(30_000);
  await reports;
  expect(connectivityStore.isConnected()).toBe(true);
});

test.each([
  ['a caller’s own reason', new Error('Scanned again.'), 'unknown'],
  ['a deadline', Object.assign(new Error('Too late.'), { name: 'TimeoutError' }), 'offline'],
])('two sends cut off by %s', async (_, reason, status) => {
  scriptAppService({ 'GET store': reason });
  const send = () => adapter.fetch(address('store'), { signal: AbortSignal.abort(reason) });
  await Promise.allSettled([send(), send()]);
  expect(connectivityStore.getState().status).toBe(status);
});

describe('the register’s background requests', () => {
  const headers = { 'X-TENANT-NAME': 'acme', authorization: 'Bearer k' };

  test.each([
    ['staff-permissions/me', false],
    ['workforce?storeId=3', false],
    ['product/menu/4/pos-catalog', false],
    ['workforce-tips', true],
    ['menuboard/settings', true],
  ])('signed out, %s is sent: %s', async (path, sent) => {
    const service = scriptAppService();
    const [outcome] = await Promise.allSettled([adapter.fetch(address(path), { headers })]);
    expect(outcome).toMatchObject(sent ? { status: 'fulfilled' } : { reason: { name: 'AbortError' } });
    expect(service.requests).toHaveLength(sent ? 1 : 0);
  });

  test('signed in, they still need their headers', async () => {
    await signInForTest();
    const service = scriptAppService();
    await expect(adapter.fetch(address('workforce/x'))).rejects.toThrow('signed-in workspace is no longer available');
    await adapter.fetch(new Request(address('workforce/y'), { headers }));
    expect(service.sent()).toEqual(['GET workforce/y']);
  });
});

test('nothing leaves the device during a local demo, whether or not the demo answers', async () => {
  const network = scriptAppService();
  startLocalDemoSession('restaurant');
  await expect(adapter.fetch(address('store'))).rejects.toThrow('The local demo is not available');

  registerLocalDemoFetch(scriptedFetch({ 'GET store': [{ id: 1 }] }, apiRuntimeConfig.baseUrl).fetch);
  expect(await brivelApi.workspace.fetchStores()).toEqual([{ id: 1 }]);
  expect(network.sent()).toEqual([]);
  expect(connectivityStore.getState().status).toBe('unknown');
});
