import { mobilePlatformAdapter, sessionRepository, WAIT_MS } from '@brivel/api';
import { heldReply, scriptAppService, settle, shown } from '@brivel/api/testing';
import {
  apiRuntimeConfig,
  authStore,
  connectivityStore,
  getActiveCashierSession,
  getActiveOfflineRuntimeScope,
  isLocalDemoActive,
  sessionStorageKey,
  workspaceStore,
} from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import {
  DEMO_MOBILE_STORAGE_KEYS,
  exchangeDemoToken,
  requestDemoSessionActivation,
  startLocalMobileDemoSession,
  type MobileDemoSession,
} from '@brivel/demo';
import { device, type Fetch } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { offlineOrderQueue, syncProcessor } from '@brivel/offline';
import { resetOfflineState } from '@brivel/offline/testing';
import { loadRestaurantPosDraft } from '@brivel/register';
import { showToast } from '@brivel/ui';
import { beforeEach, expect, test, vi } from 'vitest';
import { clearMobileSession } from '../session';
import { scopeOf } from './owner-switch';
import { createRootFlow, type RootFlow } from './root-flow';

// The room of the screens can't be loaded without a DOM.
vi.mock('@brivel/ui', () => ({ showToast: vi.fn() }));

const DEMO_SERVICE = 'https://demo.brivel.test/app/v2/';

async function remoteDemo(): Promise<MobileDemoSession> {
  testDevice.buildConfig.DEMO_SERVICE_URL = DEMO_SERVICE;
  const ids = { storeId: 21, cashierId: 22, stationId: 23, drawerId: 24 };
  const facts = { sessionId: 'r1', businessType: 'cannabis', issuedAt: 1, expiresAt: 4e12 };
  return exchangeDemoToken('once', async () => Response.json({ ...ids, ...facts, tenant: 'd', accessToken: 'remote' }));
}

function launch() {
  resetCoreState();
  return shown(createRootFlow());
}

function performPending(flow: RootFlow): Promise<void> {
  const { pendingSwitch, bootReady } = flow.getState();
  if (!pendingSwitch || bootReady) throw new Error('No switch has taken the screens down.');
  return flow.performSwitch(pendingSwitch);
}

function enter(flow: RootFlow, session: MobileDemoSession): Promise<void> {
  requestDemoSessionActivation(session);
  return performPending(flow);
}

function exit(flow: RootFlow): Promise<void> {
  flow.exitDemo();
  return performPending(flow);
}

/** What is shown, who is signed in, where data is stored and who answers must all agree. */
function expectOwner(flow: RootFlow, demo: MobileDemoSession | null): void {
  expect(flow.getState()).toMatchObject({ bootReady: true, pendingSwitch: null, demoSession: demo });
  expect(authStore.getState().token).toBe(demo?.auth.accessToken ?? 'test-token');
  expect(getActiveCashierSession().cashierId).toBe(demo?.workspace.cashierId ?? 5);
  expect(workspaceStore.getState().selectedDrawerId).toBe(demo?.workspace.drawerId ?? 7);
  expect(getActiveOfflineRuntimeScope().key).toBe(scopeOf(demo).key);
  expect(isLocalDemoActive()).toBe(demo?.runtime === 'local');
  expect(apiRuntimeConfig.baseUrl === DEMO_SERVICE).toBe(demo !== null && demo.runtime !== 'local');
}

function expectFailureToast(text2: string): void {
  expect(vi.mocked(showToast).mock.calls).toEqual([[{ type: 'error', text1: 'Demo session error', text2 }]]);
}

beforeEach(async () => {
  vi.mocked(showToast).mockClear();
  resetCoreState();
  await signInForTest();
  await sessionRepository.setActingCashier({ id: 5 });
  await workspaceStore.selectDrawer(7);
});

test('start-up brings the register back before any screen is shown', async () => {
  resetCoreState();
  const flow = createRootFlow();
  const deviceIdWhenReady = new Promise((resolve) =>
    flow.subscribe(({ bootReady }) => bootReady && resolve(getActiveCashierSession().deviceId)),
  );
  await shown(flow);
  expectOwner(flow, null);
  expect(await deviceIdWhenReady).toMatch(/^android-/);
  expect(flow.getState().i18n).not.toBeNull();
});

test.each([
  ['local', () => startLocalMobileDemoSession('restaurant')],
  ['remote', remoteDemo],
])('a %s demo outlasts a restart, and leaving it gives the real register back', async (_, startDemo) => {
  const first = await launch();
  const realCache = first.getState().queryClient;
  realCache.setQueryData(['orders'], ['a real order']);
  const session = await startDemo();
  await enter(first, session);
  expectOwner(first, session);
  expect(first.getState().queryClient).not.toBe(realCache);
  expect(realCache.getQueryData(['orders'])).toBeUndefined();
  first.leave();

  const second = await launch();
  expectOwner(second, session);
  await exit(second);
  expectOwner(second, null);
  second.leave();
  expectOwner(await launch(), null);
});

test('a ticket that was open in a local demo outlasts a restart, but not its order, which is gone', async () => {
  const flow = await launch();
  const demo = await startLocalMobileDemoSession('restaurant');
  await enter(flow, demo);
  const tenantSlug = demo.auth.tenantName;
  const ticket = { version: 1, tenantSlug, storeId: 1, cart: [], latestOrderId: 1275 };
  const key = sessionStorageKey(`brivel_restaurant_pos_draft:v1:${tenantSlug}:1`);
  await device.storage.setItem(key, JSON.stringify(ticket));
  flow.leave();
  await launch();
  expect(await loadRestaurantPosDraft(tenantSlug, 1)).toMatchObject({ cart: [], latestOrderId: null });
});

test('a request during the start of a remote demo does not cost the real account its token', async () => {
  const session = await remoteDemo();
  const demoService = vi.fn<Fetch>(async () => new Response(null, { status: 401 }));
  testDevice.fetch = demoService;
  // The device id is written after the account has been loaded, and before the demo is entered.
  const held = heldReply();
  vi.spyOn(device.storage, 'setItem').mockImplementationOnce(() => held.reply().then(() => undefined));
  const flow = await launch();

  await expect(sessionRepository.fetchProfile()).rejects.toThrow();
  expect(demoService.mock.calls.map(([, init]) => new Headers(init?.headers).get('authorization'))).toEqual([null]);
  await held.release();
  expectOwner(flow, session);
  await exit(flow);
  expectOwner(flow, null);
});

test('kept replies outlast a renewed token, but not a sign-out', async () => {
  const { queryClient } = (await launch()).getState();
  queryClient.setQueryData(['orders'], ['an order']);
  await authStore.setAuth('renewed', 'acme', { preserveLogin: true });
  expect(queryClient.getQueryData(['orders'])).toEqual(['an order']);
  await authStore.clearAuth();
  expect(queryClient.getQueryData(['orders'])).toBeUndefined();
  expect(workspaceStore.getState().selectedDrawerId).toBeNull();

  await authStore.setAuth('before-a-store', 'bistro');
  queryClient.setQueryData(['stores'], ['a store']);
  await authStore.clearAuth();
  expect(queryClient.getQueryData(['stores'])).toBeUndefined();
});

test.each(['at the start', 'after a demo'])(
  'a token that is lost %s takes business and register with it',
  async (when) => {
    if (when === 'after a demo') await startLocalMobileDemoSession('restaurant');
    testDevice.secrets.clear();
    const flow = await launch();
    if (when === 'after a demo') await exit(flow);
    expect(workspaceStore.getState().selectedDrawerId).toBeNull();
    expect(getActiveCashierSession().cashierId).toBeNull();
    expect([...testDevice.stored.keys()]).not.toContain('acting_cashier');

    await sessionRepository.saveTenantSlug('next');
    expect(mobilePlatformAdapter.getSession().tenantName).toBe('next');
  },
);

test.each([
  ['local', () => startLocalMobileDemoSession('restaurant')],
  ['remote', remoteDemo],
])('signing out of a %s demo leaves it, and costs the real account nothing', async (_, startDemo) => {
  await startDemo();
  const flow = await launch();
  await clearMobileSession();
  await performPending(flow);
  expectOwner(flow, null);
  expect(testDevice.cookieClearings).toBe(0);
});

test('a local demo starts connected, though the real service was out of reach', async () => {
  const flow = await launch();
  connectivityStore.setServerReachable(false);
  await enter(flow, await startLocalMobileDemoSession('cannabis'));
  expect(connectivityStore.isConnected()).toBe(true);
});

test('a stored remote demo is dropped by a build without a demo service', async () => {
  await remoteDemo();
  testDevice.buildConfig.DEMO_SERVICE_URL = '';
  expectOwner(await launch(), null);
  expect(testDevice.stored.has(DEMO_MOBILE_STORAGE_KEYS.session)).toBe(false);
});

test('a start-up that fails leaves no local demo answering the real account', async () => {
  await startLocalMobileDemoSession('restaurant');
  vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('The disk is full.'));
  expectOwner(await launch(), null);
  expectFailureToast('The disk is full.');
});

test.each([
  ['the real business', async () => null],
  ['the running demo', () => startLocalMobileDemoSession('restaurant')],
])('a failed entry goes back to %s', async (_, startEarlier) => {
  const earlier = await startEarlier();
  const flow = await launch();
  const session = await remoteDemo();
  testDevice.buildConfig.DEMO_SERVICE_URL = '';
  await enter(flow, session);
  expectOwner(flow, earlier);
  expectFailureToast('This app build does not have an isolated demo service configured.');
});

test('an exit that fails before the account is restored stays in the demo', async () => {
  const session = await startLocalMobileDemoSession('restaurant');
  const flow = await launch();
  vi.spyOn(device.storage, 'removeItem').mockRejectedValueOnce('busy');
  await exit(flow);
  expectOwner(flow, session);
  expectFailureToast('Unable to switch demo sessions.');
});

test('an exit that fails after the account is restored is finished', async () => {
  await startLocalMobileDemoSession('restaurant');
  const flow = await launch();
  vi.spyOn(sessionRepository, 'hydrateStoredSession').mockRejectedValueOnce(new Error('Unreadable.'));
  await exit(flow);
  expect(flow.getState()).toMatchObject({ bootReady: true, demoSession: null });
  expect(authStore.getState().token).toBe('test-token');
  expect(getActiveOfflineRuntimeScope().key).toMatch(/^production:\[/);
  expectFailureToast('Unreadable.');
});

test('an overtaken switch shows nothing, and the newer one runs after it', async () => {
  await startLocalMobileDemoSession('restaurant');
  const flow = await launch();
  const next = await startLocalMobileDemoSession('cannabis');
  const held = heldReply();
  vi.spyOn(device.storage, 'removeItem').mockImplementationOnce(() => held.reply().then(() => undefined));
  const shownOwners: unknown[] = [];
  flow.subscribe(({ bootReady, demoSession }) => bootReady && shownOwners.push(demoSession));

  void exit(flow);
  await settle();
  void enter(flow, next);
  await settle();
  await held.release();
  expectOwner(flow, next);
  expect(shownOwners).toEqual([next]);
});

test('a reset enters a new session of the same business', async () => {
  const session = await startLocalMobileDemoSession('cannabis');
  const flow = await launch();
  await flow.resetDemo(session);
  await performPending(flow);
  const { demoSession } = flow.getState();
  expect(demoSession?.businessType).toBe('cannabis');
  expect(demoSession?.sessionId).not.toBe(session.sessionId);
  expectOwner(flow, demoSession);
});

test('a demo is entered only once the ticket that is on its way has been recorded', async () => {
  await resetOfflineState();
  const flow = await launch();
  const saving = heldReply();
  scriptAppService({ 'POST order/kiosk/save': saving.reply });
  await offlineOrderQueue.saveOrderOffline({ storeId: 3 }, 'save');
  const pass = syncProcessor.startSync();
  await settle();

  const entered = enter(flow, await remoteDemo());
  await settle();
  expect(authStore.getState().token).toBe('test-token');
  await saving.release({ id: 812 });
  await entered;
  expect([await pass, authStore.getState().token]).toEqual([{ processed: 1, failed: 0 }, 'remote']);
});

test('a send that nothing answers keeps nobody from a demo for long, and its ticket is still there afterwards', async () => {
  await resetOfflineState();
  const flow = await launch();
  scriptAppService({ 'POST order/kiosk/save': () => new Promise(() => {}) });
  await offlineOrderQueue.saveOrderOffline({ storeId: 3 }, 'save');
  void syncProcessor.startSync();
  await settle();

  vi.useFakeTimers();
  const session = await remoteDemo();
  void enter(flow, session);
  await vi.advanceTimersByTimeAsync(WAIT_MS.staff);
  expectOwner(flow, session);
  void exit(flow);
  await vi.advanceTimersByTimeAsync(WAIT_MS.staff);
  expectOwner(flow, null);
  expect(await offlineOrderQueue.getQueue()).toMatchObject([{ type: 'ORDER_SAVE', status: 'syncing' }]);
});
