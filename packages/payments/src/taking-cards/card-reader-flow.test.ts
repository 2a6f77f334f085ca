/*
 * Runs the card reader flow against a fake Stripe reader and a scripted service, from finding a
 * reader to handing the payment over or writing it down. `open` starts a flow for order 44 that
 * charges by itself, so the reader's behaviour has to be set up before the call. The reader is
 * replaced for each test and records its calls, charges and stored payments. What is still to be
 * recorded is read from the reconcile services, while the mocked ledger functions show what became
 * of an offline sale.
 */
import { heldReply, type Script, scriptAppService, settle, shown } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device, type Reader } from '@brivel/device';
import { createFakeCardReader, DECLINED_CARD, type FakeCardReader, testDevice } from '@brivel/device/testing';
import { acceptNativeCard, beginNativeCard, releaseNativeCard } from '@brivel/offline';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { type CardReaderInputs, createCardReaderFlow } from '.';
import { createReconcileServices } from '../reconcile/reconcile-services';
import { findReusableStripeTerminalAttempt, getTerminalService, saveStripeTerminalAttempt } from '../terminal';
import { cardTerminal } from '../terminal/card-terminal';

// The ledger is replaced as a whole, and the tests only count and inspect these calls: one begins
// a card, one accepts it, one frees the sale.
vi.mock('@brivel/offline', () => ({
  beginNativeCard: vi.fn<() => void>(),
  acceptNativeCard: vi.fn<() => void>(),
  releaseNativeCard: vi.fn<() => void>(),
}));

/**
 * A Stripe client secret starts with the id of its intent, so this one resumes `pi_7`.
 */
const SECRET = 'pi_7_secret_x';
let reader: FakeCardReader;

/**
 * The order's 15.00 equals the 1500 cents to be charged, so the comparison with the service passes
 * unless a test changes one of the two.
 */
async function open(fields: Partial<CardReaderInputs> = {}, order: Script[string] = { id: 44, totalAmount: 15 }) {
  const service = scriptAppService({
    'GET payment-gateway/client/stripe/connection_token/3': { secret: 'pst_1' },
    'GET order/admin/44': order,
  });
  const reconcile = createReconcileServices();
  const told = {
    onSuccess: vi.fn<CardReaderInputs['onSuccess']>(),
    onDecline: vi.fn<() => void>(),
    onError: vi.fn<() => void>(),
    onClose: vi.fn<() => void>(),
  };
  const inputs: CardReaderInputs = {
    mode: 'card_present',
    totalCents: 1500,
    orderId: 44,
    storeId: 3,
    autoStart: true,
    ...told,
    ...fields,
  };
  const flow = await shown(createCardReaderFlow(() => inputs, reconcile));
  return { flow, service, reconcile: reconcile(), ...told };
}
/**
 * Reads the current `reader` at each call, so it follows the one that `beforeEach` puts in place.
 */
const paramsOf = (call: string) => reader.calls.filter(({ name }) => name === call).map(({ params }) => params);

beforeEach(async () => {
  resetCoreState();
  // The ledger mocks are created once and shared by the tests, so their counts would otherwise add
  // up.
  vi.clearAllMocks();
  await signInForTest();
  setActiveCashierSession({ cashierId: 2 });
  reader = testDevice.cardReader = createFakeCardReader();
  // `cardTerminal` is shared between tests too, and is rebuilt once the new fake reader is in
  // place.
  cardTerminal.rebuild(false, null);
});
// Some tests switch to fake timers; restoring them here works even when such a test fails halfway.
afterEach(() => void vi.useRealTimers());

test('a declined card is tried again, and only the approval is handed over', async () => {
  reader.card = 'declines';
  const { flow, service, onDecline, onSuccess } = await open({ platformFeeCents: 25, locationId: 'tml_1' });
  expect(flow.getState()).toMatchObject({ phase: 'declined', issue: { declineCode: 'insufficient_funds' } });
  expect(onDecline).toHaveBeenCalledTimes(1);
  expect(service.sent()).toContain('POST payments/stripe/declines');
  // There is no approval yet, so this must hand nothing over; the single `onSuccess` call checked
  // further down proves it.
  await flow.finish(false);

  reader.card = 'approves';
  // Two taps at the same moment must make one payment. It is `pi_2` because the declined try had
  // used the first intent.
  await Promise.all([flow.pay(), flow.pay()]);
  await flow.finish(false);
  expect(onSuccess.mock.calls).toEqual([['pi_2', false]]);
  // One search for two tries: the second one keeps the reader that is already connected.
  expect(paramsOf('discoverReaders')).toEqual([{ discoveryMethod: 'internet', simulated: false, locationId: 'tml_1' }]);
  expect(paramsOf('createPaymentIntent')[1]).toMatchObject({
    amount: 1500,
    currency: 'usd',
    applicationFeeAmount: 25,
    metadata: { brivel_order_id: '44', brivel_store_id: '3', brivel_offline_behavior: 'prefer_online' },
  });
  expect(getTerminalService()?.getConnectedReader()).toBe(reader.connected);
});

test.each([
  ['its own, however it is written', ' bar ', 'online', 'Bar'],
  ['the first that is online, when its own is not', 'Bar', 'offline', 'Door'],
  ['the first that is online, when none has its name', 'Terrace', 'online', 'Door'],
  ['the first that is online, when it has no name', null, 'online', 'Door'],
])('of several readers a register takes %s', async (_, stationName, status, label) => {
  setActiveCashierSession({ stationName });
  const smart = { deviceType: 'stripeS700', serialNumber: 'S-1' };
  // Kitchen is first but offline, and one online reader has no label. So neither taking the first
  // of the list nor matching a missing name with a missing label would give the expected reader.
  reader.readers = [
    { ...smart, label: 'Kitchen', status: 'offline' },
    { ...smart, label: 'Door', status: 'online' },
    { ...smart, status: 'online' },
    { ...smart, label: 'Bar', status },
  ];
  await open();
  expect(reader.connected).toMatchObject({ label });
});

/**
 * Without a status, only the name or the place in the list can decide between these two.
 */
const SMART_READERS = ['Door', 'Bar'].map((label) => ({ deviceType: 'stripeS700', serialNumber: label, label }));

test.each<[string, CardReaderInputs['readPageStation'], string]>([
  ['the reader of its station', async () => 'Bar', 'Bar'],
  ['the first reader, when its station has none', async () => 'Terrace', 'Door'],
  ['the reader of the device’s station, when it names none', async () => null, 'Door'],
  ['the reader of the device’s station, when the list can’t be read', () => Promise.reject(new Error('Down')), 'Door'],
])('a card of the hosted page goes to %s', async (_, readPageStation, label) => {
  // The device's own station is Door, which is also the first reader, so a card that goes to Bar
  // can only have followed the answer of the page.
  setActiveCashierSession({ stationName: 'Door' });
  reader.readers = SMART_READERS;
  await open({ readPageStation });
  expect(reader.connected).toMatchObject({ label });
});

test.each<[string, Partial<CardReaderInputs>, Partial<Reader>]>([
  ['a single reader', {}, {}],
  ['Tap to Pay', { mode: 'tap_to_pay' }, { deviceType: 'tapToPay' }],
])('a slow list of stations holds up no card of %s', async (_, fields, found) => {
  reader.readers = SMART_READERS.slice(0, 1).map((one) => ({ ...one, ...found }));
  // The promise never settles. With one reader, or with Tap to Pay, there is nothing to choose, so
  // the charge must not wait for it.
  await open({ ...fields, readPageStation: () => new Promise(() => undefined) });
  expect(reader.charged).toHaveLength(1);
});

// After the device's search for itself fails, another reader is taken only if it bears the
// station's name. There is no fallback to the first one, unlike for an ordinary register.
test.each([
  ['none but its own', 'Kitchen', undefined],
  ['its own', 'Bar', 'Bar'],
  ['none, when its station has no name', null, undefined],
])('a smart reader that fails to find itself takes, of the others, %s', async (_, stationName, label) => {
  vi.useFakeTimers();
  testDevice.buildConfig.APPS_ON_DEVICES = 'true';
  setActiveCashierSession({ stationName });
  reader.readers = SMART_READERS;
  // A call is already in the list when `before` runs, so a length of 1 means the first search, and
  // later ones succeed.
  reader.before = (name) =>
    name === 'discoverReaders' && paramsOf(name).length === 1 ? { code: 'X', message: 'No.' } : undefined;
  const { flow } = await open();
  // Ten seconds are four times the 2.5 s that one way of searching is given.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(reader.connected?.label).toBe(label);
  // The row that found its reader is done; the other two go on to a second try.
  if (label) return;
  expect(flow.getState().issue?.message).toMatch(/^No Stripe card readers were found/);

  // The device now finds itself, and is connected although the station is called Kitchen or
  // nothing at all: its own reader needs no matching name.
  reader.readers = SMART_READERS.slice(0, 1);
  await flow.pay();
  expect(paramsOf('connectReader')).toMatchObject([{ discoveryMethod: 'appsOnDevices' }]);
});

test('a sheet that goes while the reader waits for a card leaves it free for the next payment', async () => {
  reader.card = 'hangs';
  const { flow } = await open();
  // Leaving must end the wait for a card, because the next `open` uses the same reader.
  flow.leave();
  await settle();
  reader.card = 'approves';
  expect((await open()).flow.getState()).toMatchObject({ phase: 'success', issue: null });
});

test('less than 50 cents starts nothing', async () => {
  // One cent below the limit not even a search for a reader is made.
  await open({ totalCents: 49 });
  expect(reader.calls).toEqual([]);
});

// The last two columns are the number of cards charged and whether the saved attempt is still
// there afterwards. Only a canceled intent is dropped; a succeeded one becomes the payment without
// another card.
test.each([
  ['succeeded', { phase: 'success', payment: { paymentIntentId: 'pi_7' } }, 0, true],
  ['requiresPaymentMethod', { phase: 'success', payment: { paymentIntentId: 'pi_7' } }, 1, true],
  [
    'processing',
    { issue: { message: 'The existing reader payment is still processing. Retry shortly; do not charge again.' } },
    0,
    true,
  ],
  ['canceled', { phase: 'preflight', payment: null }, 0, false],
])('resuming an intent that is %s', async (status, state, charges, isKept) => {
  reader.intents.set('pi_7', { id: 'pi_7', status });
  // Order, store and total are the key by which the attempt is looked up again at the end.
  await saveStripeTerminalAttempt({ orderId: 44, storeId: 3, totalCents: 1500, clientSecret: SECRET });
  const { flow } = await open({ clientSecret: SECRET });
  expect(flow.getState()).toMatchObject(state);
  // The second number is 0 in each row: resuming never creates another intent, beside which the
  // first could still be paid.
  expect([reader.charged.length, paramsOf('createPaymentIntent').length]).toEqual([charges, 0]);
  expect((await findReusableStripeTerminalAttempt(44, 3, 1500)) !== null).toBe(isKept);
});

/**
 * A timeout leaves open whether the card was charged, so by itself it must not free the sale.
 */
const TIMED_OUT = { code: 'REQUEST_TIMED_OUT', message: 'No answer.' };
/**
 * A decline left over from a try before this one. It sits on the intent while the new charge is
 * unanswered or under way, and must not be taken for its answer.
 */
const EARLIER_DECLINE = { lastPaymentError: { declineCode: 'insufficient_funds' } };
/**
 * With these ids the sale is held in the offline ledger, so the outcome shows in the accept and
 * release calls.
 */
const OFFLINE_SALE = {
  orderId: -1_000_000_001,
  nativeOfflineIntentId: 'sale',
  nativeOfflineCorrelationId: 'corr',
};
/**
 * The status of the named payment outweighs the error code: the same timeout counts as a success
 * with `succeeded` and as undecided with `processing`.
 */
const naming = (status: string) => ({ ...TIMED_OUT, paymentIntent: { status, ...EARLIER_DECLINE } });

/** The record and the ledger keep the sale from another payment exactly as long as the card may have paid it. */
describe.each([
  ['no answer', TIMED_OUT, 'preflight'],
  ['a charge that is still under way', naming('processing'), 'preflight'],
  ['a charge that needs something else', { ...TIMED_OUT, paymentIntent: { status: 'requiresAction' } }, 'preflight'],
  [
    'a decline that names its payment',
    { ...DECLINED_CARD, paymentIntent: { status: 'requiresPaymentMethod' } },
    'declined',
  ],
  ['a decline that names no payment', DECLINED_CARD, 'declined'],
  ['a decline by the reader', { code: 'DECLINED_BY_READER', message: 'Declined.' }, 'declined'],
  ['a decline without internet', { code: 'OFFLINE_TRANSACTION_DECLINED', message: 'Declined.' }, 'declined'],
  [
    'a payment without a card',
    { code: 'X', message: 'No.', payment_intent: { status: 'requires_payment_method' } },
    'declined',
  ],
  ['a cancellation', { code: 'CANCELED', message: 'The command was canceled.' }, 'turned down'],
  ['a canceled payment', { code: 'X', message: 'No.', paymentIntent: { status: 'canceled' } }, 'turned down'],
  ['an approval', undefined, 'success'],
  ['an approval whose first answer was lost', naming('succeeded'), 'success'],
  [
    'a hold whose first answer was lost',
    { ...DECLINED_CARD, payment_intent: { status: 'requires_capture' } },
    'success',
  ],
])('a charge that is answered with %s', (_, error, reading) => {
  // A cancellation shows the same phase as an unknown outcome, yet it frees the sale and the
  // unknown one does not. The separate reading keeps the two apart.
  const phase = reading === 'turned down' ? 'preflight' : reading;
  beforeEach(() => {
    // An approval has no error, so the fake reader then confirms as usual.
    reader.before = (name) => (name === 'confirmPaymentIntent' ? error : undefined);
  });

  test('online', async () => {
    reader.intents.set('pi_7', { id: 'pi_7', status: 'requiresPaymentMethod', ...EARLIER_DECLINE });
    await saveStripeTerminalAttempt({ orderId: 44, storeId: 3, totalCents: 1500, clientSecret: SECRET });
    const { flow, reconcile } = await open({ clientSecret: SECRET });
    expect(flow.getState()).toMatchObject({ phase, payment: phase === 'success' ? { paymentIntentId: 'pi_7' } : null });
    flow.cancel();
    await settle();
    // With the intent gone from the reader, the answer below rests on what was written down.
    reader.intents.delete('pi_7');
    // Declines and cancellations have no entry here, so `undefined` is expected: no record may
    // hold back the next payment.
    const status = { success: 'forwarded', preflight: 'asked' }[reading];
    expect((await reconcile.findUnrecordedCard(44))?.status).toBe(status);
  });

  test('in the offline ledger', async () => {
    const { flow } = await open(OFFLINE_SALE);
    expect(flow.getState().phase).toBe(phase);
    expect(vi.mocked(acceptNativeCard).mock.calls.length).toBe(phase === 'success' ? 1 : 0);
    // An undecided charge is neither accepted nor released, so its sale stays closed to another
    // payment.
    expect(vi.mocked(releaseNativeCard).mock.calls.length).toBe(/declined|turned down/.test(reading) ? 1 : 0);
  });
});

test('a payment that comes back without a card, though no error says why, frees its sale', async () => {
  // The call succeeds, so the returned status is the only sign that no card has paid.
  reader.confirmPaymentIntent = async (sent) => ({ paymentIntent: { ...sent, status: 'requiresPaymentMethod' } });
  expect((await open(OFFLINE_SALE)).flow.getState().phase).toBe('preflight');
  expect(releaseNativeCard).toHaveBeenCalledOnce();
});

test.each([
  ['has paid', { paid: true }, {}, 'Order #44 was already paid.'],
  ['has deleted', { deleted: true }, {}, 'Order #44 was deleted meanwhile.'],
  ['has paid a part of', { orderPaymentModelList: [{ amount: 5 }] }, {}, /^Order #44 has changed/],
  ['has added to', { totalAmount: 20 }, {}, /^Order #44 has changed/],
  ['has added to', { totalAmount: 20 }, { chargesOwnAmount: true }, undefined],
])('no card is charged for an order that another station %s by then: %o %o', async (_, change, fields, refusal) => {
  // The change is laid over the order that the service returns, while the flow still means to
  // charge 1500 cents.
  const { flow } = await open(fields, { id: 44, totalAmount: 15, ...change });
  // No refusal means that the card is charged: with `chargesOwnAmount` a new order total of 20.00
  // does not stand in the way of 15.00.
  expect(reader.charged).toHaveLength(refusal ? 0 : 1);
  if (refusal) expect(flow.getState().issue?.message).toMatch(refusal);
});

test('a service that is silent about the order holds up no card', async () => {
  vi.useFakeTimers();
  // This reply is never released, so only a time limit can let the charge go ahead, and it must
  // have passed after 3 seconds.
  await open({}, heldReply().reply);
  await vi.advanceTimersByTimeAsync(3000);
  expect(reader.charged).toHaveLength(1);
});

test("a reader that is still connected for another business takes this one's card with this one's token", async () => {
  const first = await open();
  await first.flow.finish(false);
  await signInForTest({ tenant: 'other' });
  // Emptied so that the first entry is the first call made for the second business.
  reader.calls.length = 0;
  const { flow, service } = await open();
  expect(flow.getState().phase).toBe('success');
  // The old credentials must go before anything else is asked of the reader, or the new payment
  // could run on the first business's token.
  expect(reader.calls[0]?.name).toBe('clearCredentials');
  const token = service.requests.find(({ path }) => path.includes('connection_token'));
  expect(token?.headers).toMatchObject({ 'tenant-name': 'other' });
});

describe('finding a reader', () => {
  test('each way is given 2.5 s, and then the cashier is told', async () => {
    vi.useFakeTimers();
    reader.readers = [];
    const { flow } = await open();
    // Two ways are tried one after the other, 2.5 s each. At 4.9 s the second is still searching;
    // at 5 s both have run out, and each search has been canceled.
    await vi.advanceTimersByTimeAsync(4900);
    expect(flow.getState().statusMessage).toBe('Looking for a Bluetooth reader...');
    await vi.advanceTimersByTimeAsync(100);
    expect(flow.getState().issue?.message).toMatch(/^No Stripe card readers were found/);
    expect(paramsOf('cancelDiscovering')).toHaveLength(2);
  });

  test('a way that fails gives way to the next, and a reader that is online comes first', async () => {
    // The offline reader is listed first, so connecting the online one shows that status decides
    // before order.
    reader.readers = ['offline', 'online'].map((status) => ({ deviceType: 'stripeM2', serialNumber: status, status }));
    reader.before = (name) =>
      name === 'discoverReaders' && paramsOf(name).length === 1 ? { code: 'X', message: 'No.' } : undefined;
    await open({ locationId: 'tml_1' });
    expect(paramsOf('connectReader')).toMatchObject([
      { discoveryMethod: 'bluetoothScan', locationId: 'tml_1', reader: { serialNumber: 'online' } },
    ]);
  });

  test('Tap to Pay lets go of a card reader, and says what an insecure device needs', async () => {
    // A reader left connected from before has to be disconnected before the device itself can act
    // as the reader.
    reader.connected = { deviceType: 'stripeM2', serialNumber: '1' };
    reader.before = (name) =>
      name === 'discoverReaders' ? { code: 'TAP_TO_PAY_INSECURE_ENVIRONMENT', message: 'x' } : undefined;
    const { flow, onError } = await open({ mode: 'tap_to_pay' });
    expect(reader.connected).toBeNull();
    expect(flow.getState().issue?.advice).toMatch(/^Turn off Developer options/);
    expect(onError).toHaveBeenCalledTimes(1);
  });

  test('a build without Tap to Pay looks for nothing', async () => {
    testDevice.buildConfig.TAP_TO_PAY_ENABLED = 'false';
    const { flow } = await open({ mode: 'tap_to_pay' });
    // The build setting is checked before any search, hence the empty list.
    expect([flow.getState().issue?.message, paramsOf('discoverReaders')]).toEqual([
      'This device is not available as a Tap to Pay reader.',
      [],
    ]);
  });
});

describe('a payment that the sheet cannot hand over', () => {
  test.each(['Cancel', 'its sheet has gone', 'another cashier'])(
    'is written down for its cashier when it is confirmed after %s',
    async (event) => {
      // Holds the confirmation open, so that the event happens after the card was presented and
      // before its answer arrives.
      const held = heldReply();
      reader.before = async (name) => {
        if (name === 'confirmPaymentIntent') await held.reply();
      };
      const { flow, reconcile, onError } = await open();
      if (event === 'Cancel') flow.cancel();
      else if (event === 'its sheet has gone') flow.leave();
      else setActiveCashierSession({ cashierId: 7 });
      // The record exists while the answer is still awaited, so a payment whose answer never comes
      // leaves a trace too.
      expect(await reconcile.findUnrecordedCard(44, 'pi_1')).toMatchObject({ status: 'asked' });
      await held.release();

      // The sheet no longer takes part: it shows neither the late approval nor an error.
      expect([flow.getState().payment, onError.mock.calls]).toEqual([null, []]);
      // The payment is kept for the cashier who took it, so cashier 2 has to be back before it is
      // listed.
      setActiveCashierSession({ cashierId: 2 });
      expect(reconcile.getForwarded()).toMatchObject([
        { orderId: 44, localPaymentIntentId: 'pi_1', amountCents: 1500 },
      ]);
    },
  );

  test.each(['is taken away', 'is left to the next cashier'])(
    'is written down when its sheet %s between the approval and Done',
    async (event) => {
      // The payment is approved when this returns, but not yet handed over, as `finish` has not
      // been called.
      const { flow, reconcile, onSuccess, onClose } = await open();
      const stop = flow.start();
      setActiveCashierSession({ cashierId: 7 });
      if (event === 'is taken away') stop();
      else await flow.finish(false);
      await settle();

      // In neither case is it recorded through the caller. The sheet is closed only when the next
      // cashier presses Done; one that was taken away has nothing left to close.
      expect([onSuccess.mock.calls.length, onClose.mock.calls.length]).toEqual([0, event === 'is taken away' ? 0 : 1]);
      setActiveCashierSession({ cashierId: 2 });
      expect(reconcile.getForwarded()).toMatchObject([
        { orderId: 44, localPaymentIntentId: 'pi_1', amountCents: 1500 },
      ]);
    },
  );

  test('is not one whose caller takes the sheet away while recording it', async () => {
    const { flow, reconcile, onSuccess } = await open();
    // `start()` is called right here and returns the function that takes the sheet away, which
    // then runs as the recording itself.
    onSuccess.mockImplementation(flow.start());
    await flow.finish(false);
    await settle();
    // A payment that its caller is already recording must not be queued as well, or it would be
    // recorded twice.
    expect([onSuccess.mock.calls.length, reconcile.getOutstandingCount()]).toEqual([1, 0]);
  });

  test('is never confirmed when Cancel comes before the card', async () => {
    reader.card = 'hangs';
    const { flow, onError, onClose } = await open();
    flow.cancel();
    await settle();
    // Cancel during the wait also lets go of the reader. The caller hears of a closed sheet, not
    // of an error.
    expect([reader.charged, reader.connected, onError.mock.calls, onClose.mock.calls]).toEqual([[], null, [], [[]]]);
  });

  test('waits under its correlation id when the reader stored it', async () => {
    reader.card = 'storesOffline';
    const { flow, reconcile } = await open();
    // A stored payment goes by this id from its metadata, and the pending list must use the same
    // one for the two to be matched later.
    const paymentIntentId = reader.stored[0]?.metadata?.brivel_offline_correlation_id;
    expect(flow.getState().payment).toEqual({ paymentIntentId, storedOffline: true });
    expect(reconcile.getPending()).toMatchObject([{ localPaymentIntentId: paymentIntentId }]);
  });

  test('is no success for a delivery', async () => {
    reader.card = 'storesOffline';
    reader.intents.set('pi_7', { id: 'pi_7', status: 'requiresPaymentMethod' });
    const { flow, reconcile } = await open({ requireOnline: true, clientSecret: SECRET });
    // `requireOnline` refuses a stored card as payment, yet the card may still be charged later,
    // so it is kept as pending.
    expect(flow.getState().issue?.message).toMatch(/^Delivery payment is pending online reconciliation/);
    expect(reconcile.getPending()).toHaveLength(1);
  });
});

test.each([
  [1500, 'stripeM2', undefined],
  [1501, 'stripeM2', 'The Stripe offline exposure limit is reached.'],
  [1500, 'chipper2X', 'This reader does not support offline payments.'],
])("a ledger's sale of %s cents on a %s that holds 985.00", async (totalCents, deviceType, refusal) => {
  Object.assign(reader, { card: 'storesOffline', connected: { deviceType, serialNumber: '1' } });
  // 985.00 is stored already. Another 15.00 makes 1000.00 and is allowed; 15.01 makes 1000.01 and
  // is refused.
  reader.stored.push({ amount: 98_500, currency: 'usd' });
  const { flow, reconcile } = await open({
    totalCents,
    orderId: -1_000_000_001,
    nativeOfflineIntentId: 'sale',
    nativeOfflineCorrelationId: 'corr',
  });
  expect(flow.getState().issue?.message).toBe(refusal);
  // A refusal comes before the ledger is touched, so there is no begun card to take back.
  expect(beginNativeCard).toHaveBeenCalledTimes(refusal ? 0 : 1);
  expect(vi.mocked(acceptNativeCard).mock.calls).toEqual(refusal ? [] : [['sale', null, true, expect.anything()]]);
  // The ledger keeps this sale itself; an entry in the reconcile queue would count it a second
  // time.
  expect(reconcile.getOutstandingCount()).toBe(0);
});

test('a recording that keeps failing can be left to the queue', async () => {
  const { flow, reconcile, onSuccess, onClose } = await open();
  onSuccess.mockRejectedValue(new Error('The reward was spent.'));
  await flow.finish(false);
  // After a failed recording Cancel does close the sheet, and the payment is passed to the queue
  // instead of being lost.
  flow.cancel();
  await settle();
  expect([onClose.mock.calls.length, reconcile.getForwarded().length]).toEqual([1, 1]);
});

test('finishing is repeated until it works, and never records a recorded payment again', async () => {
  // The saved attempt is for `pi_1`, the first intent of the fake reader, which gives finishing
  // something to clear from the key store.
  await saveStripeTerminalAttempt({ orderId: 44, storeId: 3, totalCents: 1500, clientSecret: 'pi_1_secret_x' });
  const { flow, onSuccess, onClose } = await open();
  onSuccess.mockRejectedValueOnce(new Error('The service is down.'));
  // No recording has failed yet, so Cancel must not close a sheet that holds an approved payment;
  // `onClose` stays uncalled.
  flow.cancel();
  await flow.finish(false);
  expect([flow.getState().recordingError, onClose.mock.calls]).toEqual(['The service is down.', []]);

  // This time the caller records the payment, and the step after it fails.
  vi.spyOn(device.secrets!, 'setItem').mockRejectedValueOnce(new Error('The key store is locked.'));
  await flow.finish(false);
  expect(flow.getState().recordingError).toBe('The key store is locked.');
  await flow.finish(false);
  // Two calls of `onSuccess` for three tries: the first failed, the second worked, and the third
  // only repeated what was left to do. The card was charged once.
  expect([flow.getState().recordingError, onSuccess.mock.calls.length, reader.charged.length]).toEqual([null, 2, 1]);
});
