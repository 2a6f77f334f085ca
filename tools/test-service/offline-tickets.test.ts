import { cashierApi, MOBILE_API_RETRY_POLICY } from '@brivel/api';
import { checkoutPayloadForTest } from '@brivel/api/testing';
import { connectivityStore } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { createOfflineOrderQueue, createSyncProcessor, synchronizeNativeCash } from '@brivel/offline';
import { getStripeOfflineReconcileService, refuseNewTotalOfPaidOrder, saveUnlessTouched } from '@brivel/payments';
import { readOrderAtState } from '@brivel/regulator';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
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
  processor.connectPayments(refuseNewTotalOfPaidOrder);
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

  const { processed, failed } = await nextPass();
  expect(processed + failed).toBe(2);
  // In other words a repeated order may be refused, and waits until it can be looked for.
  if (service.forms.length === 0) expect(failed).toBe(0);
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
  expect(await readOrderAtState(orderId)).toMatchObject({ held: 'free' });
});

describe('a taco that the kitchen has had, changed and saved while offline', () => {
  const ticket = (...names: string[]) =>
    checkoutPayloadForTest({
      storeId: 1,
      clientOrderKey: 'pos:9',
      totalAmount: 5 * names.length,
      orderDetailsModelList: names.map((productName) => ({
        productId: productName.length,
        productName,
        basePrice: 5,
        quantity: 1,
        orderDetailsAddOnModelList: [],
        orderDetailsVariantModels: [],
      })),
    });
  type Change = (id: number) => Promise<unknown>;
  const save =
    (kdsTicketState: 'COMMITTED' | 'PROVISIONAL', ...names: string[]): Change =>
    (id) =>
      cashierApi.orders.saveRunningOrder({ ...ticket(...names), id, kdsTicketState });
  const chargeCard: Change = (orderId) =>
    getStripeOfflineReconcileService().enqueue({
      orderId,
      localPaymentIntentId: 'pi_1',
      amountCents: 500,
      currency: 'usd',
      metadata: { brivel_order_id: String(orderId), brivel_store_id: '1', brivel_terminal_mode: 'card_present' },
    });
  const pay: Change = (id) => cashierApi.orders.markCashPaid(id, { totalAmount: 5, amount: 5 });

  /** What comes of it when other stations change the order before each pass. */
  async function replayAfter(saved: readonly string[], changes: readonly Change[], discount = 0) {
    const { business } = await openOfflineRegister(service);
    const { outbox, nextPass } = launch();
    await saveUnlessTouched({ ...ticket('Taco'), kdsTicketState: 'PROVISIONAL' }, async () => true);
    const order = () => business.demo().orders.find(({ clientOrderKey }) => clientOrderKey === 'pos:9');
    const id = order()?.id ?? 0;
    const { totalAmount, ...lines } = ticket(...saved);
    const payload = {
      ...lines,
      totalAmount: totalAmount - discount,
      discount,
      id,
      kdsTicketState: 'COMMITTED',
    } as const;
    await outbox.saveOrderOffline(payload, 'save');
    for (const change of changes) {
      await change(id);
      await nextPass();
    }
    const sold = order()?.orderDetails.map(({ productName }) => productName);
    const [left] = await outbox.getQueue();
    return { sold, total: order()?.totalAmount, left: left?.error?.replace(String(id), 'N') };
  }

  const CHANGED = 'Order #N was changed under Orders or at another station, and was left as it is.';
  const PAID = 'Order #N was paid under Orders or at another station, and was left as it is.';
  const withCola = ['Taco', 'Cola 2'];
  const colaAlone = ['Cola 2'];

  test.each<[string, string[], Change[], string[], string?]>([
    ['nothing', withCola, [async () => undefined], withCola],
    ['a dessert', withCola, [save('PROVISIONAL', 'Taco', 'Churros')], ['Taco', 'Churros'], CHANGED],
    ['both', withCola, [save('COMMITTED', 'Taco', 'Cola 2', 'Churros')], ['Taco', 'Cola 2', 'Churros']],
    [
      'a dessert, and later the cola',
      withCola,
      [save('COMMITTED', 'Taco', 'Churros'), save('COMMITTED', 'Taco', 'Churros', 'Cola 2')],
      ['Taco', 'Churros', 'Cola 2'],
    ],
    ['a payment', withCola, [pay], ['Taco'], PAID],
    [
      'a card that is not on it yet',
      withCola,
      [chargeCard],
      ['Taco'],
      'A card was already approved for order #N. Do not charge it again: its payment is recorded as soon as the cashier who took it is signed in and online.',
    ],
    ['nothing, where the taco was taken off', colaAlone, [async () => undefined], colaAlone],
    [
      'a dessert, where the taco was taken off',
      colaAlone,
      [save('COMMITTED', 'Taco', 'Churros')],
      ['Taco', 'Churros'],
      CHANGED,
    ],
  ])('keeps what it got elsewhere: %s', async (_, saved, changes, sold, left) => {
    expect(await replayAfter(saved, changes)).toEqual({ sold, total: 5 * sold.length, left });
  });

  test.each([
    [0, undefined],
    [1, CHANGED],
  ])('keeps a tip that was added elsewhere, and after a discount of %d here somebody has to look', async (...row) => {
    const [discount, left] = row;
    const tipped = { ...ticket('Taco'), tips: 3, totalAmount: 8, kdsTicketState: 'COMMITTED' } as const;
    const tip: Change = (id) => cashierApi.orders.saveRunningOrder({ ...tipped, id });
    expect(await replayAfter(['Taco'], [tip], discount)).toEqual({ sold: ['Taco'], total: 8, left });
  });
});
