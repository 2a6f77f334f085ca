import { brivelApi, cashierApi } from '@brivel/api';
import { checkoutPayloadForTest } from '@brivel/api/testing';
import { getActiveOfflineRuntimeScope, offlineStorage } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import {
  acceptNativeCard,
  acceptOfflineCash,
  beginNativeCard,
  nativeCardRows,
  nativeCashRows,
  nativeOfflineReturnBlocker,
  prepareNativeOfflineCard,
  readOfflineGrant,
  reviewCashIntent,
  synchronizeNativeCards,
  synchronizeNativeCash,
} from '@brivel/offline';
import { answeringDialogs, CASH_RECEIVED, cashRequest, ENABLE_OFFLINE } from '@brivel/offline/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Business, type Disturbance, startTestService, type TestService } from '.';
import { openOfflineRegister } from './offline-register';

const UPLOAD = /^POST native-offline-sales$/;
let service: TestService;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  service = await startTestService();
});
afterEach(() => service.close());

const sell = (key: string, ...first: string[]) =>
  answeringDialogs(acceptOfflineCash(cashRequest(key)), ...first, CASH_RECEIVED);
const ordersOf = (business: Business, key: string) =>
  business.demo().orders.filter(({ clientOrderKey }) => clientOrderKey === key);
const uploads = () => service.requests.filter(({ method, path }) => UPLOAD.test(`${method} ${path}`));

function nextPass() {
  vi.advanceTimersByTime(30_000);
  return synchronizeNativeCash();
}

test.each<Disturbance>([{ kind: 'unreachable' }, { kind: 'lost-reply' }, { kind: 'error', status: 503 }])(
  'with the service $kind and a restart between, every sale arrives exactly once',
  async (trouble) => {
    const { business, restart } = await openOfflineRegister(service);
    const keys = Array.from({ length: 30 }, (_, index) => `pos:${index}`);
    service.disturb({ kind: 'unreachable' });
    for (const key of keys) await (key === keys[0] ? sell(key, ENABLE_OFFLINE) : sell(key));

    service.recover();
    service.disturb({ ...trouble, only: /episodes/, times: 1 });
    service.disturb({ ...trouble, only: UPLOAD, times: 10 });
    expect(await nextPass()).toEqual({ processed: 0, failed: 25 });
    expect(await nextPass()).toEqual({ processed: 15, failed: 10 });

    await restart();
    // Long after the grant has expired.
    vi.advanceTimersByTime(3 * 86_400_000);
    expect(await nextPass()).toEqual({ processed: 15, failed: 0 });
    expect(await nextPass()).toEqual({ processed: 0, failed: 0 });

    expect(business.offline.episodes).toHaveLength(1);
    const rows = await nativeCashRows();
    for (const [index, key] of keys.entries()) {
      expect(ordersOf(business, key)).toMatchObject([
        { id: rows[index]?.receipt?.orderId, paid: true, orderPayments: [{ amount: 12.5, changeAmount: 7.5 }] },
      ]);
    }
  },
);

test('killed between the service’s answer and the receipt, the sale goes again under its key', async () => {
  const { business, restart } = await openOfflineRegister(service);
  await sell('pos:1', ENABLE_OFFLINE);
  const send = testDevice.fetch;
  testDevice.fetch = async (address, init) => {
    const reply = await send(address, init);
    if (uploads().length === 1) await restart();
    return reply;
  };
  await expect(nextPass()).rejects.toBeInstanceOf(Error);
  expect(await nativeCashRows()).toMatchObject([{ receipt: null }]);

  expect(await nextPass()).toEqual({ processed: 1, failed: 0 });
  expect([uploads().length, ordersOf(business, 'pos:1').length]).toEqual([2, 1]);
});

test('killed while the cashier is asked, the sale stands before a person and is sent only once confirmed', async () => {
  const { business, restart } = await openOfflineRegister(service);
  await sell('pos:1', ENABLE_OFFLINE);
  void acceptOfflineCash(cashRequest('pos:2'));
  await vi.waitUntil(() => testDevice.dialogs.length > 0);
  await restart();

  expect(await nativeOfflineReturnBlocker()).toContain('Review the original cash intent');
  await nextPass();
  expect(ordersOf(business, 'pos:2')).toEqual([]);

  await reviewCashIntent((await nativeCashRows())[1]?.sale.clientSaleId ?? '', 'COLLECTED');
  await nextPass();
  expect(ordersOf(business, 'pos:2')).toHaveLength(1);
});

test('a dispensary’s sale is asked about until the regulator accepts it', async () => {
  const { business } = await openOfflineRegister(service, 'dispensary');
  await sell('pos:1', ENABLE_OFFLINE);
  const statuses: unknown[] = [];
  for (const verdict of ['PENDING', 'REJECTED', 'REJECTED', 'ACCEPTED']) {
    business.offline.regulatorVerdict = verdict;
    await nextPass();
    statuses.push((await nativeCashRows())[0]?.receipt?.complianceStatus);
  }
  expect(statuses).toEqual(['PENDING', 'REJECTED', 'REJECTED', 'ACCEPTED']);
  expect([await nextPass(), uploads().length]).toEqual([{ processed: 0, failed: 0 }, 1]);
});

test('a forwarded card becomes one paid order, though the first reply is lost', async () => {
  const { business, snapshot } = await openOfflineRegister(service);
  const record = {
    policy: await cashierApi.payments.getOfflineFeePolicy(1),
    locationId: 'tml_1',
    preparedAt: Date.now(),
  };
  await offlineStorage.set('native_offline_card_policy_v1', record, getActiveOfflineRuntimeScope());
  const payload = checkoutPayloadForTest({ clientOrderKey: 'pos:1' });
  const { row } = await answeringDialogs(
    prepareNativeOfflineCard(snapshot, { clientOrderKey: 'pos:1' }, payload, 1250),
    ENABLE_OFFLINE,
  );
  await beginNativeCard(row.intent.id);
  await acceptNativeCard(row.intent.id, 'pi_1', false);

  service.disturb({ kind: 'lost-reply', only: /card-sales/, times: 1 });
  await synchronizeNativeCards();
  expect(await nativeCardRows()).toMatchObject([{ state: 'FORWARDED' }]);
  await synchronizeNativeCards();
  const [{ orderId } = row] = await nativeCardRows();
  expect(ordersOf(business, 'pos:1')).toMatchObject([{ id: orderId, paid: true, paymentType: 'card' }]);
});

test('the service is no kinder than the real one: it checks token and episode, and another key is another order', async () => {
  const { business } = await openOfflineRegister(service);
  const { sale } = await sell('pos:1', ENABLE_OFFLINE);
  const { authorizationToken } = await readOfflineGrant(sale.grantId);
  const { recordCash } = brivelApi.nativeOffline;
  await expect(recordCash(sale, 'guessed')).rejects.toThrow('does not cover this upload');
  await expect(recordCash(sale, authorizationToken)).rejects.toThrow('activation has not been uploaded');

  await nextPass();
  await recordCash({ ...sale, idempotencyKey: 'another' }, authorizationToken);
  expect(ordersOf(business, 'pos:1')).toHaveLength(2);
});
