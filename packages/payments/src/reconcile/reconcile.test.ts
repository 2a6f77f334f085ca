import { failure, heldReply, inTurn, settle } from '@brivel/api/testing';
import { connectivityStore, setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { openOfflineDatabase } from '@brivel/offline';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { KeptApproval } from '.';
import { createCardRecording, createSavedOrderCardRecording } from '../checkout/card-recording';
import { findReusableStripeTerminalAttempt, saveStripeTerminalAttempt } from '../terminal';
import { cartLine, storeSnapshot, ticketWith } from '../testing';
import { startApp, taken } from '../testing/start-app';
import { createReconcileServices } from './reconcile-services';

const RECORD = 'POST order/payment/paid/card-reader/44/pi_9';
const UNCLAIMED = 'brivel_stripe_forwarded_unclaimed';
const DAY = 86_400_000;

const setOnline = (networkConnected: boolean) => connectivityStore.setState({ networkConnected });

async function standAtRegister(cashierId: number | null) {
  setActiveCashierSession({ cashierId });
  await settle();
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  setActiveCashierSession({ cashierId: 2 });
});
afterEach(() => void vi.useRealTimers());

describe('a payment that the reader stored', () => {
  test('is recorded once, though its notice comes twice and a flush runs beside it', async () => {
    const held = heldReply();
    const { reconcile, upload, recordings } = await startApp({ [RECORD]: held.reply });
    await reconcile.enqueue(taken());
    await reconcile.enqueue(taken());
    await upload();
    expect(await reconcile.flushPendingReconciles()).toEqual({ forwarded: 0, failed: 0, skipped: 1 });
    await held.release({});
    await upload();
    await reconcile.enqueue(taken('pi_9'));

    expect(recordings().map(({ body }) => body)).toMatchObject([
      { paymentIntentId: 'pi_9', amount: 10.8, offlineReconciled: true },
    ]);
    expect([reconcile.getOutstandingCount(), testDevice.stored.has(UNCLAIMED)]).toEqual([0, false]);
  });

  test('is recorded for a cashier who signed in after the start', async () => {
    const { reconcile, upload, recordings } = await startApp();
    await standAtRegister(7);
    await reconcile.enqueue(taken());
    await upload();
    expect(recordings()).toHaveLength(1);
  });

  test.each([7, null])(
    'waits for its cashier when %s stood there at the upload, also over a restart',
    async (other) => {
      const before = await startApp();
      await before.reconcile.enqueue(taken());
      await standAtRegister(other);
      await before.upload();
      expect([before.recordings().length, before.reconcile.getOutstandingCount()]).toEqual([0, 0]);
      before.stop();

      const after = await startApp();
      expect(after.recordings()).toEqual([]);
      await standAtRegister(2);
      expect(after.recordings()).toMatchObject([{ path: 'order/payment/paid/card-reader/44/pi_9' }]);
      expect(testDevice.stored.get(UNCLAIMED)).toBe('[]');
    },
  );

  test.each([
    ['the connection returns', () => setOnline(false), () => setOnline(true)],
    ['five minutes have passed', () => vi.advanceTimersByTime(299_999), () => vi.advanceTimersByTime(1)],
  ])('is tried again after a refusal when %s, and not before', async (_, before, then) => {
    vi.useFakeTimers({ toFake: ['setInterval'] });
    const { reconcile, upload, recordings } = await startApp({
      [RECORD]: inTurn(failure(409), {}),
      'GET order/admin/44': { id: 44, totalAmount: 10.8 },
    });
    await reconcile.enqueue(taken());
    await upload();
    before();
    await settle();
    expect([recordings().length, reconcile.getFailed().length]).toEqual([1, 1]);
    then();
    await settle();
    expect([recordings().length, reconcile.getFailed().length]).toEqual([2, 0]);
  });

  test('stays pending when its upload failed', async () => {
    const { reconcile, reader } = await startApp();
    await reconcile.enqueue(taken('pi_9'));
    reader.notify({
      type: 'paymentForwarded',
      paymentIntent: { id: 'pi_9' },
      error: { code: 'X', message: 'Declined.' },
    });
    await settle();
    expect(reconcile.getPending()).toHaveLength(1);
  });
});

test.each(['the cashier', 'the queue'])(
  'a waiting card that is resumed is recorded once, with %s first',
  async (first) => {
    const { reconcile, recordings } = await startApp();
    await reconcile.createPendingPaymentWriter()(taken('pi_9'), true);
    if (first === 'the queue') await reconcile.flushPendingReconciles();
    await createCardRecording(() => reconcile).submitCardPresentCheckout({
      bootstrap: storeSnapshot(),
      ticket: ticketWith({ cart: [cartLine()], latestOrderId: 44 }),
      paymentIntentId: 'pi_9',
      gatewayLabel: 'Card Reader',
    });
    await reconcile.flushPendingReconciles();
    expect(recordings()).toMatchObject([{ path: 'order/payment/paid/card-reader/44/pi_9' }]);
  },
);

test.each([
  ['is recorded by the queue', 1],
  ['the service has matched to its order', 0],
])('a waiting card that %s frees the order, and is not resumed for its next charge', async (_, sends) => {
  const { reconcile, recordings } = await startApp();
  await saveStripeTerminalAttempt({ orderId: 44, storeId: 3, totalCents: 1080, clientSecret: 'pi_9_secret_x' });
  await reconcile.createPendingPaymentWriter()(taken('pi_9'), true);
  if (sends === 0) await reconcile.settleOrder(44);
  await reconcile.flushPendingReconciles();
  expect([recordings().length, await reconcile.hasUnrecordedCard(44)]).toEqual([sends, false]);
  expect(await findReusableStripeTerminalAttempt(44, 3, 1080)).toBeNull();
});

test('a card that is still on the reader is no card that the service has matched', async () => {
  const { reconcile } = await startApp();
  await reconcile.enqueue(taken());
  await reconcile.settleOrder(44);
  expect(reconcile.getPending()).toHaveLength(1);
});

test('a card that another cashier finds approved stays one payment', async () => {
  const { reconcile, recordings } = await startApp();
  await reconcile.createPendingPaymentWriter()(taken('pi_9'), true);
  for (const cashierId of [7, 2]) {
    await standAtRegister(cashierId);
    await reconcile.createPendingPaymentWriter()(taken('pi_9'), true);
    await reconcile.flushPendingReconciles();
  }
  expect(recordings()).toHaveLength(1);
});

test('a card whose recording from the queue got no answer is looked up before the cashier records it', async () => {
  const order = { id: 44, totalAmount: 10.8, orderPaymentModelList: [{ amount: 10.8, paymentType: 'card' }] };
  const held = heldReply();
  const { reconcile, recordings } = await startApp({ [RECORD]: inTurn(held.reply(), {}), 'GET order/admin/44': order });
  await reconcile.createPendingPaymentWriter()(taken('pi_9'), true);
  const sending = reconcile.flushPendingReconciles();
  await settle();
  // The cashier has resumed the card meanwhile.
  const card = await reconcile.createApprovalKeeper()(taken('pi_9'));
  await held.release(failure(409, 'Duplicate request'));
  await sending;
  const record = createSavedOrderCardRecording(() => reconcile);
  await card.handOver(() => record(44, 'pi_9', {}));
  await reconcile.flushPendingReconciles();
  expect(recordings()).toHaveLength(1);
});

describe('an approved card', () => {
  const ORDER = 'GET order/admin/44';
  const unpaid = { id: 44, totalAmount: 10.8 };
  const paid = { ...unpaid, orderPaymentModelList: [{ amount: 10.8, paymentType: 'card' }] };
  const approve = async () => {
    const app = await startApp({ [ORDER]: unpaid });
    return { ...app, card: await app.reconcile.createApprovalKeeper()(taken('pi_9')) };
  };
  const fails = () => Promise.reject(new Error('Try again.'));

  test.each<[string, number, (card: KeptApproval) => unknown]>([
    ['is left to its open sheet', 0, () => undefined],
    ['is recorded when its sheet closes', 1, (card) => card.giveUp()],
    ['is not when its sheet closes while handing it over', 0, (card) => card.handOver(card.giveUp)],
    ['is when that has failed', 1, (card) => card.handOver(fails).catch(card.giveUp)],
  ])('%s', async (_, sends, end) => {
    const { card, recordings } = await approve();
    await end(card);
    await settle();
    expect(recordings()).toHaveLength(sends);
  });

  test.each([
    ['before Done is recorded after the restart', false, unpaid, 1, 0],
    ['while it is recorded is not recorded again when the order has it', true, paid, 0, 0],
    ['while it is recorded is recorded when the order lacks it', true, unpaid, 1, 0],
    ['while it is recorded waits until the order can be read', true, {}, 0, 1],
  ])('of an app that ends %s', async (_, isHandedOver, order, sends, waiting) => {
    const { card, stop } = await approve();
    if (isHandedOver) void card.handOver(heldReply().reply);
    await settle();
    stop();
    const { recordings, reconcile } = await startApp({ [ORDER]: order });
    expect([recordings().length, reconcile.getFailed().length]).toEqual([sends, waiting]);
  });

  test('whose answer is lost is not recorded twice by the queue', async () => {
    const { reconcile, recordings } = await startApp({ [RECORD]: failure(409, 'Duplicate request'), [ORDER]: paid });
    await reconcile.createPendingPaymentWriter()(taken('pi_9'), true);
    await reconcile.flushPendingReconciles();
    expect(await reconcile.flushPendingReconciles()).toMatchObject({ forwarded: 1 });
    expect(recordings()).toHaveLength(1);
  });
});

test('waiting payments outlast one failed read of their list', async () => {
  await createReconcileServices()().enqueue(taken('earlier'));
  const reconcile = createReconcileServices()();
  vi.spyOn(device.storage, 'getItem').mockRejectedValueOnce(new Error('The storage is busy.'));
  await reconcile.enqueue(taken('later'));
  expect(reconcile.getPending().map((entry) => entry.localPaymentIntentId)).toEqual(['earlier', 'later']);
});

test('a flush counts its work, mirrors it, and forgets only what was recorded a week ago', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const { reconcile, boot, recordings } = await startApp();
  const db = await openOfflineDatabase('mirror');
  await db.executeSql(`CREATE TABLE stripe_offline_payments (id PRIMARY KEY, order_local_id, payment_intent_id, amount, currency,
    status, stored_offline, created_at, updated_at, offline_details_json)`);
  boot.setDatabase(true, db);
  await settle();
  const write = reconcile.createPendingPaymentWriter();
  await Promise.all([write(taken()), write(taken('pi_9'), true), write(taken('pi_no_order', 0), true)]);

  expect(await reconcile.flushPendingReconciles()).toEqual({ forwarded: 1, failed: 1, skipped: 1 });
  expect(recordings()).toHaveLength(1);
  expect((await db.executeSql('SELECT id, status, amount FROM stripe_offline_payments ORDER BY id')).rows).toEqual([
    { id: 'stripe_corr', status: 'pending', amount: 1080 },
    { id: 'stripe_pi_9', status: 'synced', amount: 1080 },
    { id: 'stripe_pi_no_order', status: 'pending', amount: 1080 },
  ]);
  vi.setSystemTime(Date.now() + 8 * DAY);
  await reconcile.pruneOld();
  const [, stored] = [...testDevice.stored].find(([key]) => key.endsWith('_stripe_offline_reconcile')) ?? [];
  expect(JSON.parse(stored ?? '')).toMatchObject([{ status: 'pending' }, { status: 'failed' }]);
});
