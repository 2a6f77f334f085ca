import { authStore, beginNativeRegisterOperation } from '@brivel/core';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { acceptOfflineCash, mirrorRestaurantCheckpoint } from '@brivel/offline';
import { answeringDialogs, cashRequest, ENABLE_OFFLINE, openPreparedRegister } from '@brivel/offline/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { confirmSignOut } from './confirm-sign-out';

beforeEach(() => openPreparedRegister());

const refusal = (words: string) => () => {
  expect(testDevice.dialogs[0]).toMatchObject({ title: 'Review device work', message: expect.stringContaining(words) });
  expect(authStore.getState().isAuthenticated).toBe(true);
  return 'OK';
};

test('unconfirmed cash keeps the device signed in', async () => {
  const sale = answeringDialogs(acceptOfflineCash(cashRequest('pos:1')), ENABLE_OFFLINE, 'Cancel');
  await expect(sale).rejects.toThrow('saved for review');
  await answeringDialogs(confirmSignOut(), refusal('Review the original cash intent'));
});

test('so does a payment that began while the question stood open', async () => {
  const duringPayment = () => {
    beginNativeRegisterOperation();
    return 'Sign out';
  };
  await answeringDialogs(confirmSignOut(), duringPayment, refusal('Finish the current payment'));
});

test('so does a ledger that cannot be read', async () => {
  vi.spyOn(device.sqlite, 'open').mockRejectedValue(new Error('Disk full.'));
  await answeringDialogs(confirmSignOut(), refusal('Session safety could not be confirmed.'));
});

test('otherwise it signs out, and the drafts stay without their guests', async () => {
  const draft = { items: ['Taco'], selectedGuest: 'Ana Luna' };
  const place = { tenant: 'acme', storeId: 3, deviceId: 'd' };
  await mirrorRestaurantCheckpoint({ ...place, version: 1, id: 'a', updatedAt: 1, paymentPending: false, draft });
  await answeringDialogs(confirmSignOut(), 'Sign out');

  expect(authStore.getState().isAuthenticated).toBe(false);
  expect([...testDevice.stored.values()].join()).toContain('{"items":["Taco"],"selectedGuest":null}');
});

test('an account that has no store yet can sign out too', async () => {
  await authStore.setStoreId(null);
  await answeringDialogs(confirmSignOut(), 'Sign out');
  expect(authStore.getState().isAuthenticated).toBe(false);
});
