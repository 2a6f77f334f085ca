/*
 * Drives the reconcile service through a started app with scripted replies, and judges it by the
 * requests that go out, by what findUnrecordedCard still answers for an order and by what the
 * device has stored. A card comes onto the list through enqueue, a pending payment writer,
 * openCard or recordByHand; then an upload notice, a sheet, a change of session or a flush moves
 * it on, and the sends are counted. A second startApp after `stop` plays a restart on the same
 * storage. Cashier 2 of one account is signed in before each test, and a test that needs somebody
 * else changes that itself.
 */
import { failure, heldReply, inTurn, type Script, settle } from '@brivel/api/testing';
import { authStore, connectivityStore, setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { type CardError, type CardReaderNotice, device, type ReaderPaymentIntent } from '@brivel/device';
import { createFakeKeyedCard, DECLINED_CARD, testDevice } from '@brivel/device/testing';
import {
  acceptNativeCard,
  beginNativeCard,
  nativeCardRows,
  openOfflineDatabase,
  prepareNativeOfflineCard,
} from '@brivel/offline';
import { answeringDialogs, cashRequest, ENABLE_OFFLINE, openPreparedRegister } from '@brivel/offline/testing';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { ordersRepository } from '@brivel/api';
import type { CardAtSheet, ReconcileSubmitFn, StripeOfflineReconcileService, TakenCardPayment } from '.';
import { createCardRecording } from '../checkout/card-recording';
import { findReusableStripeTerminalAttempt, saveStripeTerminalAttempt } from '../terminal';
import { cartLine, storeSnapshot, ticketWith } from '../testing';
import { startApp, taken } from '../testing/start-app';
import { createReconcileServices } from './reconcile-services';
import type { SendCard } from './record-on-order';

/**
 * Order 44 under the id that Stripe gave. `taken()` starts out as 'corr', so its request takes
 * this path only after an upload has brought 'pi_9'.
 */
const RECORD = 'POST order/payment/paid/card-reader/44/pi_9';
const UNCLAIMED = 'brivel_stripe_forwarded_unclaimed';
const DAY = 86_400_000;

const setOnline = (networkConnected: boolean) => connectivityStore.setState({ networkConnected });

const recordByHand = (reconcile: StripeOfflineReconcileService) =>
  reconcile.recordByHand(taken('pi_9'), ({ send }) =>
    send((key) => ordersRepository.createCardPayment(44, 'pi_9', { amount: 5 }, key)),
  );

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

/**
 * The spread comes after the id, so an intent may bring its own: upload({ id: 'pi_10' }) tells of
 * pi_10, upload({}) of pi_9.
 */
const upload = (intent: ReaderPaymentIntent, error?: CardError) =>
  ({ type: 'paymentForwarded', paymentIntent: { id: 'pi_9', ...intent }, error }) as const;

describe('a payment that the reader stored', () => {
  // The held reply keeps the first request open, so the flush meets the card while its `inHandOf`
  // is 'request'.
  test('is recorded once, though its notice comes twice and a flush runs beside it', async () => {
    const held = heldReply();
    const { reconcile, upload, recordings } = await startApp({ [RECORD]: held.reply });
    await reconcile.enqueue(taken());
    await reconcile.enqueue(taken());
    await upload();
    // The card is 'forwarded' but in hand, so submit counts it as skipped and sends nothing.
    expect(await reconcile.flushPendingReconciles()).toEqual({ forwarded: 0, failed: 0, skipped: 1 });
    await held.release({});
    // The card is 'reconciled' by now. markForwarded passes over it, while findReported still
    // finds it, so the notice isn't remembered as unclaimed either.
    await upload();
    await reconcile.enqueue(taken('pi_9'));

    expect(recordings().map(({ body }) => body)).toMatchObject([
      { paymentIntentId: 'pi_9', amount: 10.8, offlineReconciled: true },
    ]);
    expect([reconcile.getOutstandingCount(), testDevice.stored.has(UNCLAIMED)]).toEqual([0, false]);
  });

  // submit compares the card's owner with the one captured in setSubmitFn, so the app has to set
  // the submitter again when the cashier changes. With cashier 2's submitter this card would be
  // skipped.
  test('is recorded for a cashier who signed in after the start', async () => {
    const { reconcile, upload, recordings } = await startApp();
    await standAtRegister(7);
    await reconcile.enqueue(taken());
    await upload();
    expect(recordings()).toHaveLength(1);
  });

  // The upload has to be noted even when its card can't be sent. Under another cashier of the same
  // scope the entry becomes 'forwarded' and waits; where the list doesn't know the card, the
  // notice is put aside and offered again by a later flush.
  test.each<[string, () => Promise<unknown>]>([
    ['another cashier', () => standAtRegister(7)],
    ['nobody', () => standAtRegister(null)],
    ['another account', () => signInForTest({ id: 13 })],
  ])('waits for its cashier when %s stood there at the upload, also over a restart', async (_, takeOver) => {
    const before = await startApp();
    await before.reconcile.enqueue(taken());
    await takeOver();
    await before.upload();
    // The count covers just the cards of whoever is signed in, so a zero here doesn't mean that
    // the card is gone.
    expect([before.recordings().length, before.reconcile.getOutstandingCount()]).toEqual([0, 0]);
    before.stop();

    const after = await startApp();
    expect(after.recordings()).toEqual([]);
    await signInForTest();
    await standAtRegister(2);
    await settle();
    expect(after.recordings()).toMatchObject([{ path: 'order/payment/paid/card-reader/44/pi_9' }]);
  });

  test.each([
    ['the connection returns', () => setOnline(false), () => setOnline(true)],
    ['five minutes have passed', () => vi.advanceTimersByTime(299_999), () => vi.advanceTimersByTime(1)],
  ])('is tried again after a refusal when %s, and not before', async (_, before, then) => {
    // Faked before the app starts, or its interval would run on real time. Promises and the other
    // timers aren't held up.
    vi.useFakeTimers({ toFake: ['setInterval'] });
    // The order lists no payment, so after the 409 the card is 'failed' and stays due. The second
    // send gets the empty reply.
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

  // The last column is the status in which the card still bars order 44. A failed upload leaves it
  // 'pending', because the reader keeps the payment and tries again. A decline or a canceled
  // payment brings no money, so the order is free and staff are told.
  test.each<[string, CardReaderNotice & { readonly type: 'paymentForwarded' }, string | undefined]>([
    ['fails', upload({}, { code: 'X', message: 'No route.' }), 'pending'],
    ['ends with a decline', upload({ status: 'requiresPaymentMethod' }, DECLINED_CARD), undefined],
    ['ends with a decline that comes as no error', upload({ status: 'requiresPaymentMethod' }), undefined],
    ['ends with a canceled payment', upload({ status: 'canceled' }, { code: 'X', message: 'Gone.' }), undefined],
  ])('whose upload %s keeps its order from another charge only if it may still pay it', async (_, notice, status) => {
    const { reconcile, reader, recordings } = await startApp();
    await reconcile.enqueue(taken('pi_9'));
    reader.notify(notice);
    await settle();
    await reconcile.flushPendingReconciles();
    expect((await reconcile.findUnrecordedCard(44))?.status).toBe(status);
    expect([reconcile.getPending().length, reconcile.getOutstandingCount()]).toEqual(status ? [1, 1] : [0, 0]);
    expect(testDevice.dialogs.map(({ title }) => title)).toEqual(status ? [] : ['An offline sale got no money']);
    expect(recordings().filter(({ path }) => path.startsWith('order/'))).toEqual([]);
  });

  // Cashier 7 hears of cards that cashier 2 took. findReported goes through the scope's whole
  // list, so both are moved although neither is cashier 7's to send.
  test('whose upload is told to another cashier bars its order for as long as Stripe has its money', async () => {
    const { reconcile, reader } = await startApp();
    await reconcile.enqueue(taken('pi_9'));
    await reconcile.enqueue(taken('pi_10', 45));
    await standAtRegister(7);
    reader.notify(upload({}));
    reader.notify(upload({ id: 'pi_10', status: 'canceled' }));
    await settle();
    expect(await reconcile.findUnrecordedCard(45)).toBeNull();
    // A lost answer that nobody can ask about would have freed its order after a day. A
    // 'forwarded' card doesn't lapse in four.
    vi.spyOn(device.clock, 'now').mockReturnValue(device.clock.now() + 4 * DAY);
    expect(await reconcile.findUnrecordedCard(44)).toMatchObject({ status: 'forwarded' });
  });
});

test.each(['the cashier', 'the queue'])(
  'a waiting card that is resumed is recorded once, with %s first',
  async (first) => {
    const { reconcile, recordings } = await startApp();
    await reconcile.createPendingPaymentWriter()(taken('pi_9'), true);
    if (first === 'the queue') await reconcile.flushPendingReconciles();
    // If the queue was first, the card is 'reconciled' and `send` has nothing left to do. If the
    // cashier is, the flush below passes over it.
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
  // Without a saved attempt the last expectation would hold for nothing.
  await saveStripeTerminalAttempt({ orderId: 44, storeId: 3, totalCents: 1080, clientSecret: 'pi_9_secret_x' });
  await reconcile.createPendingPaymentWriter()(taken('pi_9'), true);
  // Marks the card as recorded and forgets its attempt without a request, so the flush finds
  // nothing to send.
  if (sends === 0) await reconcile.settleOrder(44);
  await reconcile.flushPendingReconciles();
  expect([recordings().length, await reconcile.findUnrecordedCard(44)]).toEqual([sends, null]);
  expect(await findReusableStripeTerminalAttempt(44, 3, 1080)).toBeNull();
});

describe('behind the hosted page, an approved card', () => {
  // Joined in this order, with an absent header left blank: cashier 2 at station 5 without a
  // drawer gives '2,5,'.
  const TAKEN_BY = ['x-acting-cashier-id', 'x-active-station-id', 'x-active-drawer-id'];
  const REQUEST = 'POST order/payment/paid/card-reader/44/pi_9';
  // A typed card takes two requests, the payment and then the order's mark as paid.
  const TYPED = ['POST order/payment/partial-pay/manual-card/44', 'PATCH order/paid/44'];

  // After the name come the payment, the cashier who takes it, who comes next, the requests
  // expected and their seller headers. A colleague's session is enough to send the card, yet it
  // goes out in its taker's name, or in the colleague's if it names nobody. Under another account
  // or store it waits.
  test.each<[string, () => TakenCardPayment, number | null, () => Promise<unknown>, string[], string]>([
    ['is recorded while a colleague works there', () => taken('pi_9'), 2, () => standAtRegister(7), [REQUEST], '2,5,'],
    ['that was typed is, too', typedCard, 2, () => standAtRegister(7), TYPED, '2,5,'],
    ['that names nobody goes by the colleague', () => taken('pi_9'), null, () => standAtRegister(7), [REQUEST], '7,5,'],
    ['waits while another account is signed in', () => taken('pi_9'), 2, () => signInForTest({ id: 13 }), [], ''],
    ['waits while another store is open', () => taken('pi_9'), 2, () => signInForTest({ storeId: 4 }), [], ''],
  ])('%s', async (_, payment, cashierId, takeOver, requests, takenBy) => {
    // A hosted page makes canSubmit accept a card whose owner isn't the submitter's.
    testDevice.buildConfig.WEB_APP_URL = 'https://pos.test/';
    setActiveCashierSession({ cashierId, stationId: 5 });
    const { reconcile, service } = await startApp();
    // The writer fixes the owner when it is created, so the card stays with `cashierId` although
    // somebody else takes over next.
    await reconcile.createPendingPaymentWriter()(payment(), true);
    await takeOver();
    await settle();
    const sent = service.requests.filter(({ method }) => method !== 'GET');
    expect(sent.map(({ method, path }) => `${method} ${path}`)).toEqual(requests);
    for (const { headers } of sent) expect(TAKEN_BY.map((name) => headers[name]).join()).toBe(takenBy);
  });
});

test('a card that an expired sign-in kept off its order is on it once the token is renewed', async () => {
  const release = authStore.takeRenewal();
  onTestFinished(() => release?.());
  const { reconcile, recordings, reader } = await startApp({ [RECORD]: inTurn(failure(401), {}) });
  await reconcile.createPendingPaymentWriter()(taken('pi_9'), true);
  await reconcile.flushPendingReconciles();
  // A 401 says nothing against the payment: the card stays 'forwarded' and doesn't become
  // 'failed'.
  expect([recordings().length, reconcile.getForwarded().length]).toEqual([1, 1]);
  const calls = reader.calls.length;
  // No flush is called after this, so the new token itself has to set off the second send, and
  // without a call to the reader.
  await authStore.setAuth('renewed', 'acme', { preserveLogin: true });
  await settle();
  expect([recordings().length, reconcile.getOutstandingCount(), reader.calls.length]).toEqual([2, 0, calls]);
});

test('a card that is still on the reader is no card that the service has matched', async () => {
  const { reconcile } = await startApp();
  // Written without `forwarded`, so it is 'pending', the status that settleOrder leaves alone.
  await reconcile.enqueue(taken());
  await reconcile.settleOrder(44);
  expect(reconcile.getPending()).toHaveLength(1);
});

// The writer looks for a known card over the whole list. Were it to look under its own cashier
// alone, cashier 7 would add a second entry for the same PaymentIntent.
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

// sendOrFail turns the false into an error, so recordOnOrder can't take it for a recorded payment.
test('a card whose sender answers false is not on its order, and is sent again under its key', async () => {
  const { reconcile } = await startApp();
  const send = vi.fn<ReconcileSubmitFn>().mockResolvedValueOnce(false).mockResolvedValue(true);
  reconcile.setSubmitFn(send);
  await reconcile.createPendingPaymentWriter()(taken('pi_9'), true);
  expect(await reconcile.flushPendingReconciles()).toEqual({ forwarded: 0, failed: 1, skipped: 0 });
  expect(await reconcile.flushPendingReconciles()).toEqual({ forwarded: 1, failed: 0, skipped: 0 });
  // The key names the order and the payment, not the try, so a repeated request can be told from a
  // new one.
  expect(send.mock.calls.map(([, key]) => key)).toEqual(['card:44:pi_9', 'card:44:pi_9']);
});

describe('an approved card', () => {
  const ORDER = 'GET order/admin/44';
  const unpaid = { id: 44, totalAmount: 10.8 };
  // From here the card is in the hand of its sheet, and the queue leaves it alone until the sheet
  // lets go of it. `script` comes last, so a test may replace the unpaid order.
  const approve = async (script: Script = {}) => {
    const app = await startApp({ [ORDER]: unpaid, ...script });
    const card = app.reconcile.openCard();
    await card.approve(taken('pi_9'));
    return { ...app, card };
  };
  const fails = () => Promise.reject(new Error('Try again.'));

  // Closing the sheet sends the card, except in the middle of a handover, when whoever got it may
  // be sending it. Once the handover has failed, closing sends it after all. giveUp is passed
  // without its object, so it can't depend on `this`.
  test.each<[string, number, (card: CardAtSheet) => unknown]>([
    ['is left to its open sheet', 0, () => undefined],
    ['is recorded when its sheet closes', 1, (card) => card.giveUp()],
    ['is recorded when its sheet finds nobody to do it', 1, (card) => card.handOver(() => false)],
    ['is not when its sheet closes while handing it over', 0, (card) => card.handOver(card.giveUp)],
    ['is when that has failed', 1, (card) => card.handOver(fails).catch(card.giveUp)],
  ])('%s', async (_, sends, end) => {
    const { card, recordings } = await approve();
    await end(card);
    await settle();
    expect(recordings()).toHaveLength(sends);
  });

  test.each(['before Done', 'while it is recorded'])(
    'of an app that ends %s is recorded after the restart, and counts once',
    async (moment) => {
      const { card, stop, reconcile } = await approve();
      // Its reply is never released, so the recording is still under way when the app ends.
      const send = vi.fn<SendCard>(heldReply().reply);
      const record = () => reconcile.recordByHand(taken('pi_9'), (byHand) => byHand.send(send));
      if (moment !== 'before Done') void card.handOver(record);
      await settle();
      stop();
      const { recordings } = await startApp({ [ORDER]: unpaid });
      const keys = recordings().map(({ headers }) => headers['x-idempotency-key']);
      // The restarted app sends the card under the same key that the broken-off call had, and by
      // that the two count as one.
      expect(keys).toEqual(['card:44:pi_9']);
      expect(send.mock.calls).toEqual(moment === 'before Done' ? [] : [keys]);
    },
  );

  // The number is how many sends it takes. After 'Duplicate request' the order's payments decide:
  // a card, or a payment that names no kind, is taken for this one and ends it at 1. Cash, told by
  // its type or its title, isn't, and the card is sent again. In the last row a card payment of 5
  // is enough beside the other message.
  test.each([
    ['covered by a card', [{ amount: 10.8, paymentType: 'card' }], 'Duplicate request', 1],
    ['paid in cash', [{ amount: 10.8, paymentType: 'cash' }], 'Duplicate request', 2],
    ['paid in cash by another name', [{ amount: 10.8, title: 'Cash On Delivery' }], 'Duplicate request', 2],
    ['paid in a way that it leaves out', [{ amount: 10.8 }], 'Duplicate request', 1],
    ['paid in part', [{ amount: 5, paymentType: 'card' }], 'This request has already been processed.', 1],
  ])('whose answer is lost is on an order that is %s, or is sent again', async (_, payments, message, sends) => {
    const order = { ...unpaid, orderPaymentModelList: payments };
    const { card, reconcile, recordings } = await approve({
      [RECORD]: inTurn(failure(409, message), {}),
      [ORDER]: order,
    });
    // When the handover rejects, giveUp passes the card to the queue, which makes the second send.
    await card.handOver(() => recordByHand(reconcile)).catch(card.giveUp);
    await settle();
    expect([recordings().length, await reconcile.findUnrecordedCard(44)]).toEqual([sends, null]);
  });

  // One send by hand, one after giveUp and one by the flush. Under different keys they might be
  // booked side by side, as the order still owes 19.2 and has room for another 10.8.
  test('that paid a part is sent under one key by the sheet and the queue', async () => {
    const { card, reconcile, recordings } = await approve({
      [RECORD]: inTurn(failure(408), failure(408), {}),
      [ORDER]: { id: 44, totalAmount: 30, orderPaymentModelList: [{ amount: 10.8, paymentType: 'card' }] },
    });
    await card.handOver(() => recordByHand(reconcile)).catch(card.giveUp);
    await settle();
    await reconcile.flushPendingReconciles();
    const keys = recordings().map(({ headers }) => headers['x-idempotency-key']);
    expect([keys.length, new Set(keys).size]).toEqual([3, 1]);
  });

  // takeBackTold approves a told card that covers what is owed. 1080 cents do for an order of
  // 10.8, but not for one of 21.6, which owes 2160. Two hours later there is no such card left to
  // take back.
  test.each([
    ['is taken back from it after a kill', 0, 10.8, 'pi_9'],
    ['is left to it as a part of its order', 0, 21.6, undefined],
    ['is forgotten once its customer has left', 2 * 3_600_000, 10.8, undefined],
  ])('that the hosted page was told of %s', async (_, later, totalAmount, takenBack) => {
    const { card, stop } = await approve();
    await card.handOver(() => 'told');
    stop();
    vi.spyOn(device.clock, 'now').mockReturnValue(device.clock.now() + later);
    const { reconcile, recordings } = await startApp({ [ORDER]: unpaid });
    // Until it is taken back, a told card isn't sent from here and doesn't bar its order.
    expect([recordings().length, await reconcile.findUnrecordedCard(44)]).toEqual([0, null]);
    await reconcile.takeBackTold({ ...unpaid, totalAmount });
    expect((await reconcile.findUnrecordedCard(44))?.localPaymentIntentId).toBe(takenBack);
  });

  test('that is taken back while the hosted page still records it is on its order', async () => {
    const paid = { ...unpaid, paid: true, orderPaymentModelList: [{ amount: 10.8, paymentType: 'card' }] };
    // The service's order is already paid by card, while the `unpaid` copy given to takeBackTold
    // is older. So the card is sent once, refused with the 400, and then found on the order.
    const { card, reconcile, recordings } = await approve({ [ORDER]: paid, [RECORD]: failure(400, 'Already paid.') });
    await card.handOver(() => 'told');
    await reconcile.takeBackTold(unpaid);
    await reconcile.flushPendingReconciles();
    expect([recordings().length, await reconcile.findUnrecordedCard(44)]).toEqual([1, null]);
  });

  test('keeps the next account from charging its order, and another business not', async () => {
    // The refusal leaves the card with its reason and still unrecorded, which is what goes on
    // barring the order.
    const { card, stop } = await approve({ [RECORD]: failure(400, 'No.') });
    card.giveUp();
    await settle();
    stop();
    const findAs = async (account: Parameters<typeof signInForTest>[0]) => {
      await signInForTest(account);
      return (await startApp()).reconcile.findUnrecordedCard(44);
    };
    // The card is on another account's list, yet it is found, because tenant and store are the
    // same.
    expect(await findAs({ id: 13 })).toMatchObject({ localPaymentIntentId: 'pi_9', reason: 'No.' });
    expect(await findAs({ tenant: 'other' })).toBeNull();
    expect(await findAs({ storeId: 4 })).toBeNull();

    // An administrator has the service match it.
    await signInForTest({ id: 13 });
    const next = (await startApp()).reconcile;
    // The card isn't on this account's list, so settleOrder adds it there as recorded, and that
    // entry is what frees the order.
    await next.settleOrder(44);
    expect(await next.findUnrecordedCard(44)).toBeNull();
  });
});

test('a card whose answer was lost is asked about, and recorded though nobody charges its order again', async () => {
  const { reconcile, reader, recordings } = await startApp();
  // The saved attempt is what lets Stripe be asked about the card.
  await saveStripeTerminalAttempt({ orderId: 44, storeId: 3, totalCents: 1080, clientSecret: 'pi_9_secret_x' });
  await reconcile.openCard().ask(taken('pi_9'), settle, () => ({ outcome: 'unknown' }));
  await reconcile.flushPendingReconciles();
  expect(await reconcile.findUnrecordedCard(44)).toMatchObject({ status: 'asked' });

  reader.intents.set('pi_9', { id: 'pi_9', status: 'succeeded' });
  // settleAsked runs before the sends, so a single flush both learns of the approval and records
  // the card.
  await reconcile.flushPendingReconciles();
  expect([recordings().length, await reconcile.findUnrecordedCard(44)]).toEqual([1, null]);
});

test('what Stripe says late of an earlier try does not free a card whose next answer was lost too', async () => {
  const { reconcile, reader } = await startApp();
  await saveStripeTerminalAttempt({ orderId: 44, storeId: 3, totalCents: 1080, clientSecret: 'pi_9_secret_x' });
  const loseAnswer = () => reconcile.openCard().ask(taken('pi_9'), settle, () => ({ outcome: 'unknown' }));
  await loseAnswer();
  reader.intents.set('pi_9', { id: 'pi_9', status: 'requiresPaymentMethod' });
  // Holds Stripe's answer about the first try until a second one has been made.
  const late = heldReply();
  reader.before = async (name) => {
    if (name === 'retrievePaymentIntent') await late.reply();
  };
  const earlier = reconcile.findUnrecordedCard(44);
  await settle();
  // The second try needs another `storedAt`, by which settleAsked sees that the answer it waited
  // for is out of date. In the same millisecond the two tries would look alike.
  vi.spyOn(device.clock, 'now').mockReturnValue(device.clock.now() + 5000);
  await loseAnswer();
  await late.release();
  expect(await earlier).toMatchObject({ status: 'asked' });
});

// typedCard is a const set further down, so the table calls it through an arrow. Named directly
// here, it would be read before it has a value and throw.
test.each([
  ['a reader', () => taken('pi_9')],
  ['a typed card', () => typedCard()],
])('without room on the device, %s charges nothing, and its order stays free', async (_, payment) => {
  const { reconcile } = await startApp();
  const charge = vi.fn(settle);
  vi.spyOn(device.storage, 'setItem').mockRejectedValueOnce(new Error('The storage is full.'));
  const ask = () => reconcile.openCard().ask(payment(), charge, () => ({ outcome: 'approved' }));
  await expect(ask()).rejects.toThrow("can't store the payment");
  // The card has to be stored before it is charged, since a charge without an entry would leave
  // the list knowing nothing of it after a kill.
  expect([charge.mock.calls.length, await reconcile.findUnrecordedCard(44)]).toEqual([0, null]);
  await ask();
  expect(charge).toHaveBeenCalledOnce();
});

/**
 * The mode in its metadata is what makes the card a typed one. Its id and amount are those that
 * `taken` gives.
 */
const typedCard = (): TakenCardPayment => {
  const { metadata, ...payment } = taken('pi_9');
  return { ...payment, metadata: { ...metadata, brivel_terminal_mode: 'manual_card' } };
};

test.each([
  ['approved', 1, null],
  ['turned down', 0, null],
  ['unknown', 0, { status: 'asked' }],
] as const)('a typed card that a kill left without an answer is looked up: %s', async (lookedUp, recorded, left) => {
  const before = await startApp();
  const secrets = { orderId: 44, storeId: 3, totalCents: 1080, clientSecret: 'pi_9_secret_x', publishableKey: 'pk' };
  await saveStripeTerminalAttempt(secrets);
  // The reply stays held, so the app stops with the charge unanswered and the card 'asked'.
  void before.reconcile.openCard().ask(typedCard(), heldReply().reply, () => ({ outcome: 'approved' }));
  await settle();
  before.stop();

  const form = (testDevice.keyedCard = createFakeKeyedCard());
  const { reconcile, recordings } = await startApp();
  expect(await reconcile.findUnrecordedCard(44)).toMatchObject({ status: 'asked' });
  form.lookedUp = lookedUp;
  await reconcile.flushPendingReconciles();
  expect([recordings().length, await reconcile.findUnrecordedCard(44)]).toEqual([
    recorded,
    left && expect.objectContaining(left),
  ]);
  // A reader can't go on with it.
  expect(await findReusableStripeTerminalAttempt(44, 3, 1080)).toBeNull();
});

test('a typed card is not settled before its order is marked paid', async () => {
  // The payment gets through and the mark as paid is refused once, so the card has to stay due
  // until both are done.
  const { reconcile, recordings } = await startApp({ 'PATCH order/paid/44': inTurn(failure(409, 'Busy.'), {}) });
  await reconcile.createPendingPaymentWriter()(typedCard(), true);
  expect(await reconcile.flushPendingReconciles()).toMatchObject({ failed: 1 });
  expect(await reconcile.flushPendingReconciles()).toMatchObject({ forwarded: 1 });
  expect(new Set(recordings().map(({ headers }) => headers['x-idempotency-key'])).size).toBe(1);
});

test('a typed card whose order owes more by now frees it for the rest, and is never taken for the whole', async () => {
  // The order lists the 10.8 but has grown to 12.8, so 2.00 is open and it can't be marked paid.
  const { reconcile, recordings } = await startApp({
    'PATCH order/paid/44': failure(400, 'Payment does not cover the order balance.'),
    'GET order/admin/44': {
      id: 44,
      totalAmount: 12.8,
      orderPaymentModelList: [{ amount: 10.8, paymentType: 'card' }],
    },
  });
  const record = () =>
    reconcile.recordByHand(typedCard(), ({ send }) =>
      send((key) => ordersRepository.createPartialManualCardPayment(44, { amount: 10.8 }, key)),
    );
  await expect(record()).rejects.toThrow(/^Order #44 has this payment, but owes more/);
  // A second try gives the same advice and adds no recording, as the count below shows.
  await expect(record()).rejects.toThrow('owes more');
  await reconcile.flushPendingReconciles();
  expect([recordings().length, await reconcile.findUnrecordedCard(44)]).toEqual([1, null]);
});

test("a reader's card whose order was raised after the charge waits for the old total, and is never booked twice", async () => {
  // The scripted refusal reads this object at each request, so lowering its total further down
  // lets the next send through.
  const order = { id: 44, totalAmount: 13.8, orderPaymentModelList: [] };
  const { reconcile, recordings } = await startApp({
    [RECORD]: () => (order.totalAmount > 10.8 ? failure(400, 'Payment does not cover the order balance.') : {}),
    'GET order/admin/44': order,
  });
  const advice = /^Order #44 was raised after its card had paid \$10\.80\. Change it back to that total/;
  await expect(recordByHand(reconcile)).rejects.toThrow(advice);
  expect(await reconcile.findUnrecordedCard(44)).toMatchObject({ reason: expect.stringMatching(advice) });
  order.totalAmount = 10.8;
  await reconcile.flushPendingReconciles();
  expect(await reconcile.findUnrecordedCard(44)).toBeNull();
  // A send that arrives late is the same to the service as the one that counted.
  expect(new Set(recordings().map(({ path, headers }) => `${path} ${headers['x-idempotency-key']}`)).size).toBe(1);
});

// 10.8 in cash covers the order without the card, so it was paid twice. 5 in cash and 5.8 by card
// make 10.8 as well, but there the card is part of the sum.
test.each([
  ['cash for all of it', { cash: 10.8 }, ['Order #44 was paid twice']],
  ['cash for the rest', { cash: 5, card: 5.8 }, []],
])('staff hear of a card whose order got %s, if it is paid twice', async (_, amounts, titles) => {
  const payments = Object.entries(amounts).map(([paymentType, amount]) => ({ paymentType, amount }));
  const order = { id: 44, paid: true, totalAmount: 10.8, orderPaymentModelList: payments };
  const { reconcile } = await startApp({ [RECORD]: { orderId: 44, order } });
  await reconcile.createPendingPaymentWriter()(taken('pi_9'), true);
  await reconcile.flushPendingReconciles();
  // The second flush must not tell staff again.
  await reconcile.flushPendingReconciles();
  expect(testDevice.dialogs.map(({ title }) => title)).toEqual(titles);
});

test('a card that the reader has stored is not free because Stripe has not heard of it', async () => {
  const { reconcile, reader, upload: uploaded, recordings } = await startApp();
  await saveStripeTerminalAttempt({ orderId: 44, storeId: 3, totalCents: 1080, clientSecret: 'pi_9_secret_x' });
  // The app ended before it heard so.
  await reconcile.openCard().ask(taken('pi_9'), settle, () => ({ outcome: 'unknown' }));
  // By itself this status could free the order. The copy in `reader.stored` outweighs it, since
  // the money may still come with the upload.
  reader.intents.set('pi_9', { id: 'pi_9', status: 'requiresPaymentMethod' });
  reader.stored.push({ id: 'pi_9', amount: 1080, currency: 'usd' });
  expect(await reconcile.findUnrecordedCard(44)).toMatchObject({ status: 'asked' });
  await uploaded();
  expect([recordings().length, await reconcile.findUnrecordedCard(44)]).toEqual([1, null]);
});

test("a card that the reader stored and nobody can ask about reaches its order by the reader's upload", async () => {
  const { reconcile, reader, upload: uploaded, recordings } = await startApp();
  // The app ended before it heard so.
  await reconcile.openCard().ask(taken('pi_9'), settle, () => ({ outcome: 'unknown' }));
  // No attempt is saved, so Stripe can't be asked. Looking for the card has to start the reader,
  // whose upload is then what tells of the payment.
  expect(reader.isInitialized()).toBe(false);
  expect(await reconcile.findUnrecordedCard(44)).toMatchObject({ status: 'asked' });
  expect(reader.isInitialized()).toBe(true);
  await uploaded();
  expect([recordings().length, await reconcile.findUnrecordedCard(44)]).toEqual([1, null]);
});

describe('a card whose answer was lost', () => {
  const loseAnswer = async (reconcile: StripeOfflineReconcileService) => {
    await saveStripeTerminalAttempt({ orderId: 44, storeId: 3, totalCents: 1080, clientSecret: 'pi_9_secret_x' });
    await reconcile.openCard().ask(taken('pi_9'), settle, () => ({ outcome: 'unknown' }));
  };
  // Moves on from the present reading and then holds the clock there.
  const later = (milliseconds: number) =>
    vi.spyOn(device.clock, 'now').mockReturnValue(device.clock.now() + milliseconds);

  test('and that nobody can ask about bars its order for a day at most', async () => {
    const { reconcile } = await startApp();
    await reconcile.openCard().ask(taken('pi_9'), settle, () => ({ outcome: 'unknown' }));
    later(25 * 3_600_000);
    expect(await reconcile.findUnrecordedCard(44)).toBeNull();
  });

  test('is not forgotten over a closed day', async () => {
    const before = await startApp();
    await loseAnswer(before.reconcile);
    before.stop();
    // Longer than the day after which a card that nobody can ask about is let go. This one has its
    // attempt saved.
    later(3 * DAY);
    // Stripe can't be reached yet.
    const { reconcile, reader, recordings } = await startApp();
    reader.intents.set('pi_9', { id: 'pi_9', status: 'succeeded' });
    // findUnrecordedCard asks Stripe itself, so the card becomes 'forwarded' without a flush.
    expect(await reconcile.findUnrecordedCard(44)).toMatchObject({ status: 'forwarded' });
    await reconcile.flushPendingReconciles();
    expect([recordings().length, await reconcile.findUnrecordedCard(44)]).toEqual([1, null]);
  });

  test.each<[string, (reconcile: StripeOfflineReconcileService) => Promise<unknown>]>([
    ['the next payment', (reconcile) => reconcile.findUnrecordedCard(44)],
    ['a sign-out', (reconcile) => reconcile.findLeftBehind().then(([card]) => card ?? null)],
  ])('and that Stripe has yet to charge does not hold up %s, and is asked about again', async (_, find) => {
    const { reconcile, reader, recordings } = await startApp();
    await loseAnswer(reconcile);
    reader.intents.set('pi_9', { id: 'pi_9', status: 'requiresPaymentMethod' });
    expect(await find(reconcile)).toBeNull();
    // The null above was no final verdict: the same card bars its order again once Stripe has the
    // money.
    reader.intents.set('pi_9', { id: 'pi_9', status: 'succeeded' });
    expect(await reconcile.findUnrecordedCard(44)).toMatchObject({ status: 'forwarded' });
    await reconcile.flushPendingReconciles();
    expect(recordings()).toHaveLength(1);
  });
});

test('the upload of an offline sale’s card reaches its ledger, though that could not be written at the time', async () => {
  const { snapshot } = await openPreparedRegister();
  const { ticket, payload } = cashRequest('pos:1');
  const { row } = await answeringDialogs(prepareNativeOfflineCard(snapshot, ticket, payload, 1250), ENABLE_OFFLINE);
  await beginNativeCard(row.intent.id);
  await acceptNativeCard(row.intent.id, null, true);
  const { reconcile, reader } = await startApp();
  const states = async () => (await nativeCardRows()).map(({ state, paymentIntentId }) => [state, paymentIntentId]);

  const { secrets } = device;
  if (!secrets) throw new Error('There is no secure store.');
  // Set right before the notice, so that no earlier read uses up the one failure.
  vi.spyOn(secrets, 'getItem').mockRejectedValueOnce(new Error('The storage is busy.'));
  const metadata = { brivel_offline_correlation_id: row.intent.correlationId };
  // The local id differs from `stripeId`, and the ledger ends up with 'pi_9'. The sale is known by
  // its correlation id.
  reader.notify({ type: 'paymentForwarded', paymentIntent: { id: 'reader-local-id', stripeId: 'pi_9', metadata } });
  await settle();
  expect(await states()).toEqual([['STORED', null]]);
  // The notice was kept as unclaimed. The flush offers it to claim, which hands it to
  // forwardNativeCard because no entry of the list answers to it.
  await reconcile.flushPendingReconciles();
  expect(await states()).toEqual([['FORWARDED', 'pi_9']]);
  expect(testDevice.stored.get(UNCLAIMED)).toBe('[]');
});

test('waiting payments outlast one failed read of their list', async () => {
  await createReconcileServices()().enqueue(taken('earlier'));
  // A new set of services has nothing in memory and must read the list that the first one wrote.
  const reconcile = createReconcileServices()();
  const busy = new Error('The storage is busy.');
  // One failure for each of the two calls below, so the read by enqueue works again.
  vi.spyOn(device.storage, 'getItem').mockRejectedValueOnce(busy).mockRejectedValueOnce(busy);
  // Nor is an order free, or an account done here, whose cards can't be read.
  await expect(reconcile.findUnrecordedCard(44)).rejects.toThrow("can't read its card payments");
  await expect(reconcile.findLeftBehind()).rejects.toThrow("can't read its card payments");
  // Had the failed read been taken for an empty list, this would write 'later' alone over the
  // waiting payment.
  await reconcile.enqueue(taken('later'));
  expect(reconcile.getPending().map((entry) => entry.localPaymentIntentId)).toEqual(['earlier', 'later']);
});

test('a flush counts its work, mirrors it, and forgets only what was recorded a week ago', async () => {
  // Only Date is faked, so the list can age by days while promises and timers run on.
  vi.useFakeTimers({ toFake: ['Date'] });
  const { reconcile, boot, recordings } = await startApp();
  const db = await openOfflineDatabase('mirror');
  // The primary key is what makes INSERT OR REPLACE renew a card's row instead of adding another.
  await db.executeSql(`CREATE TABLE stripe_offline_payments (id PRIMARY KEY, order_local_id, payment_intent_id, amount, currency,
    status, stored_offline, created_at, updated_at, offline_details_json)`);
  boot.setDatabase(true, db);
  await settle();
  const write = reconcile.createPendingPaymentWriter();
  // Writes that run at once must not lose one another's entries. They give a card still on the
  // reader, one that is due and one for no order.
  await Promise.all([write(taken()), write(taken('pi_9'), true), write(taken('pi_no_order', 0), true)]);
  const ofPage = reconcile.openCard();
  await ofPage.approve(taken('pi_told', 45));
  await ofPage.handOver(() => 'told');

  // pi_9 is recorded and pi_no_order fails for want of an order. The pending card and the told one
  // are skipped.
  expect(await reconcile.flushPendingReconciles()).toEqual({ forwarded: 1, failed: 1, skipped: 2 });
  expect(recordings()).toHaveLength(1);
  // pi_no_order is 'failed' on the list but 'pending' in the mirror, which keeps 'failed' for
  // declined cards.
  expect((await db.executeSql('SELECT id, status, amount FROM stripe_offline_payments ORDER BY id')).rows).toEqual([
    { id: 'stripe_corr', status: 'pending', amount: 1080 },
    { id: 'stripe_pi_9', status: 'synced', amount: 1080 },
    { id: 'stripe_pi_no_order', status: 'pending', amount: 1080 },
    { id: 'stripe_pi_told', status: 'synced', amount: 1080 },
  ]);
  // Past the week, pi_9 and the told card go. The pending and the failed one have not reached an
  // order, and stay.
  vi.setSystemTime(Date.now() + 8 * DAY);
  await reconcile.pruneOld();
  const [, stored] = [...testDevice.stored].find(([key]) => key.endsWith('_stripe_offline_reconcile')) ?? [];
  expect(JSON.parse(stored ?? '')).toMatchObject([{ status: 'pending' }, { status: 'failed' }]);
});
