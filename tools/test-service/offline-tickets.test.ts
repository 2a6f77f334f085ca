import { brivelApi, MOBILE_API_RETRY_POLICY } from '@brivel/api';
import { checkoutPayloadForTest } from '@brivel/api/testing';
import { connectivityStore } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { createOfflineOrderQueue, createSyncProcessor, synchronizeNativeCash } from '@brivel/offline';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Business, type Disturbance, startTestService, type TestService } from '.';
import { openOfflineRegister } from './offline-register';

const SAVE = /^POST order\/kiosk\/save$/;
const PAY = /^POST order\/paid\/cash/;
let service: TestService;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  // The client's own waits between the sends of one request would add up to minutes.
  vi.spyOn(MOBILE_API_RETRY_POLICY, 'baseBackoffMs', 'get').mockReturnValue(1);
  // In the app every platform words a broken connection like this, and the replay goes by the words.
  testDevice.fetch = (address, init) =>
    fetch(address, init).catch((cause: unknown) => Promise.reject(new TypeError('Network request failed', { cause })));
  service = await startTestService();
});
afterEach(() => service.close());

/** An outbox and a processor that remember nothing but what is stored. */
function launch() {
  const outbox = createOfflineOrderQueue();
  const processor = createSyncProcessor({ outbox, synchronizeCash: synchronizeNativeCash });
  return {
    outbox,
    sell: (clientOrderKey: string) =>
      outbox.saveOrderOffline(checkoutPayloadForTest({ storeId: 1, clientOrderKey }), 'cash', { cashTendered: 20 }),
    nextPass() {
      vi.advanceTimersByTime(120_000);
      connectivityStore.recordSuccess();
      return processor.startSync();
    },
  };
}

function expectPaidOnce(business: Business, key: string): void {
  const orders = business.demo().orders.filter(({ clientOrderKey }) => clientOrderKey === key);
  expect(orders).toMatchObject([{ paid: true, orderPayments: [{ amount: 12.5 }] }]);
}

test.each<Disturbance>([{ kind: 'unreachable' }, { kind: 'lost-reply' }, { kind: 'error', status: 503 }])(
  'with the service $kind for the saves, then for the payments, and restarts between, each order arrives once',
  async (trouble) => {
    const { business, restart } = await openOfflineRegister(service);
    const keys = ['pos:1', 'pos:2', 'pos:3', 'pos:4'];
    await Promise.all(keys.map(launch().sell));

    for (const only of [SAVE, PAY]) {
      service.disturb({ ...trouble, only });
      await launch().nextPass();
      service.recover();
      await restart();
    }
    await launch().nextPass();

    for (const key of keys) expectPaidOnce(business, key);
    expect(await launch().outbox.getQueue()).toEqual([]);
  },
);

test.each([SAVE, PAY])('killed as the service answers %s, the order still arrives once', async (last) => {
  const { business, restart } = await openOfflineRegister(service);
  await launch().sell('pos:1');
  const send = testDevice.fetch;
  await new Promise<void>((killed) => {
    testDevice.fetch = async (address, init) => {
      const reply = await send(address, init);
      if (!service.requests.some(({ method, path }) => last.test(`${method} ${path}`))) return reply;
      killed();
      return new Promise(() => {});
    };
    void launch().nextPass();
  });
  testDevice.fetch = send;
  await restart();

  const { outbox, nextPass } = launch();
  expect((await outbox.countOperations()).syncing).toBeGreaterThan(0);
  expect(await nextPass()).toMatchObject({ failed: 0 });
  expectPaidOnce(business, 'pos:1');
  expect(await outbox.getQueue()).toEqual([]);
});

test.each([
  ['finds the first order', []],
  ['cannot look for the first order', [/^GET kds/]],
])('a ticket that is saved again after a kill is one order, when the replay %s', async (_, failing) => {
  const { business } = await openOfflineRegister(service);
  const { outbox, nextPass } = launch();
  for (const only of failing) service.disturb({ kind: 'error', status: 400, only });
  for (const orderMessage of ['Mild', 'Hot']) {
    await outbox.saveOrderOffline(
      checkoutPayloadForTest({ storeId: 1, clientOrderKey: 'pos:9', orderMessage }),
      'save',
    );
  }

  expect(await nextPass()).toEqual({ processed: 2, failed: 0 });
  const orders = business.demo().orders.filter(({ clientOrderKey }) => clientOrderKey === 'pos:9');
  expect(orders).toMatchObject([failing.length === 0 ? { orderMessage: 'Hot' } : {}]);
});

test('an order whose reply was lost is found by its key, and at a dispensary it is still open to changes', async () => {
  const { business } = await openOfflineRegister(service, 'dispensary');
  const { outbox, nextPass } = launch();
  await outbox.saveOrderOffline(checkoutPayloadForTest({ storeId: 1, clientOrderKey: 'pos:9' }), 'save');
  service.disturb({ kind: 'lost-reply', only: SAVE });

  expect(await nextPass()).toEqual({ processed: 1, failed: 0 });
  const orderId = business.demo().orders.find(({ clientOrderKey }) => clientOrderKey === 'pos:9')?.id ?? 0;
  expect(await outbox.getOfflineOrders()).toMatchObject([{ serverId: orderId }]);
  expect(await brivelApi.cannabisCompliance.status(orderId)).toMatchObject({ status: 'NOT_STARTED' });
  expect(await brivelApi.orders.fetchKdsOrderSync(1, 'pos:other')).toEqual({ found: false });
});
