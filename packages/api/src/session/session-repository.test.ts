import {
  authStore,
  getActiveCashierSession,
  setActiveCashierSession,
  startLocalDemoSession,
  workspaceStore,
} from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { scriptAppService } from '../testing';
import { onboardingRepository, sessionRepository } from '.';

beforeEach(resetCoreState);

const jo = { id: 12, userName: 'jo' };

async function storeWholeSession() {
  await authStore.setAuth('secret-token', 'acme');
  const ana = { id: 7, firstName: 'Ana', lastName: 'Ruiz', role: 'CASHIER', pin: '870249' };
  await sessionRepository.setActingCashier(ana);
  await sessionRepository.setSelectedStation({ id: 2, stationName: 'Front' });
  await sessionRepository.setActiveDrawer({ id: 5, name: 'Till' });
}

async function restart() {
  resetCoreState();
  await authStore.hydrate();
  await workspaceStore.hydrateWorkspace();
  return sessionRepository.hydrateStoredSession();
}

test('a restart finds the session as it was, and no secret is in plain storage', async () => {
  await storeWholeSession();
  const before = getActiveCashierSession();
  expect(before).toMatchObject({ tenantName: 'acme', cashierName: 'Ana Ruiz', stationName: 'Front', drawerId: 5 });
  expect(testDevice.stored.get('selected_cashier_id')).toBe('7');
  expect([...testDevice.stored.values()].join()).not.toMatch(/secret-token|870249/);

  const stored = await restart();
  expect(stored).toMatchObject({ token: 'secret-token', actingCashier: { id: 7 }, savedStation: { id: 2 } });
  expect(getActiveCashierSession()).toEqual(before);
});

test('a damaged entry counts as absent, and a local demo sees none of the real entries', async () => {
  await storeWholeSession();
  testDevice.stored.set('acting_cashier', '{"id":');
  await sessionRepository.hydrateStoredSession();
  expect(getActiveCashierSession()).toMatchObject({ cashierId: null, cashierName: null, drawerId: 5 });

  startLocalDemoSession('restaurant');
  expect(await sessionRepository.hydrateStoredSession()).toMatchObject({ activeDrawer: null });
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
  vi.spyOn(device.storage, 'setItem').mockRejectedValueOnce(new Error('Disk full'));
  await expect(sessionRepository.setActingCashier({ id: 7 })).rejects.toThrow('Disk full');
  expect(getActiveCashierSession()).toMatchObject({ cashierId: null });
});

test('each person finds their own choice of store again', async () => {
  await storeWholeSession();
  await sessionRepository.setScopedSelectedStoreId(jo, 3);
  await authStore.clearAuth();
  expect([...testDevice.stored.keys()]).toEqual(['selected_store_id:ACME:12:jo']);
  expect(await sessionRepository.getScopedSelectedStoreId(jo)).toBeNull();

  await sessionRepository.saveTenantSlug(' acme ');
  await sessionRepository.saveBearerToken('next');
  expect(authStore.getState()).toMatchObject({ tenantSlug: 'acme', token: 'next' });
  expect(await sessionRepository.getScopedSelectedStoreId(jo)).toBe(3);
  expect(await sessionRepository.getScopedSelectedStoreId({ id: 13 })).toBeNull();
});

test('a register that was cleared stays so after a restart, until the next sign-in', async () => {
  await storeWholeSession();
  await sessionRepository.clearSession();
  await sessionRepository.saveTenantSlug('other');
  const cleared = { tenantName: 'other', bearerToken: null, cashierId: null };
  expect(getActiveCashierSession()).toMatchObject(cleared);
  expect(await restart()).toMatchObject({ token: null });
  expect(getActiveCashierSession()).toMatchObject(cleared);
  expect(authStore.getState()).toMatchObject({ tenantSlug: 'acme', isAuthenticated: true });

  await authStore.setAuth('next', 'other');
  expect(await restart()).toMatchObject({ token: 'next', actingCashier: null });
});

test.each([
  ['its own token beside them', 'secret-token', null, 7],
  ['an older one and its own business', 'older', 'ACME', 7],
  ["another business's", 'older', 'other', null],
  ["an unknown business's", 'older', null, null],
])('entries of an earlier version, with %s', async (_, token, tenant, cashierId) => {
  await storeWholeSession();
  testDevice.secrets.set('token', token);
  if (tenant) testDevice.stored.set('tenant', tenant);
  await restart();
  expect(getActiveCashierSession()).toMatchObject({ bearerToken: 'secret-token', cashierId });
  await authStore.setAuth('renewed', 'acme', { preserveLogin: true });
  await restart();
  expect(getActiveCashierSession()).toMatchObject({ bearerToken: 'renewed', cashierId });
});

test.each([
  ['neither station nor drawer', {}, [2, 5]],
  ['a handheld station, which has no drawer', { saved_station: '{"id":3}' }, [3, null]],
  ['neither, while its workspace is closed', { brivel_ws_ready: 'false' }, [null, null]],
])('an open register of an earlier version whose session has %s', async (_, entries, [stationId, drawerId]) => {
  await authStore.setAuth('secret-token', 'acme');
  const workspace = { brivel_ws_cashier: '7', brivel_ws_station: '2', brivel_ws_drawer: '5' };
  for (const [name, value] of Object.entries({ ...workspace, ...entries })) testDevice.stored.set(name, value);
  await restart();
  expect(getActiveCashierSession()).toMatchObject({ stationId, drawerId });
});

test('a register that opened because the line was lost during its first start has its station and drawer', async () => {
  await authStore.setAuth('secret-token', 'acme');
  workspaceStore.setState({ selectedStationId: 2, selectedDrawerId: 5, isWorkspaceReady: true });
  await sessionRepository.hydrateStoredSession();
  expect(getActiveCashierSession()).toMatchObject({ stationId: 2, drawerId: 5 });
});

test.each<[string, () => Promise<unknown>]>([
  ['a restore', () => sessionRepository.hydrateStoredSession()],
  ['a choice of cashier', () => sessionRepository.setActingCashier({ id: 8 })],
  ['a choice of store', () => sessionRepository.setScopedSelectedStoreId(jo, 3)],
  ['a sign-out', () => sessionRepository.clearSession()],
])('%s of the real register that ends inside a demo leaves the demo alone', async (_, operation) => {
  await storeWholeSession();
  const late = operation();
  startLocalDemoSession('restaurant');
  const demo = setActiveCashierSession({ cashierId: 1 });
  await late;
  expect(getActiveCashierSession()).toEqual(demo);
  expect([...testDevice.stored.keys()].join()).not.toContain('brivel_local_demo');
});

test('a slow restore does not bring one sign-in the cashier of another', async () => {
  await storeWholeSession();
  const restored = sessionRepository.hydrateStoredSession();
  await authStore.setAuth('next', 'acme');
  expect(await restored).toMatchObject({ token: null, actingCashier: null });
  expect(getActiveCashierSession()).toMatchObject({ bearerToken: 'next', cashierId: null });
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

test.each([null, 'Wi-Fi login', {}])('the reply %j is no profile, and the role stays', async (reply) => {
  scriptAppService({ 'GET user/profile': reply });
  setActiveCashierSession({ profileRole: 'OWNER' });
  await expect(sessionRepository.fetchProfile()).rejects.toThrow('Your profile could not be loaded.');
  expect(getActiveCashierSession().profileRole).toBe('OWNER');
});
