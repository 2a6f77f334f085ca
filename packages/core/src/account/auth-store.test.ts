/*
 * Checks the signed-in account against the test device's plain storage and secure store, across
 * restarts, failing storage and demos. A restart is imitated by clearing the state in memory and
 * hydrating from what the device still holds. Several tests leave calls unawaited on purpose,
 * because the order in which overlapping sign-ins, sign-outs and hydrations take effect is what
 * they check.
 */
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { authStore, clearLegacySessionStorage, getStoredValue, setStoredValue } from '.';
import { startLocalDemoSession } from '../local-demo';
import { demoOfflineRuntimeScope, setActiveOfflineRuntimeScope } from '../owner-scope';
import { workspaceStore } from '../register';
import { resetCoreState, signInForTest } from '../testing';
import { buildLegacyIdentityKey, selectedStoreStorageKey } from './stored-values';

beforeEach(resetCoreState);

/**
 * Relies on `resetCoreState` leaving the device's entries alone; only the state in memory starts
 * afresh.
 */
async function restart() {
  resetCoreState();
  await authStore.hydrate();
  return authStore.getState();
}

/**
 * Only the named operations reject, so a test can let a removal fail while the overwrite that
 * replaces it still works.
 */
function failSecrets(...operations: ('setItem' | 'removeItem')[]) {
  const { secrets } = device;
  if (!secrets) throw new Error('The test device has no secure store.');
  for (const operation of operations) vi.spyOn(secrets, operation).mockRejectedValue(new Error('keystore'));
}

test('the account survives a renewed token and a restart, and its token is never in plain storage', async () => {
  await signInForTest({ token: 'first-secret' });
  const { loginIdentity } = authStore.getState();
  await authStore.setAuth('second-secret', 'acme', { preserveLogin: true });
  expect(authStore.getState().loginIdentity).toBe(loginIdentity);

  const account = await restart();
  expect(account).toMatchObject({
    token: 'second-secret',
    tenantSlug: 'acme',
    profileId: 12,
    storeId: 3,
    isAuthenticated: true,
  });
  // The identity outlives a renewed token but not a start: `hydrate` makes a new one.
  expect(account.loginIdentity).not.toBe(loginIdentity);
  // Both tokens contain "secret", so either of them in any plain entry would show up here.
  expect([...testDevice.stored.values()].join()).not.toContain('secret');
});

test('another tenant never inherits the profile', async () => {
  await signInForTest();
  // `preserveLogin` counts only for the tenant already held, so this is a full sign-in, which
  // removes the stored profile.
  await authStore.setAuth('other', 'globex', { preserveLogin: true });
  expect(authStore.getState()).toMatchObject({ profileId: null, profileRole: null, storeId: null });
  expect(testDevice.stored.has('brivel_auth_profile')).toBe(false);
});

// A profile that doesn't match the stored token or tenant is dropped while the sign-in stays; one
// that can't be parsed leaves nobody signed in.
test.each([
  ['another token', () => testDevice.secrets.set('brivel_auth_token', 'other'), true],
  ['another tenant', () => testDevice.stored.set('brivel_auth_tenant', 'globex'), true],
  ['a damaged profile', () => testDevice.stored.set('brivel_auth_profile', '{'), false],
])('with %s the stored profile is not applied', async (_, tamper, isAuthenticated) => {
  await signInForTest();
  tamper();
  expect(await restart()).toMatchObject({ isAuthenticated, isHydrated: true, profileId: null, profileRole: null });
});

test('a token of an earlier version moves into the secure store', async () => {
  testDevice.stored.set('brivel_auth_token', 'old');
  testDevice.stored.set('brivel_auth_tenant', 'acme');
  // The secure store is empty, so the token is taken from plain storage, written to the secure
  // store and then removed from its old place.
  expect((await restart()).token).toBe('old');
  expect(testDevice.secrets.get('brivel_auth_token')).toBe('old');
  expect([...testDevice.stored.keys()]).toEqual(['brivel_auth_tenant']);
});

test('a sign-out removes what a slow sign-in before it writes', async () => {
  // The real function is taken before the spy replaces it, or the mock would call itself.
  const write = device.storage.setItem;
  vi.spyOn(device.storage, 'setItem').mockImplementation(async (key, value) => {
    await new Promise((resolve) => setTimeout(resolve, 5));
    await write(key, value);
  });
  // Each write takes 5 ms. If the calls didn't queue, the removals would finish first and the late
  // writes would leave the account behind.
  await Promise.all([authStore.setAuth('token', 'acme'), authStore.setStoreId(3), authStore.clearAuth()]);
  expect([testDevice.stored.size, testDevice.secrets.size]).toEqual([0, 0]);
});

test("what a sign-out couldn't remove is gone before the next person's token is stored", async () => {
  await signInForTest();
  await workspaceStore.selectCashier(5);
  await setStoredValue('acting_cashier', '{"id":5}');
  const removals = vi.spyOn(device.storage, 'removeItem').mockRejectedValue(new Error('Disk'));
  await expect(authStore.clearAuth()).rejects.toThrow('Disk');
  // Clearing the previous person's entries comes before writing the token, so its failure stops
  // the sign-in with no token stored.
  await expect(authStore.setAuth('next', 'acme')).rejects.toThrow('Disk');
  expect((await restart()).isAuthenticated).toBe(false);

  removals.mockRestore();
  await authStore.setAuth('next', 'acme');
  expect([...testDevice.stored.keys()]).toEqual(['brivel_auth_tenant']);
});

test('a hydration under way does not undo a sign-out', async () => {
  await signInForTest();
  // `clearAuth` raises the generation while the hydration is still reading, so the hydration drops
  // its result.
  await Promise.all([authStore.hydrate(), authStore.clearAuth()]);
  expect(authStore.getState().token).toBeNull();
});

test('a hydration under way does not bring the real account into a demo', async () => {
  await signInForTest();
  const hydrated = authStore.hydrate();
  // `setState` doesn't raise the generation; the changed scope is what makes the hydration discard
  // the real account.
  setActiveOfflineRuntimeScope(demoOfflineRuntimeScope('remote-1', 1));
  authStore.setState({ token: 'demo' });
  await hydrated;
  expect(authStore.getState().token).toBe('demo');
});

test('a sign-in fails without a working secure store, leaves nothing behind and does not block the next', async () => {
  testDevice.hasSecureStore = false;
  await expect(authStore.setAuth('token', 'acme')).rejects.toThrow(
    'Secure credential storage is unavailable. Sign in again.',
  );
  expect(testDevice.stored.size).toBe(0);

  testDevice.hasSecureStore = true;
  await authStore.setAuth('previous', 'acme');
  // The failed write also removes the token of `previous`, so the restart below doesn't bring that
  // account back.
  failSecrets('setItem');
  await expect(authStore.setAuth('next', 'globex')).rejects.toThrow('Secure credential storage is unavailable.');
  expect((await restart()).isAuthenticated).toBe(false);
});

test('a token that cannot be removed is overwritten, and a sign-out that can do neither says so', async () => {
  await signInForTest();
  failSecrets('removeItem');
  await authStore.clearAuth();
  // An empty token counts as none when it is read, so overwriting signs out as well as removing
  // does.
  expect(testDevice.secrets.get('brivel_auth_token')).toBe('');
  failSecrets('setItem');
  await expect(authStore.clearAuth()).rejects.toThrow('Could not clear secure credential storage.');
});

test.each([
  ['local', () => startLocalDemoSession('restaurant')],
  ['remote', () => setActiveOfflineRuntimeScope(demoOfflineRuntimeScope('remote-1', 1))],
])('nothing done in a %s demo touches the real sign-in', async (_, enterDemo) => {
  await signInForTest();
  await setStoredValue('token', 'register-token');
  await workspaceStore.selectCashier(5);
  // The clone is needed because the maps themselves go on changing; comparing them with themselves
  // would prove nothing.
  const before = structuredClone([testDevice.stored, testDevice.secrets]);

  enterDemo();
  expect(await getStoredValue('token')).toBeNull();
  await signInForTest({ token: 'demo', tenant: 'demo' });
  await setStoredValue('token', 'demo');
  await workspaceStore.selectCashier(1);
  await Promise.all([authStore.clearAuth(), clearLegacySessionStorage(), workspaceStore.clearWorkspace()]);
  expect([testDevice.stored, testDevice.secrets]).toEqual(before);
});

test('a sign-out from a demo stays in the demo even when the demo ends before it is written', async () => {
  await signInForTest();
  startLocalDemoSession('restaurant');
  // `clearAuth` works out its keys when it is called, so the demo's keys still apply though the
  // demo ends before the removal runs.
  const signedOut = authStore.clearAuth();
  resetCoreState();
  await signedOut;
  expect((await restart()).token).toBe('test-token');
});

test('the selected store is kept per tenant and user', () => {
  // The tenant is trimmed and upper-cased, 12.7 is cut to 12, and the name is trimmed. Below, the
  // text `12` doesn't count as an id and gives `anon`.
  expect(selectedStoreStorageKey(' acme ', buildLegacyIdentityKey(12.7, ' jo '))).toBe('selected_store_id:ACME:12:jo');
  expect(selectedStoreStorageKey('', buildLegacyIdentityKey('12', ''))).toBe(
    'selected_store_id:UNKNOWN_TENANT:anon:default',
  );
});

// `setAuth` writes the token before the tenant, so a process that ends in between leaves one
// without the other. Half an account must count as none.
test.each([
  ['tenant without its token', () => testDevice.secrets.clear()],
  ['token without its tenant', () => void testDevice.stored.delete('brivel_auth_tenant')],
])('a %s, as a kill leaves it, signs nobody in', async (_, lose) => {
  await authStore.setAuth('token', 'acme');
  lose();
  expect(await restart()).toMatchObject({ token: null, tenantSlug: null, isAuthenticated: false, isHydrated: true });
});
