import { authStore, setActiveCashierSession, startLocalDemoSession } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { WAIT_MS } from '../client';
import { inTurn, scriptAppService } from '../testing';
import { cashierApi } from './cashier-api';
import { primeDeviceId } from './sign-in';
import { tenantRegistryApi } from './tenant-registry';

beforeEach(resetCoreState);

test('a sign-in names the device as it is known at that moment', async () => {
  const { requests } = scriptAppService();
  await cashierApi.auth.loginWithOtp('jo', '123456');
  for (const id of [' tablet-1 ', '  ', 5]) primeDeviceId(id);
  await cashierApi.auth.loginWithPin('654321');
  await cashierApi.auth.login({ pin: '1', device: { deviceId: 'own' } });
  expect(requests.map(({ body }) => body)).toMatchObject([
    { userName: 'jo', password: '123456', asOTP: true, device: { deviceId: 'brivel-mobile' } },
    { pin: '654321', device: { deviceId: 'tablet-1', platform: 'mobile' } },
    { device: { deviceId: 'own' } },
  ]);
});

test.each([
  [{ role: ' ', userRole: ' manager ' }, 'manager'],
  [{ role: 'OWNER', userRole: 'manager' }, 'OWNER'],
  [{ userRole: { userRole: 'OWNER' } }, 'OWNER'],
  [{}, ''],
])('the profile %j has the role "%s"', async (profile, role) => {
  scriptAppService({ 'GET user/profile': { id: 1, ...profile } });
  expect(await cashierApi.users.getProfile()).toMatchObject({ id: 1, role });
});

test('an account without an id has its name and role all the same', async () => {
  scriptAppService({ 'GET user/profile': { firstName: 'Ana', role: 'MANAGER' } });
  expect(await cashierApi.users.getProfile()).toEqual({ firstName: 'Ana', role: 'MANAGER' });
});

test.each([
  ['a manager at the register', { cashierId: 7, cashierRole: 'MANAGER' }, 3],
  ['the signed-in owner', { token: 'k', profileRole: 'OWNER' }, 3],
  [
    'a cashier under the owner’s sign-in',
    { token: 'k', profileRole: 'OWNER', cashierId: 7, cashierRole: 'CASHIER' },
    0,
  ],
  ['an owner’s role left without a token', { profileRole: 'OWNER' }, 0],
])('deleting, restoring and hiding an order by %s', async (_, session, allowed) => {
  const { requests } = scriptAppService();
  if ('token' in session) authStore.setState({ token: session.token });
  setActiveCashierSession(session);
  const { orderManagement: orders } = cashierApi;
  const outcomes = await Promise.allSettled([orders.delete(5), orders.restore(5), orders.hideDeletedFromReports(5)]);
  expect(outcomes.filter(({ status }) => status === 'fulfilled')).toHaveLength(allowed);
  expect(requests).toHaveLength(allowed);
});

test('defaults fill only what the caller left out', async () => {
  const { requests } = scriptAppService();
  await cashierApi.payments.quoteFees({ taxCents: 120, tipCents: undefined });
  await cashierApi.settingsManagement.createDrawer(4, { name: 'Front', status: 'OPEN', storeId: 1 });
  expect(requests.map(({ body }) => body)).toEqual([
    { taxCents: 120, tipCents: 0, discountCents: 0, currency: 'USD' },
    { name: 'Front', status: 'OPEN', storeId: 4, initialCash: 0, currentBalance: 0 },
  ]);
});

test('one business’s card fees are never kept for another', async () => {
  scriptAppService({ 'GET payment-gateway/client/stripe/fee': ({ headers }) => ({ of: headers['tenant-name'] }) });
  const feesFor = (tenantSlug: string) => {
    authStore.setState({ tenantSlug, token: 'k' });
    return cashierApi.payments.getStripeProcessingFee();
  };
  expect(await Promise.all([feesFor('acme'), feesFor('bar')])).toEqual([null, { of: 'bar' }]);
  expect(await feesFor('acme')).toEqual({ of: 'acme' });
});

test('a repeated sale or payment carries the caller’s key, so the service books it once', async () => {
  const { requests } = scriptAppService();
  const { orders } = cashierApi;
  const options = { idempotencyKey: 'pos:1' };
  await orders.saveRunningOrder({}, options);
  await orders.createCashierCheckout({}, options);
  await orders.createPartialManualCardPayment(5, { amount: 4 }, options);
  await orders.markCashPaid(5, { amount: 6 }, options);
  await orders.updateTip(5, 2, options);
  expect(requests.map(({ headers }) => headers['x-idempotency-key'])).toEqual(Array(5).fill('pos:1'));
});

test('fresh categories replace the kept ones', async () => {
  scriptAppService({ 'GET category/getAll/2': inTurn(['old'], ['new'], ['never asked for']) });
  const lists = [];
  for (const fresh of [false, false, true, false]) lists.push(await cashierApi.menu.getCategories(2, fresh));
  expect(lists).toEqual([['old'], ['old'], ['new'], ['new']]);
});

test('a registry that says nothing holds its screen up no longer than staff wait', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  scriptAppService({ 'GET tenant/approved-status/acme': () => new Promise(() => undefined) });
  const asked = expect(tenantRegistryApi.getApprovedStatus('acme')).rejects.toThrow('timed out');
  await vi.advanceTimersByTimeAsync(WAIT_MS.staff);
  await asked;
});

test('the registry gets no session, its reply keeps its envelope, and a local demo never reaches it', async () => {
  const down = new Response(null, { status: 503, statusText: 'Unavailable' });
  const { requests } = scriptAppService({ 'GET tenant/approved-status/a%20b': inTurn(true, new Response(''), down) });
  authStore.setState({ tenantSlug: 'acme', token: 'k' });
  const ask = () => tenantRegistryApi.getApprovedStatus('a b');

  expect([await ask(), await ask()]).toEqual([{ data: true }, undefined]);
  await expect(ask()).rejects.toThrow('Tenant API failed: 503 Unavailable');
  expect(requests[0]?.headers).toEqual({ 'content-type': 'application/json' });

  startLocalDemoSession('restaurant');
  await expect(ask()).rejects.toThrow('The local demo is not available');
  expect(requests).toHaveLength(3);
});
