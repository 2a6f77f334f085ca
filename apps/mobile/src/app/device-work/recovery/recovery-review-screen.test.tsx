/*
 * Renders the recovery screen over the packages' own ledgers, outbox and checkpoints, with a test
 * device supplying the dialogs. Each test first fills the stores through the public calls, then
 * shows the screen and reads its texts. Work is prepared before rendering, so the screen's first
 * read already finds it.
 */
import { settle } from '@brivel/api/testing';
import { lockNativeRegister, setActiveCashierSession, unlockNativeRegister } from '@brivel/core';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import {
  acceptOfflineCash,
  beginNativeCard,
  forwardNativeCard,
  mirrorRestaurantCheckpoint,
  nativeCardRows,
  nativeCashRows,
  offlineCashLedger,
  offlineOrderQueue,
  prepareNativeOfflineCard,
} from '@brivel/offline';
import {
  answeringDialogs,
  CASH_RECEIVED,
  cashRequest,
  ENABLE_OFFLINE,
  openPreparedRegister,
} from '@brivel/offline/testing';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { RecoveryReviewScreen } from './recovery-review-screen';

/**
 * Returns an empty list where nothing matches, so a test can also assert that a text is absent.
 */
const texts = (pattern: RegExp) => screen.queryAllByText(pattern).map(({ textContent }) => textContent);

async function show(): Promise<void> {
  render(<RecoveryReviewScreen />);
  // The ledgers and the device status are read asynchronously, so the first render holds neither.
  await act(settle);
}

/**
 * Presses the first button of that name, which with unconfirmed cash on top belongs to the first
 * sale still waiting. It settles twice: once for the dialog to open, and once for what the answer
 * sets off.
 */
async function press(name: string, dialogButton?: string): Promise<void> {
  fireEvent.click(screen.getAllByRole('button', { name })[0] ?? document.body);
  await act(settle);
  if (dialogButton) testDevice.dialogs[0]?.press(dialogButton);
  await act(settle);
}

test('unconfirmed cash stands first, and only its unlocked cashier decides it, after a question', async () => {
  const { snapshot } = await openPreparedRegister();
  // This sale is confirmed on the spot and gets local id -1. The two prepared below get -2 and -3
  // and stay unconfirmed.
  const { sale } = await answeringDialogs(acceptOfflineCash(cashRequest('pos:1')), ENABLE_OFFLINE, CASH_RECEIVED);
  const { ticket, payload } = cashRequest('pos:card');
  await prepareNativeOfflineCard(snapshot, ticket, payload, 1250);
  for (const { intent } of await nativeCardRows()) await beginNativeCard(intent.id);
  const ledger = await offlineCashLedger();
  for (const clientSaleId of ['b', 'c']) await ledger.prepare({ ...sale, clientSaleId });
  await show();
  screen.getByText(/^Card USD 12\.\d\d · COLLECTING$/);
  // Unconfirmed sales keep their own order, -2 then -3, and the settled -1 moves behind them.
  expect(texts(/^Local order/)).toEqual([-2, -3, -1].map((id) => `Local order ${id} · 12.50`));

  // Going back must decide nothing: the same button is still there for the next press.
  await press('Confirm cash was collected', 'Back');
  // With the register locked even a confirmed answer is refused, and the refusal reaches the
  // screen through the flow's error.
  lockNativeRegister();
  await press('Confirm cash was collected', 'Cash was collected');
  expect(screen.getByRole('alert').textContent).toMatch(/^Unlock the originating native register/);

  unlockNativeRegister('register', 7);
  await press('Confirm cash was collected', 'Cash was collected');
  await press('Confirm no cash was collected', 'No cash was collected');
  // In ledger order: -1 was collected from the start, -2 by the press after unlocking, and -3 was
  // then the first one left to cancel.
  expect((await nativeCashRows()).map(({ state }) => state)).toEqual(['CASH_COLLECTED', 'CASH_COLLECTED', 'CANCELLED']);
  expect(texts(/ · Upload pending$/)).toEqual(['Cash collected · Upload pending', 'Cash collected · Upload pending']);
});

test('a stored card that Stripe declined is shown with its reason', async () => {
  const { snapshot } = await openPreparedRegister();
  const { ticket, payload } = cashRequest('pos:card');
  const { row } = await answeringDialogs(prepareNativeOfflineCard(snapshot, ticket, payload, 1250), ENABLE_OFFLINE);
  await beginNativeCard(row.intent.id);
  // The correlation id ties the forwarded payment to the card row prepared above, so the decline
  // reason lands on that row.
  const metadata = { brivel_offline_correlation_id: row.intent.correlationId };
  await forwardNativeCard({ id: 'pi_1', metadata }, 'Insufficient funds.');
  await show();
  screen.getByText(/^Card USD 12\.50 · DECLINED$/);
  screen.getByText(/its sale is not paid\. Insufficient funds\.$/);
});

test('only an unpaid draft can be imported, and a status that cannot be read shows no counts and no drafts', async () => {
  await openPreparedRegister();
  // Three checkpoints grow from this base: one with a plain cart, one with an order number and one
  // with a payment pending. Just one of them may offer the import.
  const draft = { version: 1, id: 'w', tenant: 'acme', storeId: 3, updatedAt: 1, paymentPending: false };
  const cart = [{ name: 'Taco', qty: 1, unitPrice: 4 }];
  await mirrorRestaurantCheckpoint({ ...draft, deviceId: 'a', draft: { cart } });
  await mirrorRestaurantCheckpoint({ ...draft, deviceId: 'b', orderId: 812, draft: { items: cart } });
  await mirrorRestaurantCheckpoint({ ...draft, deviceId: 'c', paymentPending: true, draft: {} });
  const { id } = await offlineOrderQueue.enqueue('ORDER_SAVE', {}, -5);
  await offlineOrderQueue.markResult(id, 'failed', 'Down.');
  // The failed operation was queued before this change of cashier and the next one after it, which
  // gives 1 queued, 1 failed and 1 that waits for another cashier.
  setActiveCashierSession({ cashierId: 8 });
  await offlineOrderQueue.enqueue('ORDER_SAVE', {}, -6);
  await show();

  screen.getByText(/ · Device work needs review$/);
  screen.getByText('Device sync: 1 queued · 0 syncing · 1 failed');
  screen.getByText(/^Sent only when their cashier opens .*: 1$/);
  screen.getByText('Down.');
  screen.getByText('1 lines · Review in the originating register');
  screen.getByText(/^Confirm payment status before charging again/);
  expect(texts(/^Import unpaid draft/)).toHaveLength(1);
  await press('Import unpaid draft into on-device register');
  expect(testDevice.dialogs.map(({ title }) => title)).toEqual(['Draft saved on this device']);

  // From here storage reads fail, so the refresh drops the earlier counts and drafts instead of
  // leaving them beside the error.
  vi.spyOn(device.storage, 'getItem').mockRejectedValue(new Error('Storage is busy.'));
  await press('Refresh device status');
  screen.getByText('Device status could not be read. Refresh before continuing.');
  expect(texts(/^(Drafts for this store|Device sync)/)).toEqual([]);
});
