/*
 * Checks the ways a sign-in ends: by the person, by an expired session and in a demo. The expiry
 * listener is active in every test, so a deliberate sign-out also shows that the listener stays
 * out of it. Storage, secrets, cookie clearings and messages are counted on the test device.
 */
import { onboardingRepository, sessionRepository } from '@brivel/api';
import { failure, heldReply, settle } from '@brivel/api/testing';
import {
  authStore,
  captureOfflineOwner,
  demoOfflineRuntimeScope,
  getActiveCashierSession,
  legacySessionKeys,
  setActiveOfflineRuntimeScope,
  setStoredValue,
  workspaceStore,
} from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { consumePendingGuestForPos, setPendingGuestForPos } from '@brivel/guests';
import { resetOfflineState } from '@brivel/offline/testing';
import { toastMessage } from '@brivel/ui/messages';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { PROFILE, serveBusiness } from '../../testing/business-service';
import { clearMobileSession, followExpiry } from './sign-out';

beforeEach(async () => {
  resetCoreState();
  await resetOfflineState();
  await signInForTest();
  await sessionRepository.setActingCashier({ id: 5 });
  await workspaceStore.selectCashier(5);
  onTestFinished(followExpiry(() => true));
});

test('the logout carries the token, and nothing of the account stays on the device, nor does Test Mode', async () => {
  const service = serveBusiness();
  await setStoredValue(legacySessionKeys.testMode, '1');
  await clearMobileSession();
  expect(service.requests).toMatchObject([{ path: 'auth/logout', headers: { authorization: 'Bearer test-token' } }]);
  expect([...testDevice.stored.keys(), ...testDevice.secrets.keys()]).toEqual([]);
});

test('the screens are signed out at once, even when service and storage fail', async () => {
  serveBusiness({ 'POST auth/logout': failure(400) });
  // Every removal from storage fails here, yet the sign-out must resolve, because failed parts are
  // logged and not thrown.
  vi.spyOn(device.storage, 'removeItem').mockRejectedValue(new Error('The disk is gone.'));
  const cleared = clearMobileSession();
  expect(authStore.getState().isAuthenticated).toBe(false);
  expect(getActiveCashierSession().cashierId).toBeNull();
  expect(workspaceStore.getState().selectedCashierId).toBeNull();
  await expect(cleared).resolves.toBeUndefined();
});

test('a guest on the way to the register is forgotten', async () => {
  serveBusiness();
  const owner = { ...captureOfflineOwner(), isCurrent: () => true };
  setPendingGuestForPos({ id: 9, displayName: 'Ana Ruiz', loyaltyPoints: null }, owner);
  await clearMobileSession();
  expect(consumePendingGuestForPos()).toBeNull();
});

// The cookies must stay until the logout has been answered or 2000 ms have passed, since the
// request needs them.
test.each(['fails', 'stays silent'])('the cookies go with the logout, and are emptied when it %s', async (fate) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const logout = heldReply();
  serveBusiness({ 'POST auth/logout': logout.reply });
  void clearMobileSession();
  await settle();
  // Also shows that the expiry listener ignores the account's removal during a sign-out. Otherwise
  // it would have emptied the cookies by now, ahead of the logout.
  expect(testDevice.cookieClearings).toBe(0);
  // A failed reply ends the wait early, while silence needs the full 2000 ms. Both paths clear the
  // cookies exactly once.
  await (fate === 'fails' ? logout.release(failure(400)) : vi.advanceTimersByTimeAsync(2000));
  expect(testDevice.cookieClearings).toBe(1);
});

test('an expired session leaves only the place for the next sign-in, a renewed token the whole register', async () => {
  const tell = vi.spyOn(toastMessage, 'warningToastWith10Seconds');
  serveBusiness({ [PROFILE]: failure(401) });
  await onboardingRepository.completeSetupWizard();
  // The token changes but the account never stops being signed in, so the listener sees no end and
  // cashier 5 stays selected.
  await authStore.setAuth('renewed', 'acme', { preserveLogin: true });
  await settle();
  expect(workspaceStore.getState().selectedCashierId).toBe(5);

  // The 401 ends the account in the store, and the listener then clears the rest.
  await expect(sessionRepository.fetchProfile()).rejects.toThrow('Session expired');
  await settle();
  expect(workspaceStore.getState().selectedCashierId).toBeNull();
  // The remaining key is the place to return to. A deliberate sign-out forgets that one too, which
  // is why storage is empty in the first test.
  expect([[...testDevice.stored.keys()], testDevice.cookieClearings]).toEqual([['brivel_left_register'], 1]);
  // With no unsent sales the notice is empty, and trimming removes the space that would have
  // preceded it.
  expect(tell).toHaveBeenCalledExactlyOnceWith('Session expired. Please sign in again.');
});

test('a demo that expires leaves no ledger behind', async () => {
  // The listener still asks about unsent sales when a demo expires. The spy shows that the
  // question is answered without opening a database.
  const open = vi.spyOn(device.sqlite, 'open');
  setActiveOfflineRuntimeScope(demoOfflineRuntimeScope('demo', 1));
  await authStore.clearAuth({ hasExpired: true });
  await settle();
  expect(open).not.toHaveBeenCalled();
});
