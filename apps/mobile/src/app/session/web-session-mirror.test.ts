/*
 * Checks how the session of the web register is copied into the app's own account. The cases cover
 * when a copied session counts as the same login, that steps run one after another, that a demo is
 * untouched, and what the native register finds when it takes over. The last test joins the mirror
 * to the notice about unsent sales, with the account store as the link between them.
 */
import { sessionRepository } from '@brivel/api';
import { scriptAppService, settle } from '@brivel/api/testing';
import {
  authStore,
  connectivityStore,
  demoOfflineRuntimeScope,
  getActiveCashierSession,
  restoreLeftRegister,
  setActiveCashierSession,
  setActiveOfflineRuntimeScope,
} from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { acceptOfflineCash } from '@brivel/offline';
import {
  answeringDialogs,
  CASH_RECEIVED,
  cashRequest,
  ENABLE_OFFLINE,
  openPreparedRegister,
} from '@brivel/offline/testing';
import { toastMessage } from '@brivel/ui/messages';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { tellNextPersonOfUnsentSales } from './unsent-sales';
import { createWebSessionMirror } from './web-session-mirror';

const SESSION = { tenantSlug: ' acme ', token: 'a', loginIdentity: 'web-1', profileId: 12, selectedStoreId: 3 };

beforeEach(resetCoreState);

// The third column says whether the second copy counts as the same login, the fourth which cashier
// is left. A new token needs the sign-in's name to be recognised, while an unchanged token is
// enough by itself. The same name doesn't help when the person or the tenant differs.
test.each([
  ['a renewed token', { token: 'b' }, true, 2],
  ['the same token without a sign-in’s name', { loginIdentity: undefined }, true, 2],
  ['a new token without a sign-in’s name', { token: 'b', loginIdentity: undefined }, false, null],
  ['another sign-in', { loginIdentity: 'web-2' }, false, null],
  ['another person', { profileId: 13 }, false, null],
  ['another tenant', { tenantSlug: 'other' }, false, null],
])('%s: keeps the login %j', async (_, change, keepsLogin, cashierId) => {
  const { mirrorWebSession } = createWebSessionMirror();
  // Only this first copy has a business type. The second lacks it, so 'restaurant' can survive
  // only by being kept with the login.
  await mirrorWebSession({ ...SESSION, businessType: 'restaurant' });
  setActiveCashierSession({ cashierId: 2 });
  const { loginIdentity } = authStore.getState();

  await mirrorWebSession({ ...SESSION, ...change });
  const account = authStore.getState();
  expect(account.loginIdentity === loginIdentity).toBe(keepsLogin);
  expect(account).toMatchObject({ storeId: 3, businessType: keepsLogin ? 'restaurant' : null });
  // Cashier 2 stays only with the same login, but the bearer token must follow the account in
  // either case.
  expect(getActiveCashierSession()).toMatchObject({ cashierId, bearerToken: account.token });
});

test('steps keep their order, also after one that failed', async () => {
  const service = scriptAppService({ 'POST auth/logout': {} });
  const { mirrorWebSession, clearMirroredWebSession } = createWebSessionMirror();
  vi.spyOn(authStore, 'setAuth').mockRejectedValueOnce(new Error('Disk full'));
  // All three steps are started without waiting. The first fails on the mocked write, the second
  // signs in and the third signs out, so a signed-out account at the end shows that the clearing
  // ran last.
  const steps = [mirrorWebSession(SESSION), mirrorWebSession(SESSION), clearMirroredWebSession()];
  expect((await Promise.allSettled(steps)).map(({ status }) => status)).toEqual(['rejected', 'fulfilled', 'fulfilled']);
  expect(service.sent()).toEqual(['POST auth/logout']);
  expect(authStore.getState().isAuthenticated).toBe(false);
});

test('a demo’s account is left alone', async () => {
  setActiveOfflineRuntimeScope(demoOfflineRuntimeScope('demo-1', 1));
  // The call resolves without an error, but no token may reach the account while a demo's scope is
  // active.
  await createWebSessionMirror().mirrorWebSession(SESSION);
  expect(authStore.getState().token).toBeNull();
});

test.each([
  [true, null],
  [false, 5],
])('the offline register opens, connected %j, at station %j', async (isConnected, stationId) => {
  await signInForTest();
  await sessionRepository.setSelectedStation({ id: 5 });
  // The expiry leaves a register that a later sign-in could restore, which the last expectation
  // asks for.
  await authStore.clearAuth({ hasExpired: true });
  await signInForTest();
  setActiveCashierSession({ stationId: 5 });
  connectivityStore.setNetworkConnected(isConnected);
  await createWebSessionMirror().prepareNativeRecoveryWorkspace();
  // Connected, the station is dropped and the left register can't be restored. Offline, station 5
  // stays and the restore succeeds.
  expect(getActiveCashierSession().stationId).toBe(stationId);
  // Nor does the one come back that was open when the session expired.
  expect(await restoreLeftRegister(authStore.getState())).toBe(!isConnected);
});

// Each function runs before every sign-in, so the notice must work with no gap between two people,
// after a sign-out and after an expiry. In the latter two the account is empty for a while, and
// the previous person must still be remembered.
test.each([
  ['at once', () => undefined],
  ['after a sign-out', ({ clearMirroredWebSession }) => clearMirroredWebSession()],
  ['after an expiry', () => authStore.clearAuth({ hasExpired: true })],
] satisfies [string, (mirror: ReturnType<typeof createWebSessionMirror>) => unknown][])(
  'whoever takes over the page %s hears whose sign-in the offline sales wait for',
  async (_, end) => {
    await openPreparedRegister({ script: { 'POST auth/logout': {} } });
    const told = vi.spyOn(toastMessage, 'warningToastWith10Seconds');
    onTestFinished(tellNextPersonOfUnsentSales());
    const mirror = createWebSessionMirror();
    // Gives the number of messages shown so far in the test, not just those of this sign-in. The
    // settling lets the ledger be read before they are counted.
    async function signIn(profileId: number, loginIdentity: string): Promise<number> {
      await end(mirror);
      await mirror.mirrorWebSession({ ...SESSION, profileId, profileName: `Person ${profileId}`, loginIdentity });
      await settle();
      return told.mock.calls.length;
    }

    expect([await signIn(13, 'web-1'), await signIn(12, 'web-2')]).toEqual([0, 0]);
    // The changes of login have reset the cashier session, so it is filled again for the sale,
    // which then belongs to person 12.
    setActiveCashierSession({ cashierId: 7, stationId: 2, drawerId: 4 });
    await answeringDialogs(acceptOfflineCash(cashRequest('pos:1')), ENABLE_OFFLINE, CASH_RECEIVED);
    // Person 12 returning under a new sign-in name is no change of person, so the count stays 0.
    // Person 13 then raises it to 1, and the message names person 12, whose sale is waiting.
    expect([await signIn(12, 'web-3'), await signIn(13, 'web-4')]).toEqual([0, 1]);
    expect(told).toHaveBeenCalledWith(expect.stringContaining('once Person 12 signs in here again'));
  },
);
