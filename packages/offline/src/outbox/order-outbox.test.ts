/*
 * Runs the shared outbox queue through its public methods against the test device, with saves,
 * claims and results in the order a register would cause them. The date is faked, so back-off and
 * expiry pass only when a test moves the clock. Cashier 7 owns the work unless a test switches the
 * session.
 */
import {
  currentRegisterScope,
  getActiveOfflineRuntimeScope,
  lockNativeRegister,
  setActiveCashierSession,
  unlockNativeRegister,
} from '@brivel/core';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { offlineOrderQueue as outbox } from '.';
import { offlineCashLedger } from '../ledgers';
import { acceptOfflineCash, ensureOfflineEpisode } from '../sales';
import { answeringDialogs, CASH_RECEIVED, cashRequest, ENABLE_OFFLINE, openPreparedRegister } from '../testing';

beforeEach(async () => {
  // Only the date is faked. Real timers keep running, so awaited work can still finish.
  vi.useFakeTimers({ toFake: ['Date'] });
  await openPreparedRegister();
});

const save = (name = 'a') => outbox.saveOrderOffline({ name }, 'save');
const names = async () => (await outbox.getQueue()).map(({ payload }) => payload.name);

/**
 * One round of sending in which every claimed operation fails. Claiming raises the attempt count
 * and marking keeps it, so the result tells how many were due: 0 means that they are held back.
 */
async function failDue(): Promise<number> {
  const batch = await outbox.claimNextBatch();
  for (const { id } of batch) await outbox.markResult(id, 'failed', 'Down.');
  return batch.length;
}

test('a cash order queues its payment behind its save, without credentials, and passes the server id on', async () => {
  const payload = { totalAmount: 5, saleAuthorizationToken: 'secret-1', managerOverrideToken: 'secret-2' };
  // Both saves start in the same millisecond. They take turns, so the second finds the first's
  // local id taken and goes one lower.
  const [cash, ticket] = await Promise.all([outbox.saveOrderOffline(payload, 'cash', { cashTendered: 10 }), save()]);
  // No order has local id -5, so the server id below must not reach this operation.
  await outbox.enqueue('ORDER_CHECKOUT', { discountAuthorizationToken: 'secret-3' }, -5);
  expect([cash.localId, cash.feeConfidence]).toEqual([-Date.now(), 'NOT_APPLICABLE']);
  expect([ticket.localId, ticket.feeConfidence]).toEqual([-Date.now() - 1, undefined]);
  expect(JSON.stringify([await outbox.getQueue(), await outbox.getOfflineOrders()])).not.toContain('secret');

  // All operations share one creation time, so a limit of 1 gets the cash save only because the
  // sort keeps their stored order.
  const [first] = await outbox.claimNextBatch(1);
  await outbox.markResult(first?.id ?? '', 'synced', null, 812);
  await outbox.clearSynced();
  expect(await outbox.getQueue()).toMatchObject([
    { type: 'ORDER_PAYMENT_CAPTURE', serverOrderId: 812, payload: { cashTendered: 10, paymentType: 'cash' } },
    { type: 'ORDER_SAVE', serverOrderId: null },
    { type: 'ORDER_CHECKOUT', serverOrderId: null },
  ]);
  expect(await outbox.getOfflineOrders()).toMatchObject([
    { serverId: 812, syncStatus: 'synced' },
    { serverId: null, syncStatus: 'pending' },
  ]);
});

test('the back-off doubles up to two minutes, and after ten attempts only a person gets it sent', async () => {
  await save();
  await failDue();
  // The wait is 3000 ms doubled per failure: the seventh would be 192,000 and is cut to 120,000.
  // With the failure before the loop, these nine make ten attempts.
  for (const wait of [3000, 6000, 12_000, 24_000, 48_000, 96_000, 120_000, 120_000, 120_000]) {
    vi.advanceTimersByTime(wait - 1);
    expect(await failDue()).toBe(0);
    vi.advanceTimersByTime(1);
    expect(await failDue()).toBe(1);
  }
  vi.advanceTimersByTime(86_400_000);
  expect([await failDue(), await outbox.getFailedCount()]).toEqual([0, 1]);

  // Reviving touches only the current cashier's operations, so cashier 8 revives none.
  setActiveCashierSession({ cashierId: 8 });
  expect(await outbox.reviveExhausted()).toBe(0);
  setActiveCashierSession({ cashierId: 7 });
  expect(await outbox.reviveExhausted()).toBe(1);
  // Reviving sets the count to 9 and clears the last attempt, so this claim is the tenth again.
  expect(await outbox.claimNextBatch()).toMatchObject([{ attemptCount: 10 }]);

  // Killed during that last attempt: as "pending" it would wait for ever, without a button.
  expect(await outbox.recoverInterrupted()).toBe(1);
  expect([await outbox.getPendingCount(), await outbox.getFailedCount()]).toEqual([0, 1]);
});

test('behind the hosted page a ticket goes on every two minutes, for a week after it was saved', async () => {
  testDevice.buildConfig.WEB_APP_URL = 'https://pos.test/';
  await save();
  // Two minutes is the longest back-off, so each round finds the ticket due.
  for (let tries = 0; tries < 10; tries++) {
    expect(await failDue()).toBe(1);
    vi.advanceTimersByTime(120_000);
  }
  expect(await failDue()).toBe(1);
  // Whoever works at the register sees "Retry now", which doesn't wait for the last attempt's two minutes.
  unlockNativeRegister(currentRegisterScope(), 7);
  expect(await outbox.reviveExhausted()).toBe(1);
  expect(await failDue()).toBe(1);
  vi.advanceTimersByTime(120_000);
  // With the register unlocked, the tenth attempt is the last, however long the wait.
  expect(await failDue()).toBe(0);
  lockNativeRegister();
  expect(await failDue()).toBe(1);
  vi.advanceTimersByTime(119_999);
  expect(await failDue()).toBe(0);
  // The ticket is now six days and about 24 minutes old, still inside the week. One more day takes
  // it past the limit.
  vi.advanceTimersByTime(6 * 86_400_000);
  expect(await failDue()).toBe(1);
  vi.advanceTimersByTime(86_400_000);
  expect(await failDue()).toBe(0);
});

test('a clock that is set back holds no ticket up', async () => {
  await save();
  await failDue();
  // The last attempt now lies a day ahead of the clock, which counts as a back-off that is over.
  vi.setSystemTime(Date.now() - 86_400_000);
  expect(await failDue()).toBe(1);
});

test("another cashier's work is counted, but neither claimed nor listed, and a save can't change hands", async () => {
  const { localId } = await save();
  // The owner is captured at the call, but the save runs after the switch to cashier 8, so its
  // ownership check rejects it.
  const overtaken = save('b');
  setActiveCashierSession({ cashierId: 8 });
  await expect(overtaken).rejects.toMatchObject({ name: 'AbortError' });

  expect([await outbox.claimNextBatch(), await outbox.getOfflineOrders()]).toEqual([[], []]);
  expect(await outbox.findOfflineOrder(localId)).toBeUndefined();
  // Counts cover every owner. A result of 1 also shows that the overtaken save left nothing
  // behind.
  expect(await outbox.getPendingCount()).toBe(1);
  expect(await outbox.getOfflineOrders(getActiveOfflineRuntimeScope())).toHaveLength(1);
});

test('saves that overlap a claim, or meet a failing storage, lose no ticket and double none', async () => {
  // Each change reads and rewrites a whole list. Without turns, a later write would drop a ticket
  // saved in between.
  await Promise.all([save('a'), outbox.claimNextBatch(), save('b'), outbox.recoverInterrupted(), save('c')]);
  const { getItem, setItem } = device.storage;
  const busy = () => Promise.reject(new Error('Storage is busy.'));

  const reads = vi.spyOn(device.storage, 'getItem');
  reads.mockImplementation((key) => (key.endsWith('sync_queue') ? busy() : getItem(key)));
  await expect(save('d')).rejects.toThrow('Storage is busy.');
  await expect(outbox.getPendingCount()).rejects.toThrow('Storage is busy.');
  reads.mockRestore();

  const writes = vi.spyOn(device.storage, 'setItem');
  // The operations are written before the orders, so this failure comes halfway through a save.
  // The old operations must be put back, or "e" would show up in the queue below.
  writes.mockImplementation((key, text) => (key.endsWith('offline_orders') ? busy() : setItem(key, text)));
  await expect(save('e')).rejects.toThrow('Storage is busy.');
  writes.mockRestore();
  expect(await names()).toEqual(['a', 'b', 'c']);
});

test("the ledger's cash is listed and counted with the outbox, and never stored in it", async () => {
  await answeringDialogs(ensureOfflineEpisode(), ENABLE_OFFLINE);
  const ledger = await offlineCashLedger();
  for (const [index, status] of [null, 'PENDING', 'ACCEPTED', 'REJECTED'].entries()) {
    const { sale } = await answeringDialogs(acceptOfflineCash(cashRequest(`pos:${index}`)), CASH_RECEIVED);
    const { clientSaleId } = sale;
    const receipt = { clientSaleId, financialStatus: 'CASH_RECORDED', revision: 1, complianceStatus: status };
    if (status) await ledger.recordReceipt(clientSaleId, { ...receipt, orderId: 800 + index });
    if (status === null || status === 'REJECTED') await ledger.failed(clientSaleId, 'Down.');
  }
  await save();

  // The outbox adds one pending operation and no failed one; the rest comes from the ledger.
  expect([await outbox.getPendingCount(), await outbox.getFailedCount()]).toEqual([3, 2]);
  const orders = await outbox.getOfflineOrders();
  // Outbox orders come first, so the first null is the ticket and the second the cash sale without
  // a receipt. The rejected sale keeps its id, 803.
  expect(orders.map(({ serverId }) => serverId)).toEqual([null, null, 801, 802, 803]);
  expect(orders[1]).toMatchObject({ localId: -1, syncStatus: 'pending', cashTendered: 20, changeDue: 7.5 });
  for (const order of orders) expect(await outbox.findOfflineOrder(order.localId)).toEqual(order);

  // Ledger entries are dropped before writing. Stored as well, the four cash sales would be listed
  // twice, making nine.
  await outbox.saveOfflineOrders(orders);
  expect(await outbox.getOfflineOrders()).toHaveLength(5);
});
