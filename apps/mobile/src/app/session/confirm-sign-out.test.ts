/*
 * Plays the sign-out dialogue against a prepared register and checks when it refuses, what it
 * warns of and what it leaves behind. The dialogs are answered in order, either by a button's
 * label or by a function that first inspects the open dialog and then returns the label. Work is
 * created before the question, or while it stands open, to reach both of the checks that surround
 * it.
 */
import { failure } from '@brivel/api/testing';
import { authStore, beginNativeRegisterOperation, connectivityStore } from '@brivel/core';
import { signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { acceptOfflineCash, mirrorRestaurantCheckpoint, offlineCashLedger } from '@brivel/offline';
import {
  answeringDialogs,
  CASH_RECEIVED,
  cashRequest,
  ENABLE_OFFLINE,
  openPreparedRegister,
} from '@brivel/offline/testing';
import { buildReconcileSubmitFn, getStripeOfflineReconcileService, takenPayment } from '@brivel/payments';
import { toastMessage } from '@brivel/ui/messages';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { confirmSignOut } from './confirm-sign-out';
import { followExpiry } from './sign-out';

beforeEach(() => openPreparedRegister());

/**
 * Builds the answer to a refusal: the dialog must give the expected reason while the account is
 * still signed in, and OK closes it.
 */
const refusal = (words: string) => () => {
  expect(testDevice.dialogs[0]).toMatchObject({ title: 'Review device work', message: expect.stringContaining(words) });
  expect(authStore.getState().isAuthenticated).toBe(true);
  return 'OK';
};

test('unconfirmed cash keeps the device signed in', async () => {
  // Cancelling at the second dialog, where the cash would be confirmed, leaves an intent that is
  // neither completed nor gone. The first check finds it, so the sign-out question is never asked.
  const sale = answeringDialogs(acceptOfflineCash(cashRequest('pos:1')), ENABLE_OFFLINE, 'Cancel');
  await expect(sale).rejects.toThrow('saved for review');
  await answeringDialogs(confirmSignOut(), refusal('Review the original cash intent'));
});

test('so does a payment that began while the question stood open', async () => {
  // The operation begins inside the answer, after the first check has passed. Only the second
  // check, made once the person has confirmed, can still stop the sign-out.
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

// The last column is the reason for a refusal, or null where the sign-out may go ahead. A 408
// leaves open whether the payment was recorded, so it blocks, while a plain refusal is final and
// only warns.
test.each([
  ['is not tried yet', { networkConnected: false }, failure(400), '$10.80 for order #44'],
  ['is in doubt', {}, failure(408), '$10.80 for order #44'],
  ['is refused', {}, failure(400, 'No.'), null],
  ['succeeds', {}, {}, null],
])('an approved card keeps it signed in while its recording %s', async (_, connectivity, reply, reason) => {
  const { service } = await openPreparedRegister();
  service.script['POST order/payment/paid/card-reader/44/pi_1'] = reply;
  const queue = getStripeOfflineReconcileService();
  // The queue is shared, so a card left in it would block the sign-outs of later tests.
  onTestFinished(queue.clear);
  queue.setSubmitFn(buildReconcileSubmitFn());
  const card = takenPayment({ mode: 'card_present', orderId: 44, storeId: 3, totalCents: 1080 }, 'pi_1');
  await queue.createPendingPaymentWriter()(card, true);
  // Set after the card was queued, so the connection is lost only for the attempt to record it.
  // The 1080 cents appear in the messages as $10.80.
  connectivityStore.setState(connectivity);
  if (reason) return answeringDialogs(confirmSignOut(), refusal(reason));

  // Of the two rows that get here, the refused one has a Response as its reply and must name the
  // payment in the question. The successful one has a plain object and must not.
  await answeringDialogs(confirmSignOut(), () => {
    // Nobody else would hear of it.
    expect(testDevice.dialogs[0]?.message?.includes('$10.80 for order #44')).toBe(reply instanceof Response);
    return 'Sign out';
  });
  expect(authStore.getState().isAuthenticated).toBe(false);
});

test('whoever leaves an offline sale behind hears whose sign-in sends it, until the service has it', async () => {
  // Without this listener the expiry further down would clear the account but show no message.
  onTestFinished(followExpiry(() => true));
  const told = vi.spyOn(toastMessage, 'warningToastWith10Seconds');
  const wait = expect.stringContaining('They are sent once Jo Owner signs in here again, at the same store.');
  const staying = (message: unknown) => () => {
    expect(testDevice.dialogs[0]).toMatchObject({ title: 'Sign out of this device?', message });
    return 'Stay signed in';
  };
  const { sale } = await answeringDialogs(acceptOfflineCash(cashRequest('pos:1')), ENABLE_OFFLINE, CASH_RECEIVED);
  await answeringDialogs(confirmSignOut(), staying(wait));
  await authStore.clearAuth({ hasExpired: true });
  // The message follows an asynchronous look into the ledger, so it may come after the clearing
  // has resolved.
  await vi.waitFor(() => expect(told).toHaveBeenLastCalledWith(wait));

  await signInForTest();
  const receipt = {
    clientSaleId: sale.clientSaleId,
    financialStatus: 'CASH_RECORDED',
    complianceStatus: 'PENDING',
    revision: 1,
  };
  // Recorded cash is enough to end the warning, even with the compliance status still pending.
  await (await offlineCashLedger()).recordReceipt(sale.clientSaleId, receipt);
  await answeringDialogs(confirmSignOut(), staying(expect.not.stringContaining('Offline sales')));
});

test('otherwise it signs out, and the drafts stay without their guests', async () => {
  const draft = { items: ['Taco'], selectedGuest: 'Ana Luna' };
  const place = { tenant: 'acme', storeId: 3, deviceId: 'd' };
  await mirrorRestaurantCheckpoint({ ...place, version: 1, id: 'a', updatedAt: 1, paymentPending: false, draft });
  await answeringDialogs(confirmSignOut(), 'Sign out');

  expect(authStore.getState().isAuthenticated).toBe(false);
  // The whole storage is searched as one text, so the test doesn't depend on the key of the draft.
  // The items must survive, with only the guest set to null.
  expect([...testDevice.stored.values()].join()).toContain('{"items":["Taco"],"selectedGuest":null}');
});

test('an account that has no store yet can sign out too', async () => {
  // With no store there is no owner key, so both checks skip the ledger and find no blocker.
  await authStore.setStoreId(null);
  await answeringDialogs(confirmSignOut(), 'Sign out');
  expect(authStore.getState().isAuthenticated).toBe(false);
});
