/*
 * Drives a mounted web shell with the messages a page would post, over fake devices and a faked
 * service. `post` sends one message and `takeReplies` hands over the replies gathered since it was
 * last called, so a list also proves that nothing else was sent. Tests compare those replies with
 * the service's requests and the reader's charges. Much of it guards one rule: an approved card
 * gets onto its order once, whether the page or the device records it.
 */
import { heldReply, settle } from '@brivel/api/testing';
import { authStore, pause, setActiveCashierSession } from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import {
  createFakeCardReader,
  createFakeDocuments,
  createFakeLicenseScanner,
  createFakePrinters,
  testCamera,
  testDevice,
  testWebView,
} from '@brivel/device/testing';
import { OfflineDbProvider } from '@brivel/offline';
import { getStripeOfflineReconcileService } from '@brivel/payments';
import { loadPrinterUsbConfig } from '@brivel/printing';
import { toastMessage } from '@brivel/ui/messages';
import { act, fireEvent, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { webSessionMirrored } from '../../session';
import { AndroidStartupFrame } from '../start-up/startup-frame';
import { NativeStorageBootFrame } from '../start-up/storage-boot-frame';
import { loadPage, post, postText, showShell, takeReplies, WEB_APP } from '../testing/shown-shell';

/**
 * Amounts from the page are in cents; the service is sent 15 for these 1500.
 */
const PAYMENT = { mode: 'card_present', storeId: 3, orderId: 44, amountCents: 1500, locationId: 'tml_1' };
const REPORT = { format: 'csv', filename: 'custom-item-transactions-3-2026-01-31', content: 'a,b' };
const SECRET = 'POST payment-gateway/client/stripe/client_secret/3';
const RECORD = 'POST order/payment/paid/card-reader/45/pi_8';
/**
 * Answers by method and path. Tests spread this list and add or replace single routes.
 */
const CARD_SERVICE = {
  'GET order/admin/44': { id: 44 },
  'GET order/admin/45': { id: 45 },
  'GET payment-gateway/client/stripe/connection_token/3': { secret: 'pst_1' },
  [SECRET]: { clientSecret: 'pi_7_secret_x' },
};
/**
 * Stands for a lost answer: the card may or may not have been charged.
 */
const NO_ANSWER = { code: 'REQUEST_TIMED_OUT', message: 'The request timed out.' };
/**
 * The code is null, so the page can't mistake the doubt for a decline or a cancel.
 */
const IN_DOUBT = { message: expect.stringMatching(/charged. Check the order in a minute/), detail: null, code: null };

function attachReader() {
  const reader = (testDevice.cardReader = createFakeCardReader());
  // A Stripe client secret begins with the id of its intent, so "pi_8_secret_x" leads the fake
  // reader to "pi_8".
  for (const id of ['pi_7', 'pi_8', 'pi_9', 'pi_18'])
    reader.intents.set(id, { id, status: 'requiresPaymentMethod', amount: 1500, currency: 'usd' });
  return reader;
}

/**
 * Waits for the button to appear, then lets the work that the click sets off settle.
 */
async function press(name: string): Promise<void> {
  fireEvent.click(await screen.findByRole('button', { name }));
  await act(settle);
}

/**
 * Mounts the shell under the cover and the storage frame. The children are not held back until the
 * database is ready, so messages can arrive before the storage is verified.
 */
const framed = (shell: ReactNode) => (
  <AndroidStartupFrame enabled sessionReady>
    <OfflineDbProvider deferChildrenUntilReady={false}>
      <NativeStorageBootFrame>{shell}</NativeStorageBootFrame>
    </OfflineDbProvider>
  </AndroidStartupFrame>
);

test('the cover lifts only for the page of the newest try, and a failed page can be tried again', async () => {
  await showShell({}, framed);
  // Reads the id from the script that the web view was last given, so it changes with each try.
  const startId = () => /startup-\d+-\d+/.exec(testWebView.props?.scriptBeforeContent ?? '')?.[0];
  const isCovered = () => screen.queryByText('Loading Brivel') !== null;
  const first = startId();
  // Neither a 404 for the page nor a 500 for a picture on it ends the loading.
  act(() => testWebView.props?.onHttpError?.({ statusCode: 404, url: WEB_APP }));
  act(() => testWebView.props?.onHttpError?.({ statusCode: 500, url: `${WEB_APP}logo.png` }));
  expect(isCovered()).toBe(true);

  // A 503 for the page itself does end it, even though the address carries a hash route.
  act(() => testWebView.props?.onHttpError?.({ statusCode: 503, url: `${WEB_APP}#/pos` }));
  screen.getByText('Web app returned 503.');
  await press('Retry');
  // The first try reports late, after Retry has begun a second one. Its id no longer counts, so
  // the cover stays.
  await post('WEB_STARTUP_READY', { startupId: first });
  expect(isCovered()).toBe(true);
  await post('WEB_STARTUP_READY', { startupId: startId() });
  expect(isCovered()).toBe(false);
});

test('a page that never shows leaves the offline register within reach', async () => {
  // Faked before the shell is mounted, so the timers it sets at its start can be moved forward
  // too.
  vi.useFakeTimers();
  const onOpenOfflineRegister = vi.fn();
  await showShell({}, framed, { onOpenOfflineRegister });
  await act(() => vi.advanceTimersByTimeAsync(20_000));
  // Clicked directly, because `press` looks for its button with a waiting query, and the timers
  // are faked.
  fireEvent.click(screen.getByRole('button', { name: 'Use offline register' }));
  expect(onOpenOfflineRegister).toHaveBeenCalledOnce();
});

test('while the storage is unverified, work is refused for good and only the last setting waits', async () => {
  // Only the first opening fails, so the retry further down succeeds.
  vi.spyOn(device.sqlite, 'open').mockRejectedValueOnce(new Error('Disk full'));
  const documents = (testDevice.documents = createFakeDocuments());
  await showShell({}, framed);
  // Two settings of one type: the second must replace the first while both wait.
  await post('SYNC_NATIVE_PRINTER_CONFIG', { usb: { vendorId: 1, productId: 1 } });
  await post('SYNC_NATIVE_PRINTER_CONFIG', { usb: { vendorId: 2, productId: 2 } });
  await post('EXPORT_DOCUMENT', REPORT, 'a');
  expect(takeReplies()).toMatchObject([
    { type: 'DOCUMENT_EXPORT_ERROR', payload: { message: expect.stringContaining('not been verified') } },
  ]);
  // Nothing may reach the saved configuration before the retry.
  expect(await loadPrinterUsbConfig()).toBeNull();

  await press('Retry device preparation');
  await vi.waitFor(async () => expect(await loadPrinterUsbConfig()).toEqual({ vendorId: 2, productId: 2 }));
  // "a" was spent when it was refused, so it gets no reply now, although the storage is ready.
  await post('EXPORT_DOCUMENT', REPORT, 'a');
  // The name would lead out of the folder, so the export is refused and only "c" saves a file.
  await post('EXPORT_DOCUMENT', { ...REPORT, filename: `../${REPORT.filename}` }, 'b');
  await post('EXPORT_DOCUMENT', REPORT, 'c');
  expect(takeReplies().map(({ requestId, payload }) => [requestId, payload])).toEqual([
    ['b', { message: 'Invalid report export.' }],
    ['c', { ok: true }],
  ]);
  expect(documents.saved).toEqual([{ text: 'a,b', filename: `${REPORT.filename}.csv` }]);
});

test('an approved card is told to the page that asked, or else is recorded by the device', async () => {
  attachReader();
  const service = await showShell({ ...CARD_SERVICE, [RECORD]: {} });
  // The approved cards that the device has taken on to record by itself.
  const waiting = () => getStripeOfflineReconcileService().getForwarded();
  await post('START_TERMINAL_PAYMENT', { ...PAYMENT, platformFeeCents: 25 }, 'a');
  // Asked while the payment sheet is open, so the device must say that an update is not safe.
  await post('HOST_ACTIVITY_REQUEST', undefined, 'busy');
  await press('Done');
  // The constant holds method and path, hence the comparison by its end. The page's fee of 25
  // cents reaches the service as 0.25.
  expect(service.requests.find(({ path }) => SECRET.endsWith(path))?.body).toMatchObject({
    totalAmount: 1500,
    platformFee: 0.25,
    orderId: 44,
  });
  expect(takeReplies()).toMatchObject([
    { requestId: 'busy', payload: { safe: false } },
    { type: 'TERMINAL_PAYMENT_RESULT', requestId: 'a', payload: { paymentIntentId: 'pi_7', offlineStored: false } },
  ]);
  // The page was told, so recording the card is its job and the device keeps nothing.
  expect(waiting()).toEqual([]);

  await post(
    'START_TERMINAL_PAYMENT',
    { ...PAYMENT, orderId: 45, locationId: null, clientSecret: 'pi_8_secret_x' },
    'b',
  );
  // The page reloads between approval and Done, so the load that asked is gone. Its reply must not
  // go to the new one, which hears only its capabilities.
  await loadPage();
  await press('Done');
  expect(takeReplies().map(({ type }) => type)).toEqual(['NATIVE_CAPABILITIES']);
  // With nobody left to tell, the device records the card itself.
  await vi.waitFor(() => expect(service.sent()).toContain(RECORD));
  expect(service.requests.find(({ path }) => RECORD.endsWith(path))?.body).toMatchObject({ amount: 15 });
});

test('an approved card whose request is replaced before Done is recorded at once', async () => {
  attachReader();
  const record = 'POST order/payment/paid/card-reader/45/pi_18';
  const service = await showShell({ ...CARD_SERVICE, [record]: {} });
  await post('START_TERMINAL_PAYMENT', { ...PAYMENT, orderId: 45, clientSecret: 'pi_18_secret_x' }, 'a');
  // Done shows that the first card is approved but not yet reported.
  await screen.findByRole('button', { name: 'Done' });
  await post('START_TERMINAL_PAYMENT', PAYMENT, 'b');
  // This Done belongs to the second payment. The first must have been taken over when it was
  // replaced, and recorded exactly once.
  await press('Done');
  await vi.waitFor(() => expect(service.sent().filter((line) => line === record)).toHaveLength(1));
});

test('an order whose approved card still waits to be recorded is not charged again', async () => {
  const reader = attachReader();
  await showShell({
    ...CARD_SERVICE,
    // Every attempt to record fails, so the approved card stays in the device's queue.
    [RECORD]: () => {
      throw new Error('Down');
    },
  });
  const payment = { ...PAYMENT, orderId: 45 };
  await post('START_TERMINAL_PAYMENT', { ...payment, clientSecret: 'pi_8_secret_x' }, 'a');
  // Reloading before Done leaves the recording to the device, as the page can no longer be told.
  await loadPage();
  await press('Done');
  takeReplies();

  // Same order, new request, no secret of its own. The refusal must come from the waiting card,
  // before the reader is used.
  await post('START_TERMINAL_PAYMENT', payment, 'b');
  await vi.waitFor(() =>
    expect(takeReplies()).toMatchObject([
      { requestId: 'b', payload: { message: expect.stringContaining('already approved') } },
    ]),
  );
  expect(reader.charged).toHaveLength(1);
});

// The columns are the order's total, whether the page reloads, how many payments of 15 the service
// lists before and after the first card, and which cards end up charged.
test.each([
  ['reloads before it records it: no second charge', 15, true, [0, 0], ['pi_8']],
  ['cannot record it: no second charge', 15, false, [0, 0], ['pi_8']],
  ['cannot record it beside another register’s: no second charge', 30, false, [1, 1], ['pi_8']],
  ['records it and reloads: the other half is charged', 30, true, [0, 1], ['pi_8', 'pi_18']],
  ['records it beside another register’s: the last third is charged', 45, true, [1, 2], ['pi_8', 'pi_18']],
  ['records both halves together: both are charged', 30, false, [0, 0], ['pi_8', 'pi_18']],
])('a page that was told of a card %s', async (_, totalAmount, isReloaded, [before, after], charged) => {
  // What is listed and the told but unlisted card count together. With a total of 30 and one
  // payment of another register listed, the told card makes 30, so nothing is left to charge. With
  // none listed it makes 15, and a second card of 15 still fits.
  const reader = attachReader();
  let listed = before;
  // Reads `listed` on each request, so changing the variable below changes what the service says
  // next.
  const order = () => ({ id: 45, totalAmount, orderPaymentModelList: Array(listed).fill({ amount: 15 }) });
  const service = await showShell({ ...CARD_SERVICE, 'GET order/admin/45': order, [RECORD]: {} });
  const payment = { ...PAYMENT, orderId: 45 };
  await post('START_TERMINAL_PAYMENT', { ...payment, clientSecret: 'pi_8_secret_x' }, 'a');
  await press('Done');
  expect(takeReplies()).toMatchObject([{ type: 'TERMINAL_PAYMENT_RESULT', requestId: 'a' }]);

  listed = after;
  if (isReloaded) await loadPage();
  await post('START_TERMINAL_PAYMENT', { ...payment, clientSecret: 'pi_18_secret_x' }, 'b');
  await act(settle);
  expect(reader.charged.map(({ id }) => id)).toEqual(charged);
  // The device records the first card itself exactly in the cases where the second is refused.
  expect(service.sent().includes(RECORD)).toBe(charged.length === 1);
});

test.each([
  ['paid', 'Order #44 was already paid.'],
  ['deleted', 'Order #44 was deleted meanwhile.'],
])('an order that another register has %s is not charged', async (fact, message) => {
  const reader = attachReader();
  // The row's word becomes a member of the order, so the service answers `paid: true` or `deleted:
  // true`.
  await showShell({ ...CARD_SERVICE, 'GET order/admin/44': { id: 44, [fact]: true } });
  await post('START_TERMINAL_PAYMENT', PAYMENT, 'a');
  await vi.waitFor(() => expect(takeReplies()).toMatchObject([{ requestId: 'a', payload: { message } }]));
  expect(reader.charged).toEqual([]);
});

test('after a card whose answer was lost, Stripe is asked before the order is charged again', async () => {
  const reader = attachReader();
  await showShell(CARD_SERVICE);
  // Only the confirmation fails. Everything before it works, so the card was already presented
  // when the answer got lost.
  reader.before = (name) => (name === 'confirmPaymentIntent' ? NO_ANSWER : undefined);
  await post('START_TERMINAL_PAYMENT', PAYMENT, 'a');
  await act(settle);
  expect(takeReplies()).toMatchObject([{ type: 'TERMINAL_PAYMENT_ERROR', requestId: 'a', payload: IN_DOUBT }]);
  // Kept, a reader location that Stripe has lost would fail every payment to come.
  expect(await device.storage.getItem('brivel_terminal_location_3')).toBeNull();

  reader.before = () => undefined;
  // Stripe now reports the lost payment as charged.
  reader.intents.set('pi_7', { id: 'pi_7', status: 'succeeded', amount: 1500, currency: 'usd' });
  // Another secret for the same order must not get round the check, which goes by the order and
  // not by the intent.
  await post('START_TERMINAL_PAYMENT', { ...PAYMENT, clientSecret: 'pi_8_secret_x' }, 'b');
  await vi.waitFor(() =>
    expect(takeReplies()).toMatchObject([
      { requestId: 'b', payload: { message: expect.stringContaining('already approved') } },
    ]),
  );
  // The fake reader counts only confirmations that came through, and there was none.
  expect(reader.charged).toEqual([]);
});

test('a page whose card is canceled after the tap hears that it may have been charged, and the device records it', async () => {
  const reader = attachReader();
  const answer = heldReply();
  // Keeps the confirmation open until the test releases it, so Cancel comes after the tap but
  // before the answer.
  reader.before = async (name) => {
    if (name === 'confirmPaymentIntent') await answer.reply();
  };
  const service = await showShell({ ...CARD_SERVICE, [RECORD]: {} });
  await post('START_TERMINAL_PAYMENT', { ...PAYMENT, orderId: 45, clientSecret: 'pi_8_secret_x' }, 'a');
  await press('Cancel');
  // The page hears of the doubt at once, without waiting for the confirmation.
  expect(takeReplies()).toMatchObject([{ type: 'TERMINAL_PAYMENT_ERROR', requestId: 'a', payload: IN_DOUBT }]);
  // The charge succeeds after the page has had its answer, so only the device can still record it.
  await act(() => answer.release());
  await vi.waitFor(() => expect(service.sent()).toContain(RECORD));
});

// The number is the time in milliseconds after which both cards must be recorded: ten seconds if
// Stripe has charged them at the first look, five minutes if it charges them later.
test.each([
  ['has charged', 'succeeded', 10_000],
  ['has yet to charge', 'requiresPaymentMethod', 300_000],
  ['still charges', 'processing', 300_000],
])(
  'cards in a row whose answers were lost, and that Stripe %s, each get onto their order once',
  async (_, status, after) => {
    vi.useFakeTimers();
    const reader = attachReader();
    const records = [RECORD, 'POST order/payment/paid/card-reader/44/pi_9'];
    // Adds an empty answer for each of the two recording routes.
    const service = await showShell({ ...CARD_SERVICE, ...Object.fromEntries(records.map((record) => [record, {}])) });
    const recorded = () => service.sent().filter((request) => records.includes(request));
    const stripeSays = (said: string) => {
      for (const id of ['pi_8', 'pi_9']) reader.intents.set(id, { id, status: said });
    };
    const wait = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds));
    reader.before = (name) => (name === 'confirmPaymentIntent' ? NO_ANSWER : undefined);
    await post('START_TERMINAL_PAYMENT', { ...PAYMENT, orderId: 45, clientSecret: 'pi_8_secret_x' }, 'a');
    // The second lost card must not push the first out of the follow-up.
    await post('START_TERMINAL_PAYMENT', { ...PAYMENT, clientSecret: 'pi_9_secret_x' }, 'b');
    expect(takeReplies()).toMatchObject([{ payload: IN_DOUBT }, { payload: IN_DOUBT }]);

    stripeSays(status);
    // After nine seconds nothing is recorded, whatever Stripe says; the next second completes the
    // ten.
    await wait(9_000);
    expect(recorded()).toEqual([]);
    await wait(1_000);
    // For the two later cases Stripe changes its answer only after the first look, so a single
    // look would miss the charge.
    stripeSays('succeeded');
    // The ten seconds already gone are taken off: 0 more for the first row, 290,000 for the
    // others.
    await wait(after - 10_000);
    expect(recorded()).toEqual(records);
    // Ten more minutes must not record either card again.
    await wait(600_000);
    expect(recorded()).toEqual(records);
  },
);

test('a charged card whose payment the page tries again meanwhile is recorded by the page alone', async () => {
  vi.useFakeTimers();
  const reader = attachReader();
  const held = heldReply();
  // A variable, so the order route can be switched to a held answer while the shell is running.
  let order: () => unknown = () => ({ id: 45 });
  const service = await showShell({ ...CARD_SERVICE, 'GET order/admin/45': () => order(), [RECORD]: {} });
  const payment = { ...PAYMENT, orderId: 45, clientSecret: 'pi_8_secret_x' };
  reader.before = (name) => (name === 'confirmPaymentIntent' ? NO_ANSWER : undefined);
  await post('START_TERMINAL_PAYMENT', payment, 'a');
  takeReplies();

  // The first try did charge the card, which the device would find out at its next look.
  reader.intents.set('pi_8', { id: 'pi_8', status: 'succeeded' });
  // The second try now hangs on its look at the order, and so is open while the ten seconds of the
  // first run out.
  order = held.reply;
  await post('START_TERMINAL_PAYMENT', payment, 'b');
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  await act(() => held.release({ id: 45 }));
  await act(settle);
  // Clicked directly, as the timers are faked here too.
  fireEvent.click(screen.getByRole('button', { name: 'Done' }));
  await act(settle);
  expect(takeReplies()).toMatchObject([{ type: 'TERMINAL_PAYMENT_RESULT', requestId: 'b' }]);
  // The page got a result and records the card. A record from the device as well would put one
  // charge on the order twice.
  expect(service.sent()).not.toContain(RECORD);
});

test('a retry that ends before its card is read is a plain failure, once Stripe has not charged the earlier card', async () => {
  const reader = attachReader();
  await showShell(CARD_SERVICE);
  // Makes a hook that fails the named reader call and lets the others pass.
  const failing = (call: string) => (name: string) => (name === call ? NO_ANSWER : undefined);
  reader.before = failing('confirmPaymentIntent');
  await post('START_TERMINAL_PAYMENT', PAYMENT, 'lost');
  await act(settle);
  takeReplies();
  // Stripe has not charged the first card, so the doubt about it is settled and must not colour
  // the retries.
  reader.intents.set('pi_7', { id: 'pi_7', status: 'requiresPaymentMethod', amount: 1500, currency: 'usd' });

  const retry = { ...PAYMENT, clientSecret: 'pi_7_secret_x' };
  // Fails before a card is read, so no charge is possible and the plain error with its code is
  // right.
  reader.before = failing('collectPaymentMethod');
  await post('START_TERMINAL_PAYMENT', retry, 'offline');
  await act(settle);
  reader.before = () => undefined;
  // The reader goes on waiting for a card, which leaves time to press Cancel.
  reader.card = 'hangs';
  await post('START_TERMINAL_PAYMENT', retry, 'canceled');
  await press('Cancel');
  expect(takeReplies()).toMatchObject([
    { requestId: 'offline', payload: { message: 'The request timed out.', code: 'REQUEST_TIMED_OUT' } },
    { requestId: 'canceled', payload: { message: 'Card reader payment was canceled.', code: 'CANCELED_BY_USER' } },
  ]);
});

test('a decline is the page’s to show, and a dispensary is refused before its store is changed', async () => {
  attachReader().card = 'declines';
  await showShell(CARD_SERVICE);
  await post('START_TERMINAL_PAYMENT', PAYMENT, 'a');
  const decline = { type: 'TERMINAL_PAYMENT_ERROR', requestId: 'a', payload: { code: 'card_declined' } };
  await act(settle);
  expect(takeReplies()).toMatchObject([decline]);
  // The device's own sheet is gone, so the decline is not shown twice.
  expect(screen.queryByRole('dialog')).toBeNull();

  act(() => authStore.setBusinessType('cannabis'));
  // Asks for another store. The refusal must come first, or the device would be left in store 4.
  await post('START_TERMINAL_PAYMENT', { ...PAYMENT, storeId: 4 }, 'b');
  expect(takeReplies()).toMatchObject([{ payload: { message: 'Stripe is unavailable for this business type.' } }]);
  expect(authStore.getState().storeId).toBe(3);
});

test('under another sign-in no payment starts, and an approved card is not called canceled', async () => {
  const reader = attachReader();
  // Holds back the client secret, so the sign-in can change between the request and the start of
  // the payment.
  const secret = heldReply();
  const record = 'POST order/payment/paid/card-reader/44/pi_9';
  const service = await showShell({ ...CARD_SERVICE, [SECRET]: secret.reply, [record]: {} });
  // The profile stays the same in all sign-ins; only the login and its token change.
  const profile = { profileId: authStore.getState().profileId, selectedStoreId: 3, businessType: 'restaurant' };
  const signInAs = (loginIdentity: string) =>
    post('WEB_SESSION_UPDATED', { tenantSlug: 'acme', token: loginIdentity, loginIdentity, ...profile });
  // Leaves out pushes without an id, such as the capabilities that follow a new sign-in.
  const answers = () => takeReplies().filter(({ requestId }) => requestId);

  await post('START_TERMINAL_PAYMENT', PAYMENT, 'a');
  await signInAs('second');
  // The secret arrives under the second sign-in, although the first one asked for it, so the
  // payment must end uncharged.
  await act(() => secret.release({ clientSecret: 'pi_7_secret_x' }));
  await act(settle);
  expect(answers()).toMatchObject([{ type: 'TERMINAL_PAYMENT_ERROR', requestId: 'a' }]);
  expect(reader.charged).toEqual([]);

  // Brings its own secret, so the service is not asked for one.
  await post('START_TERMINAL_PAYMENT', { ...PAYMENT, clientSecret: 'pi_9_secret_x' }, 'b');
  await screen.findByRole('button', { name: 'Done' });
  // The card is approved already when the sign-in changes, so the page must be told to check the
  // order and not that the payment was canceled.
  await signInAs('third');
  await press('Done');
  expect(answers()).toMatchObject([{ payload: { message: expect.stringContaining('Check the order'), code: null } }]);
  // The new sign-in is of the same profile, so the queue is its own.
  await vi.waitFor(() => expect(service.sent()).toContain(record));
});

test('a page takes a card and prints at once for the person who has just signed in to it', async () => {
  attachReader();
  const printers = (testDevice.printers = createFakePrinters());
  await showShell(CARD_SERVICE);
  await post('SYNC_NATIVE_PRINTER_CONFIG', { usb: { vendorId: 7, productId: 1 } });
  const next = { loginIdentity: 'next', profileId: 77, selectedStoreId: 3, businessType: 'restaurant' };
  // The three messages follow each other without a wait, so print and payment arrive while the new
  // session is still being stored.
  await act(async () => {
    const print = { kind: 'plain_text_receipt', plainText: 'Soup' };
    postText(JSON.stringify({ type: 'WEB_SESSION_UPDATED', payload: { tenantSlug: 'acme', token: 'next', ...next } }));
    postText(JSON.stringify({ type: 'START_NATIVE_PRINT', requestId: 'paper', payload: print }));
    postText(JSON.stringify({ type: 'START_TERMINAL_PAYMENT', requestId: 'card', payload: PAYMENT }));
    await settle();
  });
  await press('Done');
  // Only replies with an id are compared; the pushes on the way are dropped.
  expect(takeReplies().flatMap(({ type, requestId }) => (requestId ? [type] : []))).toEqual([
    'NATIVE_PRINT_RESULT',
    'TERMINAL_PAYMENT_RESULT',
  ]);
  expect(printers.jobs).toHaveLength(1);
});

test('the page hears whether this device takes cards in the business that signs in, however slow the disk', async () => {
  await showShell();
  // Taken before the spy is set, because the slowed version still has to call the real one.
  const { setItem } = device.storage;
  // Each write takes 20 milliseconds longer, so an answer sent too early would show the old
  // business.
  vi.spyOn(device.storage, 'setItem').mockImplementation((key, text) => pause(20).then(() => setItem(key, text)));
  const session = (loginIdentity: string, businessType: string, token = loginIdentity) => {
    const payload = { tenantSlug: 'acme', token, loginIdentity, profileId: 77, selectedStoreId: 3, businessType };
    return JSON.stringify({ type: 'WEB_SESSION_UPDATED', payload });
  };
  // Posts the messages in one go, waits until the session is stored, and gives the id, or "push"
  // for an unasked reply, with the card capability it reported.
  async function heardAfter(...messages: string[]) {
    await act(async () => {
      for (const message of messages) postText(message);
      await webSessionMirrored();
      await settle();
    });
    const told = takeReplies().filter(({ type }) => type === 'NATIVE_CAPABILITIES');
    return told.map(({ requestId, payload }) => [requestId ?? 'push', asRecord(payload).stripeTerminal]);
  }
  const ready = (requestId: string) => JSON.stringify({ type: 'NATIVE_READY', requestId });
  const heard = await heardAfter(ready('before'), session('first', 'restaurant'), ready('behind'));
  // Compared as an object because the order of the three answers does not matter. The question
  // asked before the sign-in and the one behind it must agree with the push.
  expect(Object.fromEntries(heard)).toEqual({ before: true, behind: true, push: true });
  // Only the token is new, so login and business stay the same and nothing is pushed.
  expect(await heardAfter(session('first', 'restaurant', 'renewed'))).toEqual([]);
  expect(await heardAfter(session('second', 'cannabis'))).toEqual([['push', false]]);
});

test('a refused USB printer and a missing fingerprint reader are answered, each in its own form', async () => {
  await showShell();
  const usb = { vendorId: 7, productId: 1 };
  // No printer support is present yet, which gives an answer of its own: update the app.
  await post('REQUEST_USB_PERMISSION', usb, 'old');
  const printers = (testDevice.printers = createFakePrinters());
  await post('REQUEST_USB_PERMISSION', usb, 'yes');
  printers.grantsUsbPermission = false;
  await post('REQUEST_USB_PERMISSION', usb, 'no');
  // This device has no fingerprint reader. The failure comes as an error reply, unlike the refused
  // USB permission, which is a result with `granted: false`.
  await post('START_BIOMETRIC_AUTH', { userId: 5 }, 'finger');
  expect(takeReplies()).toMatchObject([
    { requestId: 'old', payload: { granted: false, message: expect.stringContaining('Update the app') } },
    { requestId: 'yes', payload: { granted: true } },
    { requestId: 'no', payload: { granted: false } },
    { type: 'BIOMETRIC_AUTH_ERROR', payload: { message: expect.stringContaining('not available') } },
  ]);
});

test('a scan is answered once, and Back cancels it without moving the page', async () => {
  testDevice.granted.add('camera');
  await showShell();
  // Replaced by the next request before anything is scanned. It is missing from the replies below,
  // so it gets none.
  await post('START_NATIVE_SCAN', {}, 'replaced');
  await post('START_NATIVE_SCAN', { mode: 'hid' }, 'a');
  act(() => testCamera.see({ format: 'qr-code', value: 'ABC' }));
  await post('START_NATIVE_SCAN', {}, 'b');
  act(() => void testDevice.pressBack());
  // Back was used up by the camera layer, so the script that moves the page back never ran.
  expect(testWebView.scripts.join()).not.toContain('__BRIVEL_NATIVE_BACK__');
  expect(takeReplies()).toMatchObject([
    { requestId: 'a', payload: { barcode: 'ABC', source: 'camera' } },
    { requestId: 'b', payload: { message: 'Scan cancelled.' } },
  ]);
});

test('a licence is scanned for the page whatever station the device’s own register was last opened at', async () => {
  const scanner = (testDevice.licenseScanner = createFakeLicenseScanner());
  await showShell();
  const { tenantSlug, token, profileId, storeId } = authStore.getState();
  // The page's session is at station 4, and the device's own register is put at 5 below.
  const session = { tenantSlug, token, loginIdentity: 'web', profileId, selectedStoreId: storeId, stationId: 4 };
  await post('WEB_SESSION_UPDATED', session);
  takeReplies();
  act(() => void setActiveCashierSession({ stationId: 5 }));
  // The scan must still go to the page. It is pushed without being asked for, so the reply is
  // known by its type and source.
  scanner.scan('@\n\u001e\rANSI 636000');
  expect(takeReplies()).toMatchObject([{ type: 'NATIVE_HARDWARE_SCAN', payload: { source: 'hid' } }]);
});

test('a page that reloads leaves no camera open, and no payment that has yet to start', async () => {
  testDevice.granted.add('camera');
  const reader = attachReader();
  const secret = heldReply();
  await showShell({ ...CARD_SERVICE, [SECRET]: secret.reply });
  await post('START_NATIVE_SCAN', {}, 'a');
  await post('START_TERMINAL_PAYMENT', PAYMENT, 'b');
  // Reloads with the camera open and the payment still waiting for its secret.
  await loadPage();
  await act(() => secret.release({ clientSecret: 'pi_7_secret_x' }));
  await act(settle);
  // Close is the button of the camera layer, so its absence shows that the camera is gone.
  expect(screen.queryByRole('button', { name: 'Close' })).toBeNull();
  expect(reader.charged).toEqual([]);

  // What is open already says itself how it ended.
  const toast = vi.spyOn(toastMessage, 'errorToastWith10Seconds');
  // The payment now gets as far as the reader and waits there for a card.
  reader.card = 'hangs';
  await post('START_TERMINAL_PAYMENT', PAYMENT, 'c');
  await act(() => secret.release({ clientSecret: 'pi_9_secret_x' }));
  // An open sheet survives the reload, unlike a payment that has yet to start.
  await loadPage();
  await press('Cancel');
  // The page that asked can't be told any more, so the device shows the outcome itself, once.
  expect(toast).toHaveBeenCalledExactlyOnceWith('Card reader payment was canceled.');
});

test('links lead outside, and a pairing link waits for a loaded page', async () => {
  await showShell();
  const targets = [`${WEB_APP}#/pos`, 'about:blank', 'https://help.test/', 'tel:5551234'];
  // The help link is refused by the web view and opened outside; the tel address is refused and
  // opened nowhere.
  expect(targets.map((url) => testWebView.props?.shouldLoad?.(url))).toEqual([true, true, false, false]);
  expect(testDevice.openedLinks).toEqual(['https://help.test/']);

  // A load has begun and not ended, so a script run now could be lost with the old page.
  act(() => testWebView.props?.onLoadStart?.());
  testDevice.receiveLink('brivel://menuboard/pair?code=ab12cd');
  expect(testWebView.scripts).toEqual([]);
  await loadPage();
  // The code reaches the page in upper case.
  expect(testWebView.scripts.join()).toContain('"/pair/menuboard?code=AB12CD"');
});

test('100,000 hostile messages get no answer to a stranger, and no second payment', async () => {
  const reader = attachReader();
  const service = await showShell(CARD_SERVICE);
  const request = (type: unknown, requestId: unknown, payload?: unknown) =>
    JSON.stringify({ type, requestId, payload });
  const payment = request('START_TERMINAL_PAYMENT', 'pay', PAYMENT);
  // One character over the limit, so it is refused for its length although the JSON is sound.
  const huge = request('START_TERMINAL_PAYMENT', 'huge', PAYMENT).padEnd(2 ** 23 + 1);
  // The object's own `toString` and `valueOf` are not functions, so turning it into a text or
  // number throws.
  const poison = [null, [], '44', -1, 0.5, { toString: 0, valueOf: 0 }, true];
  const strangers = ['https://evil.test/', 'http://pos.test/', 'https://pos.test.evil.test/', 'about:blank', ''];
  // Goes round the list by remainder. The comma after `Item` keeps TSX from reading the type
  // parameter as a tag.
  const pick = <Item,>(items: readonly Item[], count: number) => items[count % items.length];
  // Ten kinds of message, sent 10,000 times each. Only the payment with the id "pay" may start
  // one.
  const attacks = [
    (count: number) =>
      postText(request('START_TERMINAL_PAYMENT', `stranger-${count}`, PAYMENT), pick(strangers, count)),
    (count: number) => postText(request('NATIVE_READY', `stranger-${count}`), pick(strangers, count)),
    () => postText(payment),
    () => postText(huge),
    (count: number) => postText(payment.slice(0, count % payment.length)),
    (count: number) => {
      const member = pick(['mode', 'storeId', 'orderId', 'amountCents'], count) ?? '';
      postText(request('START_TERMINAL_PAYMENT', `bad-${count}`, { ...PAYMENT, [member]: pick(poison, count) }));
    },
    (count: number) => postText(request(pick(poison, count), pick(poison, count + 1), pick(poison, count + 2))),
    // Sound requests that make no sense now, or whose untested members are poisoned. Each id comes many times.
    (count: number) => postText(request('STOP_NATIVE_SCALE_SESSION', `stop-${count % 99}`, { sessionId: 'none' })),
    (count: number) => postText(request('WEB_STARTUP_READY', null, { startupId: `startup-9-${count}` })),
    (count: number) => {
      const member = pick(poison, count);
      // Five kinds against seven values repeat only after 35 counts, so each of the 35 print ids
      // always stands for the same request.
      const kind = pick(['label_job', 'label_zpl', 'kitchen_ticket', 'printer_tcp_probe', 'customer_receipt'], count);
      const members = { job: member, copies: 1e12, zpl: '^XA^XZ', printerTargets: [{ id: member }], host: [member] };
      postText(request('START_NATIVE_PRINT', `print-${count % 35}`, { kind, ...members }));
    },
  ];
  await act(async () => {
    // Sent without a pause, so the repeats arrive while the first payment is still being prepared.
    for (let count = 0; count < 10_000; count++) for (const attack of attacks) attack(count);
    await settle();
  });
  await press('Done');
  // The id stays spent after its payment has been answered.
  await post('START_TERMINAL_PAYMENT', PAYMENT, 'pay');

  const answered = takeReplies().map(({ requestId }) => String(requestId));
  expect(answered.filter((id) => !/^(stop|print)-/.test(id))).toEqual(['pay']);
  // 99 stop ids, 35 print ids and one payment make 135 answers, and the equal set size shows that
  // no id was answered twice.
  expect([answered.length, new Set(answered).size]).toEqual([135, 135]);
  expect(service.sent().filter((sent) => sent === SECRET)).toHaveLength(1);
  expect(reader.charged).toHaveLength(1);
});
