import { failure, heldReply, type SentRequest, settle } from '@brivel/api/testing';
import { connectivityStore, setActiveCashierSession, startLocalDemoSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { asRecord } from '@brivel/core/values';
import { testDevice } from '@brivel/device/testing';
import { expect, test, vi } from 'vitest';
import { synchronizeNativeCash } from '.';
import { closeOfflineEpisode, nativeCashRows } from '../ledgers';
import { acceptOfflineCash } from '../sales';
import { answeringDialogs, CASH_RECEIVED, cashRequest, ENABLE_OFFLINE, openPreparedRegister } from '../testing';
import { startSyncSchedule } from './sync-schedule';

const EPISODES = 'POST native-offline-episodes';
const SALES = 'POST native-offline-sales';

async function twoSales() {
  const { service } = await openPreparedRegister();
  const { sale } = await answeringDialogs(acceptOfflineCash(cashRequest('pos:1')), ENABLE_OFFLINE, CASH_RECEIVED);
  await answeringDialogs(acceptOfflineCash(cashRequest('pos:2')), CASH_RECEIVED);
  const firstReceipt = { clientSaleId: sale.clientSaleId, financialStatus: 'CASH_RECORDED', revision: 1 };
  return { service, firstReceipt };
}

test('no sale goes before its episode, and an answer about another sale is a failure', async () => {
  const { service, firstReceipt } = await twoSales();
  Object.assign(service.script, { [EPISODES]: failure(400, 'Unknown grant.'), [SALES]: firstReceipt });
  const errors = async () => (await nativeCashRows()).map(({ error }) => error);
  expect(await synchronizeNativeCash()).toEqual({ processed: 0, failed: 2 });
  expect(await errors()).toEqual(['Unknown grant.', 'Unknown grant.']);

  service.script[EPISODES] = {};
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 30_000 });
  expect(await synchronizeNativeCash()).toEqual({ processed: 1, failed: 1 });
  expect(service.sent()).toEqual([EPISODES, EPISODES, SALES, SALES]);
  expect(await errors()).toEqual([null, 'The server did not acknowledge the collected cash.']);
});

test('an episode that the service refuses holds up no sale of another', async () => {
  const { service } = await twoSales();
  await closeOfflineEpisode();
  const { sale } = await answeringDialogs(acceptOfflineCash(cashRequest('pos:3')), ENABLE_OFFLINE, CASH_RECEIVED);
  const isKnown = ({ body }: SentRequest) => asRecord(body).activationId === sale.activationId;
  service.script[EPISODES] = (request) => (isKnown(request) ? {} : failure(422, 'This station was deleted.'));
  service.script[SALES] = { clientSaleId: sale.clientSaleId, financialStatus: 'CASH_RECORDED', revision: 1 };
  expect(await synchronizeNativeCash()).toEqual({ processed: 1, failed: 2 });
  expect(service.sent()).toEqual([EPISODES, EPISODES, SALES]);
});

test('one pass runs at a time; a change of cashier ends it before the next call, and leaves its sales due', async () => {
  const { service, firstReceipt } = await twoSales();
  const held = heldReply();
  service.script[SALES] = held.reply;
  const ended = expect(synchronizeNativeCash()).rejects.toMatchObject({ name: 'AbortError' });
  await settle();
  expect(await synchronizeNativeCash()).toEqual({ processed: 0, failed: 0 });

  setActiveCashierSession({ cashierId: 8 });
  await held.release(firstReceipt);
  await ended;
  expect(service.sent()).toEqual([EPISODES, SALES]);
  expect(await nativeCashRows()).toMatchObject([
    { receipt: null, error: null },
    { receipt: null, error: null },
  ]);
});

test('passes run while connected and in the foreground, at once when either returns, and never in a local demo', async () => {
  resetCoreState();
  vi.useFakeTimers();
  const pass = vi.fn(() => Promise.reject(new Error('Down.')));
  const stop = startSyncSchedule([pass]);
  const aMinute = () => vi.advanceTimersByTimeAsync(60_000);
  async function runsDuring(...steps: (() => unknown)[]): Promise<number> {
    const before = pass.mock.calls.length;
    for (const step of steps) await step();
    return pass.mock.calls.length - before;
  }

  expect(pass).toHaveBeenCalledOnce();
  expect(await runsDuring(connectivityStore.recordSuccess, aMinute)).toBe(2);
  expect(await runsDuring(() => connectivityStore.setNetworkConnected(false), aMinute)).toBe(0);
  expect(await runsDuring(connectivityStore.recordSuccess)).toBe(1);
  expect(await runsDuring(() => testDevice.changeAppState('background'), aMinute)).toBe(0);
  expect(await runsDuring(() => testDevice.changeAppState('active'))).toBe(1);
  expect(await runsDuring(() => startLocalDemoSession('restaurant'), signInForTest, aMinute)).toBe(0);
  expect(await runsDuring(stop, resetCoreState, aMinute)).toBe(0);
});
