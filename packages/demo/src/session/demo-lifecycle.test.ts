/*
 * Takes demo sessions through start, activation, reset, reading back and exit on a test device.
 * Starting writes the demo to storage; activation then fills the account, the workspace and the
 * cashier session in memory. The cases check that leaving brings the real account back, and that a
 * storage failure or a demo of the other kind does not leave two identities mixed.
 */
import { mobilePlatformAdapter, sessionRepository } from '@brivel/api';
import {
  apiRuntimeConfig,
  authStore,
  getActiveCashierSession,
  getLocalDemoSession,
  isLocalDemoActive,
  workspaceStore,
} from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { activateDemoRuntimeSession } from './enter-demo';
import { normalizeMobileDemoExchange } from './exchange-reply';
import { exitDemoAndRestoreProductionSession } from './exit-demo';
import { resetMobileDemoSession, startLocalMobileDemoSession } from './start-demo';
import { clearDemoSession, DEMO_MOBILE_STORAGE_KEYS, readDemoSession, storeDemoSession } from './stored-demo';
import { exchangeReply } from './testing/exchange-reply';

const remote = normalizeMobileDemoExchange(exchangeReply());

beforeEach(resetCoreState);

test('a local demo is entered, reset, found again after a restart and left for the real account', async () => {
  await signInForTest({ token: 'real' });
  // Station 9 and cashier 5 differ from the demo's 1 and 1, so that the exit shows whose values
  // came back.
  await workspaceStore.selectStation(9);
  await sessionRepository.setActingCashier({ id: 5 });

  const first = await startLocalMobileDemoSession('restaurant');
  // Starting stores the demo but does not switch to it; that takes the activation.
  expect(isLocalDemoActive()).toBe(false);
  activateDemoRuntimeSession(first);
  expect(authStore.getState()).toMatchObject({ tenantSlug: 'local_demo_restaurant', profileRole: 'OWNER', storeId: 1 });
  expect(workspaceStore.getState()).toMatchObject({ selectedStationId: 1, isWorkspaceReady: true });
  expect(getActiveCashierSession()).toMatchObject({ bearerToken: first.auth.accessToken, cashierId: 1, drawerId: 1 });

  const second = await resetMobileDemoSession(first);
  expect(second.localSession?.generation).toBe(2);
  // Acts as the restart: what is in memory goes, what is on the device stays. Reading the stored
  // demo also installs its local session again, before any activation.
  resetCoreState();
  expect(await readDemoSession()).toStrictEqual(second);
  expect(getLocalDemoSession()).toEqual(second.localSession);
  activateDemoRuntimeSession(second);
  await sessionRepository.setActingCashier({ id: 2 });

  await exitDemoAndRestoreProductionSession();
  expect(authStore.getState()).toMatchObject({ token: 'real', tenantSlug: 'acme', profileId: 12 });
  // The station comes back, but the demo's cashier list must not linger, so it is empty and the
  // workspace not ready.
  expect(workspaceStore.getState()).toMatchObject({ selectedStationId: 9, cashiers: [], isWorkspaceReady: false });
  expect(getActiveCashierSession()).toMatchObject({
    bearerToken: 'real',
    cashierId: 5,
    drawerId: null,
    profileId: null,
  });
  expect(await readDemoSession()).toBeNull();
});

test('the demo’s identity does not stay when the real account cannot be read', async () => {
  // Broken JSON in place of the real profile. The exit then ends signed out yet hydrated, instead
  // of keeping the demo's token.
  testDevice.stored.set('brivel_auth_profile', '{');
  activateDemoRuntimeSession(await startLocalMobileDemoSession('cannabis'));
  await exitDemoAndRestoreProductionSession();
  expect(authStore.getState()).toMatchObject({ token: null, isAuthenticated: false, isHydrated: true });
});

test('while a demo is being left no request carries its token, and a refusal leaves the real sign-in alone', async () => {
  await signInForTest({ token: 'real' });
  activateDemoRuntimeSession(await startLocalMobileDemoSession('restaurant'));

  // Not awaited yet, so that the next two calls fall in the middle of the exit. The session they
  // see is empty, and a refusal of it must not sign the real account out.
  const exit = exitDemoAndRestoreProductionSession();
  const lateRequest = mobilePlatformAdapter.getSession();
  mobilePlatformAdapter.onUnauthorized(lateRequest);
  await exit;
  expect(lateRequest).toMatchObject({ tenantName: '', bearerToken: '' });
  expect([authStore.getState().token, testDevice.secrets.get('brivel_auth_token')]).toEqual(['real', 'real']);
});

test('a demo that cannot be removed from storage keeps its identity, so that the app can stay in it', async () => {
  activateDemoRuntimeSession(await startLocalMobileDemoSession('restaurant'));
  const identity = () => [authStore.getState(), workspaceStore.getState(), getActiveCashierSession()];
  const before = identity();
  vi.spyOn(device.storage, 'removeItem').mockRejectedValue(new Error('disk'));
  await expect(exitDemoAndRestoreProductionSession()).rejects.toThrow('disk');
  expect(identity()).toEqual(before);
});

test('a demo does not go on under the login that came before it', async () => {
  await signInForTest();
  activateDemoRuntimeSession(await startLocalMobileDemoSession('restaurant'));
  expect(mobilePlatformAdapter.getSession().loginIdentity).toBeNull();
});

test('a business switch that could not be stored leaves the running demo stored whole', async () => {
  const running = await startLocalMobileDemoSession('restaurant');
  // The first demo is stored by now, so the failure hits the second one alone.
  vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('disk full'));
  await expect(startLocalMobileDemoSession('cannabis')).rejects.toThrow('disk full');
  expect(await readDemoSession()).toStrictEqual(running);
});

test('clearing also removes a demo that is still being stored', async () => {
  // Both start without waiting: a clearing that did not come after the write would leave entries
  // behind.
  await Promise.all([storeDemoSession(remote), clearDemoSession()]);
  expect([testDevice.stored.size, testDevice.secrets.size]).toEqual([0, 0]);
});

test('a demo of one kind replaces the other whole, or not at all', async () => {
  const local = await startLocalMobileDemoSession('restaurant');
  activateDemoRuntimeSession(local);
  // `activateDemoApiRuntime` throws before the local session is cleared or the identity replaced,
  // so the running demo survives.
  expect(() => activateDemoRuntimeSession(remote)).toThrow('isolated demo service');
  expect([isLocalDemoActive(), authStore.getState().token]).toEqual([true, local.auth.accessToken]);

  testDevice.buildConfig.DEMO_SERVICE_URL = 'https://demo.test/';
  activateDemoRuntimeSession(remote);
  expect([isLocalDemoActive(), apiRuntimeConfig.baseUrl]).toEqual([false, 'https://demo.test/']);
  expect(authStore.getState().profileRole).toBe('ADMIN');
  activateDemoRuntimeSession(local);
  expect(apiRuntimeConfig.baseUrl).toBe(apiRuntimeConfig.productionBaseUrl);
});

test('an expired demo is deleted, a damaged one only ignored', async () => {
  await storeDemoSession(remote);
  // Damages one entry alone; the two entries in plain storage still have to be there afterwards.
  testDevice.stored.set(DEMO_MOBILE_STORAGE_KEYS.workspace, '{');
  expect([await readDemoSession(), testDevice.stored.size]).toEqual([null, 2]);

  // Expiring now counts as expired already. Unlike with the damaged demo, the entries and the
  // secrets have to go.
  await storeDemoSession({ ...remote, expiresAt: Date.now() });
  expect([await readDemoSession(), testDevice.stored.size, testDevice.secrets.size]).toEqual([null, 0, 0]);
});

test('without a secure store the credentials stay in memory', async () => {
  testDevice.hasSecureStore = false;
  await storeDemoSession(remote);
  expect(await readDemoSession()).toEqual(remote);
  // Searches everything that reached plain storage, which must not hold the credential.
  expect([...testDevice.stored.values()].join()).not.toContain('remote-secret');
});
