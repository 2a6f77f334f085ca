import {
  getActiveCashierSession,
  mobileFailureVersion,
  setActiveCashierSession,
  startLocalDemoSession,
} from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { mobileFailureReportQueue } from '../reports';
import { scriptAppService } from '../testing';
import { onboardingRepository, sessionRepository } from '.';

beforeEach(resetCoreState);

const jo = { id: 12, userName: 'jo' };

async function storeWholeSession() {
  await sessionRepository.saveTenantSlug(' acme ');
  await sessionRepository.saveBearerToken('secret-token');
  const ana = { id: 7, firstName: 'Ana', lastName: 'Ruiz', role: 'CASHIER', pin: '870249' };
  await sessionRepository.setActingCashier(ana);
  await sessionRepository.setSelectedStation({ id: 2, stationName: 'Front' });
  await sessionRepository.setActiveDrawer({ id: 5, name: 'Till' });
}

test('a restart finds the session as it was, and no secret is in plain storage', async () => {
  await storeWholeSession();
  const before = getActiveCashierSession();
  expect(before).toMatchObject({ tenantName: 'acme', cashierName: 'Ana Ruiz', stationName: 'Front', drawerId: 5 });
  expect(testDevice.stored.get('selected_cashier_id')).toBe('7');
  expect([...testDevice.stored.values()].join()).not.toMatch(/secret-token|870249/);

  resetCoreState();
  const stored = await sessionRepository.hydrateStoredSession();
  expect(stored).toMatchObject({ token: 'secret-token', actingCashier: { id: 7 }, savedStation: { id: 2 } });
  expect(getActiveCashierSession()).toEqual(before);
});

test('a damaged entry counts as absent, and a local demo sees none of the real entries', async () => {
  await storeWholeSession();
  testDevice.stored.set('acting_cashier', '{"id":');
  await sessionRepository.hydrateStoredSession();
  expect(getActiveCashierSession()).toMatchObject({ cashierId: null, cashierName: null, drawerId: 5 });

  startLocalDemoSession('restaurant');
  expect(await sessionRepository.hydrateStoredSession()).toMatchObject({ token: null, activeDrawer: null });
});

test.each([
  [{ employeeName: 'A. Ruiz', firstName: 'Ana', userRole: 'OWNER' }, 'A. Ruiz', 'OWNER'],
  [{ employeeName: '', firstName: 'Ana', userRole: { userRole: 'MANAGER' } }, 'Ana', 'MANAGER'],
  [{ role: 'CASHIER' }, null, 'CASHIER'],
  [{ userRole: '', role: 'ADMIN' }, null, null],
])('the cashier %j is named %s with the role %s', async (cashier, cashierName, cashierRole) => {
  await sessionRepository.setActingCashier({ id: 7, ...cashier });
  expect(getActiveCashierSession()).toMatchObject({ cashierName, cashierRole });
});

test('what could not be stored never reaches the session', async () => {
  testDevice.hasSecureStore = false;
  await expect(sessionRepository.saveBearerToken('t')).rejects.toThrow('Secure credential storage is unavailable');
  vi.spyOn(device.storage, 'setItem').mockRejectedValueOnce(new Error('Disk full'));
  await expect(sessionRepository.setActingCashier({ id: 7 })).rejects.toThrow('Disk full');
  expect(getActiveCashierSession()).toMatchObject({ bearerToken: null, cashierId: null });
});

test('a sign-out reaches the service with its token and leaves only the choice of store', async () => {
  const service = scriptAppService();
  await storeWholeSession();
  await sessionRepository.setScopedSelectedStoreId(jo, 3);
  await onboardingRepository.completeSetupWizard();

  await Promise.allSettled([sessionRepository.revokeSession(), sessionRepository.clearSession()]);
  expect(service.requests).toMatchObject([{ path: 'auth/logout', headers: { authorization: 'Bearer secret-token' } }]);
  expect([...testDevice.stored.keys()]).toEqual(['selected_store_id:ACME:12:jo']);
  expect(testDevice.secrets.size).toBe(0);
  expect(getActiveCashierSession()).toMatchObject({ tenantName: null, bearerToken: null, cashierId: null });

  expect(await sessionRepository.getScopedSelectedStoreId(jo)).toBeNull();
  await sessionRepository.saveTenantSlug('acme');
  expect(await sessionRepository.getScopedSelectedStoreId(jo)).toBe(3);
  expect(await sessionRepository.getScopedSelectedStoreId({ id: 13 })).toBeNull();
});

test.each<[string, () => Promise<unknown>]>([
  ['a restore', () => sessionRepository.hydrateStoredSession()],
  ['a choice of cashier', () => sessionRepository.setActingCashier({ id: 8 })],
  ['a new token', () => sessionRepository.saveBearerToken('renewed')],
  ['a choice of store', () => sessionRepository.setScopedSelectedStoreId(jo, 3)],
  ['a sign-out', () => sessionRepository.clearSession()],
])('%s of the real register that ends inside a demo leaves the demo alone', async (_, operation) => {
  await storeWholeSession();
  const late = operation();
  startLocalDemoSession('restaurant');
  const demo = setActiveCashierSession({ tenantName: 'demo', bearerToken: 'demo-token', cashierId: 1 });
  await late;
  expect(getActiveCashierSession()).toEqual(demo);
  expect([...testDevice.stored.keys()].join()).not.toContain('brivel_local_demo');
});

test('a slow restore does not undo a sign-out', async () => {
  await storeWholeSession();
  vi.spyOn(device.storage, 'getItem').mockImplementationOnce(async () => {
    await vi.waitFor(() => expect(getActiveCashierSession().bearerToken).toBeNull(), { interval: 1 });
    return 'acme';
  });
  const [stored] = await Promise.all([sessionRepository.hydrateStoredSession(), sessionRepository.clearSession()]);
  expect(stored.token).toBeNull();
  expect(getActiveCashierSession()).toMatchObject({ tenantName: null, bearerToken: null, cashierId: null });
});

test('the profile goes into the session, and a dispensary lists all its employees', async () => {
  const service = scriptAppService({ 'GET user/profile': { id: 12, firstName: 'Jo', userRole: ' OWNER ' } });
  await signInForTest();
  await sessionRepository.fetchProfile();
  expect(getActiveCashierSession()).toMatchObject({ profileId: 12, profileName: 'Jo', profileRole: 'OWNER' });

  await sessionRepository.fetchCashiers(3, 'cannabis');
  await sessionRepository.fetchCashiers(3, 'retail');
  expect(service.sent().slice(1)).toEqual(['GET user/employee?storeId=3', 'GET user/cashier?storeId=3']);
});

test("a sign-out inside a demo keeps the real business's wizards finished", async () => {
  await onboardingRepository.completeOnboardingProfile();
  await onboardingRepository.completeSetupWizard();
  startLocalDemoSession('restaurant');
  await sessionRepository.clearSession();
  expect(await onboardingRepository.getCompletionFlags()).toEqual({ profileComplete: true, setupComplete: true });
});

test("a sign-out that can't remove one entry removes the rest, so that the next business gets its wizards", async () => {
  await storeWholeSession();
  await onboardingRepository.completeOnboardingProfile();
  await onboardingRepository.completeSetupWizard();
  vi.spyOn(device.storage, 'removeItem').mockRejectedValueOnce(new Error('Disk'));
  await expect(sessionRepository.clearSession()).rejects.toThrow('Disk');
  expect([...testDevice.stored.keys()]).toHaveLength(1);
  expect(await onboardingRepository.getCompletionFlags()).toEqual({ profileComplete: false, setupComplete: false });
});

test('a slow sign-out leaves the next sign-in alone', async () => {
  vi.spyOn(onboardingRepository, 'resetCompletionFlags').mockImplementationOnce(storeWholeSession);
  await sessionRepository.clearSession();
  expect(getActiveCashierSession()).toMatchObject({ tenantName: 'acme', bearerToken: 'secret-token', cashierId: 7 });
});

test('reports from before a store was chosen are not left for the next business to send', async () => {
  const report = { tenant: 'acme', source: 'boot', reason: 'FAILED', message: 'x', ...mobileFailureVersion() };
  await mobileFailureReportQueue.enqueue(report);
  await sessionRepository.clearSession();
  expect(await mobileFailureReportQueue.getQueue()).toEqual([]);
});

test.each([null, 'Wi-Fi login', {}])('the reply %j is no profile, and the role stays', async (reply) => {
  scriptAppService({ 'GET user/profile': reply });
  setActiveCashierSession({ profileRole: 'OWNER' });
  await expect(sessionRepository.fetchProfile()).rejects.toThrow('Your profile could not be loaded.');
  expect(getActiveCashierSession().profileRole).toBe('OWNER');
});
