/*
 * Checks that a sign-out empties the device, takes effect before anything is awaited, and outlives
 * failures. Each test starts from a signed-in account with a bearer token, an acting cashier and a
 * selected cashier, so there is something to remove in memory, in storage and among the secrets.
 */
import { sessionRepository } from '@brivel/api';
import { failure } from '@brivel/api/testing';
import { authStore, captureOfflineOwner, getActiveCashierSession, workspaceStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { consumePendingGuestForPos, setPendingGuestForPos } from '@brivel/guests';
import { beforeEach, expect, test, vi } from 'vitest';
import { serveBusiness } from '../../testing/business-service';
import { clearMobileSession } from './clear-mobile-session';

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  await sessionRepository.saveBearerToken('test-token');
  await sessionRepository.setActingCashier({ id: 5 });
  await workspaceStore.selectCashier(5);
});

test('the logout carries the token, and nothing of the account stays on the device', async () => {
  const service = serveBusiness();
  await clearMobileSession();
  expect(service.requests).toMatchObject([{ path: 'auth/logout', headers: { authorization: 'Bearer test-token' } }]);
  expect([...testDevice.stored.keys(), ...testDevice.secrets.keys()]).toEqual([]);
});

// The expectations before the last one run while the clearing is still pending, so they hold only
// if the state is reset synchronously, ahead of the first await. The last one shows that neither
// the refused logout nor the failing removal rejects the call.
test('the screens are signed out at once, even when service and storage fail', async () => {
  serveBusiness({ 'POST auth/logout': failure(400) });
  vi.spyOn(device.storage, 'removeItem').mockRejectedValue(new Error('The disk is gone.'));
  const cleared = clearMobileSession();
  expect(authStore.getState().isAuthenticated).toBe(false);
  expect(getActiveCashierSession().cashierId).toBeNull();
  expect(workspaceStore.getState().selectedCashierId).toBeNull();
  await expect(cleared).resolves.toBeUndefined();
});

test('a guest on the way to the register is forgotten', async () => {
  serveBusiness();
  // This owner still calls itself current after the sign-out, so a null guest can't be put down to
  // the owner having lapsed.
  const owner = { ...captureOfflineOwner(), isCurrent: () => true };
  setPendingGuestForPos({ id: 9, displayName: 'Ana Ruiz', loyaltyPoints: null }, owner);
  await clearMobileSession();
  expect(consumePendingGuestForPos()).toBeNull();
});
