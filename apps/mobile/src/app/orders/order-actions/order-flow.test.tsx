/*
 * Drives the flow behind the order page against a scripted service. A test opens order 9 with
 * replies keyed by method and path, calls the flow's handlers, answers the dialogs that they
 * raise, and then compares the requests sent, the message told and the facts derived from the
 * flow's state. Replies can be swapped between steps, which is how a test lets another register
 * pay or a late answer arrive. Sessions, offline queues and saved attempts live outside the flow,
 * so they are reset before each test, and whatever the flow must find on opening has to be
 * prepared before it is opened.
 */
import { heldReply, inTurn, scriptAppService, settle, shown, type Script } from '@brivel/api/testing';
import { cashierApi } from '@brivel/api';
import { connectivityStore, lockNativeRegister, setActiveCashierSession, unlockNativeRegister } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { answeringDialogs, resetOfflineState } from '@brivel/offline/testing';
import { printService, saveOpenDrawerOnCash } from '@brivel/printing';
import {
  buildCashierCheckoutPayload,
  buildReconcileSubmitFn,
  getStripeOfflineReconcileService,
  saveStripeTerminalAttempt,
  saveUnlessTouched,
  takenPayment,
} from '@brivel/payments';
import { storeSnapshot, ticketWith } from '@brivel/payments/testing';
import { personalDeviceRepository, savePosTestMode } from '@brivel/register';
import { prepareStore } from '@brivel/register/testing';
import { createTaxInclusiveDiscount, normalizeMobileSavedOrder } from '@brivel/sale-rules';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { buildOrderItemPayload } from '../load-and-save';
import { orderDiscountDraft, spreadOverLines } from './order-discount';
import { orderFacts } from './order-facts';
import { createOrderFlow, type OrderFlow } from './order-flow';
import type { OrderState } from './order-state';
import type { StateHold } from './state-hold';

const READ = 'GET order/admin/9';
const RECORD = 'POST order/payment/paid/card-reader/9/pi_1';
const POLICY = 'GET pos/policy?deviceId=&storeId=3';
const LINES = [
  { id: 1, productName: 'Taco', productId: 5, basePrice: 10, quantity: 1 },
  { id: 2, productName: 'Burrito', productId: 6, basePrice: 20.01, quantity: 1 },
];
/**
 * The lines come to 30.01, and the tip of 2 makes 32.01, with no tax. Many amounts below are
 * worked out from these three numbers.
 */
const ORDER = { id: 9, storeId: 3, totalAmount: 32.01, tips: 2, orderDetails: LINES };
/**
 * A quarter of an order of 100.80 with a tip of 14.40: 25.20 paid, of which 3.60 is tip.
 */
const TIPPED = { id: 7, amount: 25.2, tipAmount: 3.6 };
const refusal = (message: string, status = 400) => Response.json({ message }, { status });

/**
 * It scripts no service itself, so the caller must have done that first. The flow is left when the
 * test finishes, and settling lets the first load come to its end before anything is checked.
 */
async function show() {
  const parts = { goBack: vi.fn(), openSplit: vi.fn(), onReaderAutoOpened: vi.fn(), ensureAdminPin: async () => true };
  const flow = await shown(createOrderFlow({ orderId: 9, ...parts }));
  onTestFinished(flow.leave);
  await settle();
  return { ...parts, flow };
}

/**
 * The test's own script is spread last, so it can replace even the reply to reading the order.
 */
async function open(order: object = {}, script: Script = {}) {
  const service = scriptAppService({
    [READ]: { ...ORDER, ...order },
    'GET payment-gateway/client/stripe/location/3': [{ locationId: 'tml_1' }],
    ...script,
  });
  const { flow, ...parts } = await show();
  return {
    ...parts,
    flow,
    service,
    message: () => flow.getState().message?.text,
    // Only requests that change something about an order count. Fetching a card's client secret is
    // a POST too, but its path has no "order" in it and it is left out.
    writes: () => service.sent().filter((request) => !request.startsWith('GET') && request.includes('order')),
    // Worked out anew at each call, so a test can compare the facts before and after a step. An
    // empty order takes the place of one that failed to load.
    facts: () => orderFacts(flow.getState().order ?? normalizeMobileSavedOrder({}), flow.getState()),
  };
}

/**
 * The attempt is saved before the flow opens. The charge must then take up its client secret
 * again, as no reply is scripted for a new one. The default of 3201 cents is the whole of 32.01,
 * and a test with a part already paid passes the rest.
 */
async function openAtReader(script: Script = {}, totalCents = 3201) {
  await saveStripeTerminalAttempt({ orderId: 9, storeId: 3, totalCents, clientSecret: 'pi_1_secret_a' });
  const opened = await open({}, script);
  await answeringDialogs(opened.flow.handleCharge(), 'Card reader');
  expect(opened.flow.getState().readerCharge).toMatchObject({ clientSecret: 'pi_1_secret_a', totalCents });
  return opened;
}

// The session is set last, after signing in. Its MANAGER counts as an admin cashier, so a test
// about an ordinary cashier has to replace the session before it opens the order.
beforeEach(async () => {
  resetCoreState();
  await resetOfflineState();
  await signInForTest();
  setActiveCashierSession({ profileRole: 'OWNER', cashierId: 4, cashierRole: 'MANAGER' });
  // It outlives a test.
  await getStripeOfflineReconcileService().clear();
});

// The payment of 32.01 equals the total, but the order isn't marked paid. Loading twice sends one
// PATCH, and only an explicit refresh tries again. That the PATCH fails must not make the load
// itself fail.
test('an order that its payments cover is marked paid once and, when that fails, again at each refresh', async () => {
  const { flow, writes } = await open({ orderPayments: [{ amount: 32.01 }] }, { 'PATCH order/paid/9': refusal('No') });
  await flow.loadOrder();
  expect(writes()).toEqual(['PATCH order/paid/9']);
  expect(flow.getState()).toMatchObject({ loadError: null, order: { id: 9 } });
  await flow.refresh();
  expect(writes()).toHaveLength(2);
});

// What `focus` returns takes the page out of view again. The first two messages are set in view
// and go with the refresh and with leaving. The third is set while the page is out of view, so the
// load on the way back must not wipe it before anyone has read it.
test('the last action’s success is told until the order is read anew or left, and one from meanwhile on the way back', async () => {
  const { flow, message } = await open();
  let leaveView = flow.focus();
  flow.setMessage('Item added to order.');
  await flow.refresh();
  expect(message()).toBeUndefined();
  flow.setMessage('Item added to order.');
  leaveView();
  expect(message()).toBeUndefined();
  flow.setMessage('Card payment recorded.');
  leaveView = flow.focus();
  await settle();
  expect(message()).toBe('Card payment recorded.');
  leaveView();
});

describe('once the register has written the order that it left', () => {
  // The save itself is replaced by a callback that reports success, so only the news of the
  // written order reaches the page. The id tells which order the news is about.
  const write = (id = 9) =>
    saveUnlessTouched({ ...buildCashierCheckoutPayload(storeSnapshot(), ticketWith()), id }, async () => true, {});
  const total = (flow: OrderFlow) => flow.getState().order?.totalAmount;

  test('its page shows the new total, also if it was still reading the old one', async () => {
    const { flow, service } = await open();
    const leaveView = flow.focus();
    service.script[READ] = { ...ORDER, totalAmount: 40 };
    await write();
    await settle();
    expect(total(flow)).toBe(40);

    // The read that starts here is held back while a second write raises the total to 50. Its
    // answer of 40 arrives last and must be dropped, or the page would show a total that is
    // already out of date. The loading flag must be cleared all the same.
    const old = heldReply();
    service.script[READ] = old.reply;
    void flow.loadOrder();
    await settle();
    service.script[READ] = { ...ORDER, totalAmount: 50 };
    await write();
    await old.release({ ...ORDER, totalAmount: 40 });
    expect(flow.getState()).toMatchObject({ loading: false, order: { totalAmount: 50 } });
    leaveView();
  });

  // Three writes, each with one reason to stay quiet: the reader is open, the written order is
  // number 10, and the page is out of view. The count is taken before the first focus, which
  // therefore must not read the order a second time either.
  test('a page that is out of view, reads a card or shows another order asks for nothing', async () => {
    const { flow, service } = await openAtReader();
    const reads = () => service.sent().filter((sent) => sent === READ).length;
    const before = reads();
    const leaveView = flow.focus();
    await write();
    flow.closeCardReader();
    await write(10);
    leaveView();
    await write();
    await settle();
    expect(reads()).toBe(before);
  });
});

// Of 40 tendered for 32.01, 7.99 goes back. The cashier still has to hand it over once the payment
// is recorded, so the message must carry the amount.
test('what to give back stays in sight once the cash is recorded', async () => {
  const { flow, message } = await open(
    { businessType: 'Cannabis' },
    {
      'GET cannabis-compliance/stores/3/capabilities': { effectiveProvider: 'rld' },
      'GET cannabis-compliance/orders/9/status': { orderId: 9, status: 'COMPLETE', retailDispenseTicketId: 77 },
    },
  );
  await flow.handleSavedCashPayment({ cashTendered: 40, changeDue: 7.99 });
  expect(message()).toBe('Cash payment recorded. Change due: $7.99.');
});

// The request succeeds, so only the missing content can make the load fail. The order must stay
// null, not become an empty one that could be edited.
test('an answer that is no order is a failed load', async () => {
  const { flow } = await open({}, { [READ]: {} });
  expect(flow.getState()).toMatchObject({ order: null, loadError: 'Failed to load order details.' });
});

// Leaving overtakes the read that is held back. ORDER has no `paid` field, so undefined shows that
// the late answer, which says true, was not taken over.
test('a load that was overtaken changes nothing', async () => {
  const { flow, service } = await open();
  const slow = heldReply();
  service.script[READ] = slow.reply;
  void flow.loadOrder();
  await settle();
  flow.leave();
  await slow.release({ ...ORDER, paid: true });
  expect(flow.getState().order?.paid).toBeUndefined();
});

// With 32.00 from the reader, 3200 + 1 reaches 3201: recovery is offered and force pay is not, yet
// the missing cent still shows in the summary. Payments of 33.01 on 32.01 are 1.00 too much. A
// free order can be completed without a card, but a free cannabis order can be neither completed
// nor charged.
test.each([
  ['a part is paid', { orderPayments: [{ amount: 10 }] }, { showForcePay: true, showCardReaderRecovery: false }],
  [
    'a reader took all but a cent',
    { orderPayments: [{ amount: 32, paymentType: 'Card Reader' }] },
    { showForcePay: false, showCardReaderRecovery: true, showPaymentSummary: true },
  ],
  ['too much is paid', { paid: true, orderPayments: [{ amount: 33.01 }] }, { overCollectedAmount: 1 }],
  ['it is rejected', { status: 'Rejected' }, { canChargeOrder: false, canEditOrder: false, canChangeTip: true }],
  ['it is free', { totalAmount: 0, paid: false }, { canCompleteFreeOrder: true, canChargeOrder: true }],
  [
    'free cannabis',
    { totalAmount: 0, paid: false, businessType: 'Cannabis' },
    { canChargeOrder: false, cardPaymentsAllowed: false },
  ],
])('what is offered when %s', async (_, order, offered) => {
  expect((await open(order)).facts()).toMatchObject(offered);
});

// The page still shows the order as unpaid when the charge begins. The flow has to read it again
// before it opens the reader, or the guest would pay twice.
test('a balance that another register has paid meanwhile is not charged to a card', async () => {
  const { flow, service, facts, message } = await open();
  service.script[READ] = { ...ORDER, paid: true, orderPayments: [{ amount: 32.01 }] };
  await answeringDialogs(flow.handleCharge(), 'Card reader');
  expect(flow.getState()).toMatchObject({ readerCharge: null, order: { paid: true } });
  expect([message(), facts().awaitsPayment]).toEqual(['Order #9 was already paid.', false]);
});

// A 404 or 403 is an answer: there is no record that this cashier must heed, so the refund is
// allowed. A 408 is none. `canRefund` is false only with a record at hand, so the flow has to keep
// one for the unanswered question as well.
test.each([
  ['has no record of', refusal('None', 404), true],
  ['refuses to tell of', refusal('Not for cashiers', 403), true],
  ['can’t be asked about', refusal('Down', 408), false],
])('a cashier and the refund of a cannabis sale that the state %s', async (_, reply, canRefund) => {
  setActiveCashierSession({ cashierRole: 'CASHIER' });
  const status = 'GET cannabis-compliance/orders/9/status';
  const { facts } = await open({ paid: true, businessType: 'cannabis' }, { [status]: reply });
  expect(facts().canRefund).toBe(canRefund);
});

const AT_STATE = 'GET cannabis-compliance/orders/9/status';
const SOLD = { orderId: 9, status: 'COMPLETE' };
const SOLD_HERE = { ...SOLD, captureMode: 'local_only' };

// No hold comes from a refusal, from empty content or from a record without a status, and the item
// is added. Without an answer there is no hold to show either, but adding is refused, because the
// state may have the sale. A finished sale is "held" or "tracked" depending on its capture mode.
test.each<[string, Script[string], StateHold | null, string]>([
  ['is not told', refusal('Bad request'), null, 'Item added to order.'],
  ['gets no content', null, null, 'Item added to order.'],
  ['gets a record without a status', { orderId: 9 }, null, 'Item added to order.'],
  ['gets no answer', refusal('Down', 408), null, 'Order #9 could not be checked with RLD. Try again.'],
  ['reads that the state has the sale', { ...SOLD_HERE, captureMode: null }, 'held', 'RLD holds the sale of order #9.'],
  ['reads that the store has the sale', SOLD_HERE, 'tracked', 'The store’s cannabis records hold the sale'],
  ['reads that it is under way', { orderId: 9, status: 'SUBMITTING' }, 'checking', 'still being checked with RLD'],
])('whoever %s about an unpaid cannabis order', async (_, reply, stateHold, said) => {
  const { flow, facts, message } = await open({ businessType: 'cannabis' }, { [AT_STATE]: reply });
  expect(facts()).toMatchObject({ stateHold, canEditOrder: stateHold === null });
  // Adding may reject or just tell a message, depending on the row. The test goes by the message,
  // so a rejection is swallowed here.
  await flow.handleAddItem(buildOrderItemPayload({ id: 3, name: 'Lime', basePrice: 1 }, 1)).catch(() => undefined);
  expect(message()).toContain(said);
});

// A dispense whose outcome isn't known may have gone through. The order is locked against editing
// then, even if the service shows no record of it or won't tell.
test.each([
  ['without an answer', 'says nothing', refusal('Timed out', 408), null, 'a refusal'],
  ['without an answer', 'refuses to tell', refusal('Timed out', 408), refusal('Bad request'), 'a look at the state'],
  [
    'of unknown outcome',
    'refuses to tell',
    Response.json({ data: { code: 'RLD_OUTCOME_UNKNOWN' } }, { status: 409 }),
    refusal('Bad request'),
    'a refusal',
  ],
])('a dispense %s locks its order while the service %s', async (_, _says, answer, reply, endsBy) => {
  const { flow, facts, service } = await open(
    { businessType: 'cannabis' },
    {
      'GET cannabis-compliance/stores/3/capabilities': { effectiveProvider: 'RLD' },
      'POST cannabis-compliance/orders/9/checkout': answer,
      [AT_STATE]: inTurn(null, reply),
    },
  );
  expect(facts().canEditOrder).toBe(true);
  // Opening the order has already used answers from the first sequence, so the charge gets a new
  // one that starts with null again.
  service.script[AT_STATE] = inTurn(null, reply);
  await flow.handleCharge();
  // Charging stays possible under the lock, since a second try at the dispense is one of the ways
  // to learn how it ended.
  expect(facts()).toMatchObject({ stateHold: 'checking', canEditOrder: false, canChargeOrder: true });

  // Two ways lead out of the lock: a plain refusal of the dispense, or a look at the state that
  // finds no record. The load at the end checks that the lock doesn't come back.
  service.script['POST cannabis-compliance/orders/9/checkout'] = refusal('Over the limit.');
  service.script[AT_STATE] = null;
  await (endsBy === 'a refusal' ? flow.handleCharge() : flow.handleReconcileRld());
  expect(facts().canEditOrder).toBe(true);
  await flow.loadOrder();
  expect(facts().canEditOrder).toBe(true);
});

// A 404 says that there is no online payment, so the register may take the money. Any other
// failure leaves open whether the guest has paid online, and then nothing is offered. An order of
// the register doesn't depend on the question.
test.each([
  ['an online order', 'WEBSITE', refusal('Down'), false],
  ['an online order that has no payment state', 'WEBSITE', refusal('None', 404), true],
  ['an order of the register', 'CASHIER', refusal('Down'), true],
])('whether %s can be charged when its payment state is not answered', async (_, orderSource, reply, isOffered) => {
  const { facts } = await open({ orderSource }, { 'GET order/9/online-state': reply });
  expect(facts().awaitsPayment).toBe(isOffered);
});

test.each([
  [true, 'Paid'],
  [false, 'Payment status unknown'],
])('an online order (paid: %s) without an answer about its payment reads "%s"', async (paid, label) => {
  const { facts } = await open({ orderSource: 'WEBSITE', paid }, { 'GET order/9/online-state': refusal('Down') });
  expect(facts().orderStatusLabel).toBe(label);
});

// The first recording reaches the service, but its answer is lost. The order then shows the
// payment, and the second try must end as a success. One idempotency key over all recordings lets
// the service recognise a repetition, so the guest's card isn't recorded twice. The amount of
// 32.01 includes the tip of 2.
test('a card whose recording was applied but failed is recorded under the same key', async () => {
  const { flow, service, message } = await openAtReader({ [RECORD]: refusal('Timed out', 408) });
  const recordings = () => service.requests.filter(({ path }) => RECORD.endsWith(path));
  await expect(flow.handleOrderDetailsReaderSuccess('pi_1')).rejects.toThrow('Timed out');
  expect(recordings()).toMatchObject([{ body: { amount: 32.01, tipAmount: 2 } }]);

  service.script[READ] = { ...ORDER, paid: true, orderPaymentModelList: [{ amount: 32.01, paymentType: 'card' }] };
  await flow.handleOrderDetailsReaderSuccess('pi_1');
  expect(new Set(recordings().map(({ headers }) => headers['x-idempotency-key'])).size).toBe(1);
  expect(message()).toBe('Card reader payment recorded.');
  expect(flow.getState()).toMatchObject({ readerCharge: null, busy: false, order: { paid: true } });
});

// After 10.00 in cash, 22.01 is left of 32.01. The tip goes down by what the cash already brought:
// 2 − 0.62 leaves 1.38, and a tip paid in full leaves 0. Passing on the whole 2 again would count
// the tip twice.
test.each([
  ['the whole tip', 2, 0],
  ['its share of the tip', 0.62, 1.38],
  ['no tip', 0, 2],
])('after a payment of a part with %s, the card for the rest brings what is left of it', async (_, paid, left) => {
  const order = { ...ORDER, orderPaymentModelList: [{ amount: 10, paymentType: 'cash', tipAmount: paid }] };
  const { flow, service } = await openAtReader(
    { [READ]: order, [RECORD]: inTurn(refusal('Timed out', 408), {}) },
    2201,
  );
  await expect(flow.handleOrderDetailsReaderSuccess('pi_1')).rejects.toThrow('Timed out');
  // The sheet gives up, and the queue records it.
  getStripeOfflineReconcileService().setSubmitFn(buildReconcileSubmitFn());
  await getStripeOfflineReconcileService().flushPendingReconciles();
  const recorded = service.requests.filter(({ path }) => RECORD.endsWith(path));
  // Expected twice, once from the sheet and once from the queue. Both must send the same split,
  // whichever of them gets through.
  const body = { amount: 22.01, tipAmount: left, tipSource: 'card' };
  expect(recorded).toMatchObject([{ body }, { body }]);
});

// The card sits in the queue before the order opens, as after a restart. Until the service has
// matched it, a new charge is turned away and no secret is fetched. Once it is reconciled, the
// next charge gets the fresh secret `pi_2_secret_b`, which shows that the block was lifted and
// nothing old reused.
test('an approved card keeps its order from another charge until the service has matched it', async () => {
  const queue = getStripeOfflineReconcileService();
  const metadata = { brivel_order_id: '9', brivel_store_id: '3', brivel_terminal_mode: 'card_present' } as const;
  const card = { orderId: 9, localPaymentIntentId: 'pi_1', amountCents: 2000, currency: 'usd', metadata };
  await queue.createPendingPaymentWriter()(card, true);
  const { flow, message } = await open(
    {},
    {
      'POST payment-gateway/client/stripe/client_secret/3': { clientSecret: 'pi_2_secret_b' },
      'POST order/payment/reconcile/card-reader/9': { status: 'reconciled' },
    },
  );
  await answeringDialogs(flow.handleCharge(), 'Card reader');
  expect([flow.getState().readerCharge, message()]).toEqual([null, expect.stringContaining('already approved')]);

  // Of another amount, so that the balance is still owed.
  await flow.handleConfirmCardReaderPayment();
  await answeringDialogs(flow.handleCharge(), 'Card reader');
  expect(flow.getState().readerCharge).toMatchObject({ clientSecret: 'pi_2_secret_b' });
});

/**
 * The one arrangement in which sending is offered on an unpaid order. Each later row changes a
 * single thing about the order or the place, so a failing row names the condition that broke.
 */
const HANDHELD = { businessType: 'restaurant', storeId: 3, kitchenPrinter: { host: '10.0.0.5' } };
test.each([
  ['on an unpaid order’s page', {}, {}, true],
  ['on a paid one’s', { paid: true }, {}, false],
  ['on the page of one to be paid online', { orderSource: 'WEBSITE' }, {}, false],
  ['in a shop', {}, { businessType: 'retail' }, false],
  ['in another store than its own', {}, { storeId: 4 }, false],
  ['at a station without a printer in the kitchen', {}, { kitchenPrinter: null }, false],
])('a handheld %s offers “Send to kitchen” only where it is of use', async (_, order, place, isOffered) => {
  const { businessType, storeId, kitchenPrinter } = { ...HANDHELD, ...place };
  // Signing in and registering the handheld come before the order is opened, so that the flow
  // finds its station and store. `open` then scripts the service again for the order itself.
  await signInForTest({ businessType });
  scriptAppService({ 'POST devices/personal/register': {} });
  await personalDeviceRepository.register({ employeeId: 12, station: { id: 5, kitchenPrinter }, storeId });
  const { flow, facts, message, writes, service } = await open(order, {
    'GET order/9/online-state': { status: 'DRAFT' },
    'POST order/9/kitchen-print-request': { message: 'Queued.' },
  });
  expect(facts().canSendToKitchen).toBe(isOffered);
  if (!isOffered) return;
  await flow.handleAddItem(buildOrderItemPayload({ id: 3, name: 'Lime', basePrice: 1 }, 1));
  expect(message()).toBe('Item added to order. Use Send to kitchen after the last one.');
  // Two taps in a row must send one request. The first write is left out of the comparison because
  // it is the added item.
  await Promise.all([flow.handleSendToKitchen(), flow.handleSendToKitchen()]);
  expect([message(), writes().slice(1)]).toEqual(['Queued.', ['POST order/9/kitchen-print-request']]);

  // A refusal is told in the service's own words. After a timeout the ticket may have been
  // printed, so the message asks for a look in the kitchen instead of claiming that it failed.
  service.script['POST order/9/kitchen-print-request'] = refusal('This order is deleted.');
  await flow.handleSendToKitchen();
  expect(message()).toBe('This order is deleted.');
  service.script['POST order/9/kitchen-print-request'] = refusal('Timed out', 408);
  await flow.handleSendToKitchen();
  expect(message()).toBe(
    'Order #9 may not have reached the kitchen. If the cook has no ticket, send it again. Timed out',
  );
});

test('a receipt without a printer says where to set one up', async () => {
  await prepareStore({ script: { [READ]: ORDER } });
  const { flow } = await show();
  await flow.handlePrint();
  expect(flow.getState().message?.text).toMatch(/^Nothing was sent\. In Settings → Printers/);
});

// The second argument says that the reader stored the payment itself. The flow must not record it
// then, because the money hasn't been collected yet. The connection is cut only after opening,
// which needs the service, and is restored when the test ends.
test('a card that the reader stored offline is left to the queue', async () => {
  const { flow, writes, message } = await openAtReader();
  connectivityStore.setNetworkConnected(false);
  onTestFinished(() => connectivityStore.setNetworkConnected(true));
  await flow.handleOrderDetailsReaderSuccess('pi_1', true);
  expect(writes()).toEqual([]);
  expect(message()).toMatch(/^Card payment stored offline/);
});

test('the balance is read again on the way back from a split or the register', async () => {
  const { flow, service, facts } = await open();
  // Taken into view and out again at once, so that the next focus counts as a return. Then 32.01
  // less the 12.01 paid meanwhile leaves 20.
  flow.focus()();
  service.script[READ] = { ...ORDER, orderPayments: [{ amount: 12.01 }] };
  onTestFinished(flow.focus());
  await settle();
  expect(facts().summary.remainingAmount).toBe(20);
});

test('a change of cashier stops a question, and leaves a running action the screen unlocked and fresh', async () => {
  const removal = heldReply();
  const { flow, service, writes, message } = await open({}, { 'DELETE order-details/9/1': removal.reply });
  const remove = () => flow.handleRemoveItem(normalizeMobileSavedOrder(ORDER).items[0]!);
  // The answer is a function, so the cashier changes while the question is open and the button is
  // pressed only after that. A yes to the previous cashier's question must remove nothing.
  await answeringDialogs(remove(), () => (setActiveCashierSession({ cashierId: 5 }), 'Remove'));
  expect(writes()).toEqual([]);

  // This time the yes is given first and the request is under way when the cashier changes. It
  // can't be called back, so the flow has to finish it, unlock the screen and read the order
  // again, but the new cashier isn't told of a success that was not theirs.
  void remove();
  await settle();
  testDevice.dialogs[0]?.press('Remove');
  await settle();
  expect(flow.getState().busy).toBe(true);
  setActiveCashierSession({ cashierId: 6 });
  service.script[READ] = { ...ORDER, orderDetails: LINES.slice(1) };
  await removal.release();
  expect(flow.getState()).toMatchObject({ busy: false, order: { items: [{ name: 'Burrito' }] } });
  expect(message()).toBeUndefined();
});

// While the total is changing or the order is going away, no amount is fit to be charged. Both
// ways of starting a card have to be refused, without a dialog.
test.each([
  ['a coupon is applied', 'PATCH order/9/coupon/8/5', (flow: OrderFlow) => flow.handleApplyPromo('SAVE')],
  ['it is deleted', 'DELETE order/9', (flow: OrderFlow) => answeringDialogs(flow.handleDelete(), 'Delete')],
])('an order is not charged while %s', async (_, request, act) => {
  vi.spyOn(cashierApi.coupons, 'getByCode').mockResolvedValue({ id: 8, discountType: 'FIXED', couponValue: 5 });
  const reply = heldReply();
  const { flow, service } = await open({}, { [request]: reply.reply });
  const acting = act(flow);
  // Waiting for the request makes sure that the action is really in progress. Closing the sheets
  // after it must not end the busy state, or the charge would slip through.
  await vi.waitFor(() => expect(service.sent()).toContain(request));
  flow.closeDiscountSheets();
  await flow.handleCharge();
  await flow.handleRetryCardReader();
  expect([testDevice.dialogs, flow.getState().readerCharge]).toEqual([[], null]);
  await reply.release();
  await acting;
  expect(flow.getState().busy).toBe(false);
});

test('Test Mode opens no reader', async () => {
  await savePosTestMode(true);
  const { flow, message, writes } = await open();
  await answeringDialogs(flow.handleCharge(), 'Card reader');
  expect([message(), writes(), flow.getState().readerCharge]).toEqual([
    expect.stringMatching(/^Test Mode charges no card/),
    [],
    null,
  ]);
});

// Tapping is chosen only where it is the sole way to take a card on this device. A reader in the
// list, any Square title here, a smart reader or an unknown list leads to `card_present`. Where
// the Square Terminal is at hand, no reader opens and the cashier is pointed to the split.
test.each([
  ['can only tap', ['Cash', 'Tap to Pay'], 'tap_to_pay'],
  ['has a reader too', ['Card Reader', 'Tap to Pay'], 'card_present'],
  ['taps with Square', ['Square Tap to Pay'], 'card_present'],
  ['has another reader of Square', ['Square Card Reader'], 'card_present'],
  ['has a Square Terminal', ['Cash', 'Square Terminal'], null],
  ['has a Square Terminal elsewhere', ['Square Terminal'], 'card_present', { SQUARE_HARDWARE_STATIONS: 'acme:3:6' }],
  ['can only tap, but on a smart reader', ['Cash', 'Tap to Pay'], 'card_present', { APPS_ON_DEVICES: 'true' }],
  ['doesn’t say how it takes cards', null, 'card_present'],
])('“Card reader” in a store that %s', async (_, titles, mode, build: Record<string, string> = {}) => {
  // The build settings have to be in place before the flow opens. Rows without any get an empty
  // object, which changes nothing.
  Object.assign(testDevice.buildConfig, build);
  const { flow, message } = await open(
    {},
    {
      'POST payment-gateway/client/stripe/client_secret/3': { clientSecret: 'pi_1_secret_a' },
      'GET payment-gateway/client/3/cashier': titles?.map((title, id) => ({ id, title })) ?? refusal('Down'),
    },
  );
  await answeringDialogs(flow.handleCharge(), 'Card reader');
  expect(flow.getState().readerCharge?.mode ?? null).toBe(mode);
  expect(message()).toEqual(mode ? undefined : expect.stringContaining('choose “Split by Amount”'));
});

// The order takes 3900 ms and the list 4000 ms, so a list that is only just behind must still be
// waited for. One that takes a minute must not hold up the guest: within the 8 seconds that pass
// here, the reader opens as if the list were unknown.
test.each([
  ['comes right after its order', 4000, 'tap_to_pay'],
  ['doesn’t come', 60_000, 'card_present'],
])('“Card reader” on a slow line, where the list of payment methods %s', async (_, listMs, mode) => {
  const after = (ms: number, answer: unknown) => () => new Promise((resolve) => setTimeout(() => resolve(answer), ms));
  const { flow, service } = await open(
    {},
    {
      'POST payment-gateway/client/stripe/client_secret/3': { clientSecret: 'pi_1_secret_a' },
      'GET payment-gateway/client/3/cashier': after(listMs, [{ id: 1, title: 'Tap to Pay' }]),
    },
  );
  service.script[READ] = after(3900, ORDER);
  // Switched on only after the order is open, because opening relies on real time passing.
  vi.useFakeTimers();
  void flow.handleRetryCardReader();
  await vi.advanceTimersByTimeAsync(8000);
  expect(flow.getState().readerCharge?.mode).toBe(mode);
});

// The guest's 32.01 is approved but the order doesn't show it yet. Changing the total, deleting
// the order or sending a link would leave that money without a matching order or collect it twice.
// The card is queued after opening, so each action has to ask the queue when it is confirmed and
// can't rely on what was known at loading.
test('an order whose card is approved and not recorded yet is not changed, deleted or paid by a link', async () => {
  const card = takenPayment({ mode: 'card_present', orderId: 9, storeId: 3, totalCents: 3201 }, 'pi_1');
  const { flow, writes, message, facts } = await open();
  await getStripeOfflineReconcileService().createPendingPaymentWriter()(card, true);
  await answeringDialogs(flow.handleDelete(), 'Delete');
  const refused = [[], expect.stringContaining('A card was already approved for order #9.')];
  expect([writes(), message()]).toEqual(refused);
  await answeringDialogs(flow.handleRemoveItem(facts().order.items[0]!), 'Remove');
  expect([writes(), message()]).toEqual(refused);
  flow.setTipText('1');
  await flow.handleConfirmTip();
  expect([writes(), message()]).toEqual(refused);
  await answeringDialogs(flow.handleCharge(), 'Send link');
  expect([writes(), message()]).toEqual(refused);
});

// The question is raised while the register is unlocked and answered after it has locked. The
// permission must be checked again after the answer, so the only thing left is the notice that the
// register is locked.
test('a yes that is given once the register has locked deletes nothing', async () => {
  const { flow, writes } = await open();
  unlockNativeRegister('', 1);
  const deleting = flow.handleDelete();
  lockNativeRegister();
  testDevice.dialogs[0]?.press('Delete');
  await deleting;
  expect([writes(), testDevice.dialogs]).toMatchObject([[], [{ title: 'Register locked' }]]);
});

// A sale that the state holds and that can be voided here has to be voided first. The other rows
// each take away one reason: the store alone holds it, it is voided already, or there is no void
// to offer. The capture mode counts in capitals too, unlike the small letters further up.
test.each([
  ['the state has', {}, {}, 'RLD holds the sale of order #9. Void it before'],
  ['only the store has', {}, { captureMode: 'LOCAL_ONLY' }, undefined],
  ['was voided', {}, { status: 'VOIDED' }, undefined],
  ['was made online, and can’t be voided here', {}, { orderSource: 'web' }, undefined],
  ['brought no payment, and shows no way to void it', { orderPayments: null }, {}, undefined],
])('a paid sale that %s is deleted, unless it must be voided first', async (_, order, record, refusal) => {
  // In this test `refusal` is the expected text, or undefined where deleting goes through, and
  // hides the helper of that name. With a refusal no dialog may be raised, so no answers are
  // passed.
  const sale = { businessType: 'cannabis', paid: true, orderPayments: [{ id: 7, amount: 32.01 }] };
  const { flow, writes, message } = await open({ ...sale, ...order }, { [AT_STATE]: { ...SOLD, ...record } });
  await answeringDialogs(flow.handleDelete(), ...(refusal ? [] : ['Delete']));
  expect([writes(), message()]).toEqual(
    refusal ? [[], expect.stringContaining(refusal)] : [['DELETE order/9'], undefined],
  );
});

// Only the burrito is left on this order. The button reads "Delete order" so that the cashier
// knows what the removal leads to, and the page goes back once, as there is nothing left to show.
test('removing the last line deletes the order', async () => {
  const { flow, writes, goBack, facts } = await open({ orderDetails: LINES.slice(1) });
  await answeringDialogs(flow.handleRemoveItem(facts().order.items[0]!), 'Delete order');
  expect(writes()).toEqual(['DELETE order/9']);
  expect(goBack).toHaveBeenCalledOnce();
});

// A policy that could not be read has to count like one that forbids, or a failing request would
// open discounts to each cashier.
test.each([
  ['the policy allows it', { userPrivileges: { discountsWithoutManagerPin: true } }, false],
  ['the policy forbids it', { userPrivileges: { discountsWithoutManagerPin: false } }, true],
  ['the policy is unknown', refusal('No'), true],
])('a cashier and discounts: %s', async (_, policy, needsManager) => {
  setActiveCashierSession({ cashierRole: 'CASHIER' });
  expect((await open({}, { [POLICY]: policy })).facts().discountNeedsManagerApproval).toBe(needsManager);
});

// Ten percent of 30.01 is 3.00, which leaves 27.01 as 9.00 and 18.01. The coupon must go before
// the lines are repriced, because the guest would otherwise get both reductions.
test('an order discount replaces the coupon, and is spread over the lines to the cent', async () => {
  const { flow, service, writes } = await open({ discount: 3 });
  await flow.handleOrderDiscount({ label: 'Custom Percent', mode: 'percent', value: 10 });
  expect(writes()[0]).toBe('PATCH order/9/remove-coupon');
  expect(service.requests.filter(({ method }) => method === 'PUT').map(({ body }) => body)).toMatchObject([
    { id: 1, priceAfterCoupon: 9 },
    { id: 2, priceAfterCoupon: 18.01 },
  ]);
});

/**
 * Half of these rows are about what must stay untouched. "Penny price" is the name of a price, not
 * of a discount given here, so that line keeps it. Water at 0 and the sample at 0.01 had nothing
 * to give, and therefore don't keep the message from saying "all items".
 */
const OFF = { priceAfterCoupon: 5, discountName: 'Custom Percent' };
const [TACO, BURRITO] = LINES;
test.each([
  ['no item has one', [TACO, { ...BURRITO, ...OFF, discountName: 'Penny price' }], [], 'Discount removed.'],
  ['one item has its own', [TACO, { ...BURRITO, ...OFF }], [2], 'Discount removed, also from Burrito.'],
  [
    'it was spread over all that cost something',
    [
      { ...TACO, ...OFF },
      { ...BURRITO, ...OFF },
      { id: 3, productName: 'Water', basePrice: 0, quantity: 1 },
      { id: 4, productName: 'Sample', basePrice: 0.01, quantity: 1 },
    ],
    [1, 2],
    'Discount removed from all items.',
  ],
])('removing an order’s discount tells which items lose theirs: %s', async (_, orderDetails, ids, said) => {
  const { flow, service, message } = await open({ discount: 3, orderDetails });
  await flow.handleOrderDiscount(null);
  const changes = service.requests.filter(({ method }) => method === 'PUT').map(({ body }) => body);
  expect(changes).toMatchObject(ids.map((id) => ({ id, priceAfterCoupon: null })));
  expect([changes.length, message()]).toEqual([ids.length, said]);
});

// The total is 30.01 + 3 tax + 3 tip. For a total of 25 the untaxed tip comes off first, leaving
// 22, and 22 / 1.1 is 20 for the goods, so the discount is 30.01 − 20 = 10.01. Without tax rates
// the calculation has to throw, since a rate of zero would give a wrong discount that looks right.
test('a total including tax is not worked out without the store’s taxes', async () => {
  const { flow, facts } = await open({ tips: 3, totalAmount: 36.01, tax: 3 });
  const discountOf = (taxRates: OrderState['taxRates']) =>
    createTaxInclusiveDiscount(orderDiscountDraft(facts(), { ...flow.getState(), taxRates }), 25);
  expect(discountOf({ salesRate: 0.1, exciseRate: 0, taxIncluded: false }).value).toBe(10.01);
  expect(() => discountOf(null)).toThrow('Tax configuration is unavailable');
});

test.each([
  ['takes its value off', {}, 5, ['PATCH order/9/coupon/8/5']],
  ['leaves cannabis a cent a line', { businessType: 'cannabis' }, 50, ['PATCH order/9/coupon/8/29.99']],
])('a typed coupon %s', async (_, order, couponValue, sent) => {
  // The request carries the current time in its address, so the clock is set to zero for the
  // scripted path to match.
  vi.setSystemTime(0);
  onTestFinished(() => void vi.useRealTimers());
  const { flow, writes, message } = await open(order, {
    'GET promo-code/cashier/3/SAVE?currDate=1970-01-01T00%3A00%3A00.000Z': {
      id: 8,
      discountType: 'FIXED',
      couponValue,
    },
  });
  flow.setPromoCode(' SAVE ');
  // Two taps apply the coupon once. The spaces around the code must be gone by then, as the
  // scripted path has none.
  await Promise.all([flow.handleApplyPromo(), flow.handleApplyPromo()]);
  expect(message()).toBe('Promo applied to order #9.');
  expect(writes()).toEqual(sent);
});

// In both rounds the first line is repriced and the second refused. The second round has to start
// from 10 and 20.01 again: ten percent off the 9 already written would give 8.10. The sheet stays
// open with the total that it was opened on.
test('a discount that fails half-way is tried again from the same prices, and its old total is not charged', async () => {
  const update = inTurn({}, refusal('No'), {}, refusal('No'));
  const { flow, service, facts } = await open({}, { 'PUT order-details/9/update': update });
  flow.openDiscountSheet();
  service.script[READ] = inTurn(ORDER, { ...ORDER, totalAmount: 31.01 });
  for (const _ of ['first', 'again']) {
    await flow.handleOrderDiscount({ label: 'Custom Percent', mode: 'percent', value: 10 });
    expect(flow.getState()).toMatchObject({ sheets: { discount: true }, order: { totalAmount: 32.01 } });
  }
  const prices = service.requests.filter(({ method }) => method === 'PUT').map(({ body }) => body);
  expect(prices).toMatchObject([9, 18.01, 9, 18.01].map((priceAfterCoupon) => ({ priceAfterCoupon })));
  // Closing the sheet reads the order again. One line went from 10 to 9, so 31.01 is owed, and
  // charging the 32.01 still on the page would be too much.
  flow.closeDiscountSheets();
  await settle();
  expect(facts().summary.remainingAmount).toBe(31.01);
});

// Being allowed to open the sheet is not enough: the role is checked again when the discount is
// given, because the cashier can change in between.
test('the sheet that a manager left open gives the next cashier no discount', async () => {
  const { flow, writes } = await open({}, { [POLICY]: { userPrivileges: { discountsWithoutManagerPin: false } } });
  flow.openDiscountSheet();
  setActiveCashierSession({ cashierId: 5, cashierRole: 'CASHIER' });
  await flow.handleOrderDiscount({ label: 'Half Order', mode: 'percent', value: 50 });
  expect(testDevice.dialogs[0]?.title).toBe('Manager approval required');
  expect(writes()).toEqual([]);
});

// The line's sheet opens before the policy is known, so the rule must be applied when the discount
// is submitted. Taking a discount away is still allowed from there.
test('where discounts are authorised, only the whole order’s sheet gives one, which asks for the PINs', async () => {
  const policy = heldReply();
  const { flow, facts, writes } = await open({}, { [POLICY]: policy.reply });
  const [taco] = facts().order.items;
  flow.openLineDiscount(taco!);
  const userPrivileges = { discountsWithoutManagerPin: true };
  await policy.release({ features: { discountAuthorization: true }, userPrivileges });
  await flow.handleItemDiscount({ label: 'Custom Amount', mode: 'fixed', value: 9 });
  expect([writes(), testDevice.dialogs.pop()?.message]).toEqual([[], expect.stringMatching(/^Line-item discounts/)]);
  await flow.handleItemDiscount(null);
  expect(writes()).toEqual(['PUT order-details/9/update']);

  // Opening the order's sheet has to put away the line's sheet, so that a discount can't go to the
  // wrong one.
  flow.openLineDiscount(taco!);
  flow.openDiscountSheet();
  expect(flow.getState()).toMatchObject({ lineUnderDiscount: null, sheets: { discount: true } });
});

// The burrito has a quantity of one and can't go lower, and its removal is refused by the service.
// Both errors are rethrown, since the sheet that asked must show them. The taco goes from 3 to 2
// and takes the price of 12 that the product has now, not the 10 on the order.
test('a line over the gram limit is reduced at its new price, or its sheet is told why not', async () => {
  const { flow, service, message } = await open(
    { businessType: 'cannabis', orderDetails: [{ ...LINES[0], quantity: 3 }, LINES[1]] },
    { 'GET product/5/pos-detail': { id: 5, basePrice: 12 }, 'DELETE order-details/9/2': refusal('Locked.') },
  );
  await expect(flow.decreaseAffectedSavedOrderQuantity(2)).rejects.toThrow('cannot be reduced further');
  await expect(answeringDialogs(flow.handleRemoveOrReplaceAffected(2), 'Remove item')).rejects.toThrow('Locked.');
  await flow.decreaseAffectedSavedOrderQuantity(1);
  expect(service.requests.find(({ method }) => method === 'PUT')?.body).toMatchObject({ quantity: 2, basePrice: 12 });
  expect(message()).toMatch(/^Taco quantity reduced/);
});

test('no discount makes cannabis free', async () => {
  const { flow, service, facts } = await open({ businessType: 'cannabis' });
  flow.openLineDiscount(facts().order.items[0]!);
  await flow.handleItemDiscount({ label: 'Custom Amount', mode: 'fixed', value: 50 });
  expect(service.requests.find(({ method }) => method === 'PUT')?.body).toMatchObject({ priceAfterCoupon: 0.01 });

  // A cent over three units is raised to a cent each, so the discount per unit is 10 − 0.01 =
  // 9.99. The line then comes to 0.03, more than the target of 0.01: the minimum wins over the
  // exact total.
  const { items } = normalizeMobileSavedOrder({ items: [{ basePrice: 10, quantity: 3 }] });
  expect(spreadOverLines(items, { target: 0.01, label: 'Custom Amount', cannabis: true })).toMatchObject([
    { discount: { value: 9.99 } },
  ]);
});

// A comma must not be read as a whole number that ends before it: "2,50" is refused and not saved
// as 2. Confirming twice saves 5.56 once.
test.each([
  ['5.555', ['PATCH order/9/tip/5.56']],
  ['2,50', []],
  ['-1', []],
  ['Infinity', []],
])('a tip of "%s"', async (text, sent) => {
  const { flow, writes, message } = await open();
  flow.setTipText(text);
  await Promise.all([flow.handleConfirmTip(), flow.handleConfirmTip()]);
  expect(writes()).toEqual(sent);
  expect(message()).toBe(sent.length > 0 ? 'Tip updated.' : 'Enter a valid tip amount.');
});

// A question is needed only when the new tip falls below what guests have already tipped while a
// balance is still owed. At 3.60 nothing is lost, but at 3.59 a cent of a guest's tip would go
// towards the food. Tips that were refunded don't count, and with everything paid there is no
// balance for them to go to.
test.each([
  ['nothing is paid', {}, '0', null],
  ['as much stays as was paid', { orderPayments: [TIPPED] }, '3.6', null],
  ['a part of it is paid', { orderPayments: [TIPPED, { amount: 21.6 }] }, '3.59', '$3.60'],
  ['what was paid of it is refunded', { orderPayments: [{ ...TIPPED, refundedTipAmount: 3.6 }] }, '0', null],
  ['a whole payment is refunded', { orderPayments: [{ ...TIPPED, refundAmount: 25.2 }] }, '0', null],
  ['everything is paid', { paid: true, orderPayments: [{ ...TIPPED, amount: 100.8 }] }, '0', null],
])('a lower tip where %s asks only before guests’ tips pay for something else', async (_, order, text, paid) => {
  const { flow, writes } = await open({ totalAmount: 100.8, tips: 14.4, ...order });
  flow.handleAddTip();
  flow.setTipText(text);
  const saving = flow.handleConfirmTip();
  await settle();
  // Cancelling writes nothing and leaves the sheet open with its text, so the cashier can correct
  // the amount. Confirming a second time and accepting saves it as typed.
  if (paid) {
    expect(writes()).toEqual([]);
    const advice = `Enter ${paid} plus what others still tip.`;
    expect(testDevice.dialogs).toMatchObject([{ message: expect.stringContaining(advice) }]);
    testDevice.dialogs[0]?.press('Cancel');
    await saving;
    expect([writes(), flow.getState().sheets.tip]).toEqual([[], true]);
    await answeringDialogs(flow.handleConfirmTip(), 'Set tip');
  }
  await saving;
  expect([writes(), testDevice.dialogs]).toEqual([[`PATCH order/9/tip/${text}`], []]);
});

// After a timeout nobody knows whether the guest got the money. The refund is kept outside the
// flow, so a new flow for the same order finds it again.
test('a refund without an answer is offered again whenever its order is opened, until the order shows it', async () => {
  await saveOpenDrawerOnCash(true);
  const pulse = vi.spyOn(printService, 'openCashDrawer').mockResolvedValue({ success: true, message: '' });
  const paid = { paid: true, orderPayments: [{ id: 7, amount: 32.01, paymentType: 'cash' }] };
  const { flow, service } = await open(paid, { 'POST order/payment/refund': refusal('Timed out', 408) });
  const refund = { orderPaymentId: 7, amount: 3 };
  await expect(flow.handleRefund(refund)).rejects.toThrow('does not show it yet');
  flow.leave();

  const later = (await show()).flow;
  expect(later.getState().unansweredRefunds).toEqual([{ refund }]);
  expect(pulse).not.toHaveBeenCalled();
  service.script['POST order/payment/refund'] = {};
  const unrefunded = { ...ORDER, ...paid };
  const refunded = { ...ORDER, paid: true, orderPayments: [{ id: 7, refundAmount: 3 }] };
  // The order doesn't show the refund at the first three reads. The flow has to go on offering it
  // until a read does, as the service's word alone isn't enough to drop it.
  service.script[READ] = inTurn(unrefunded, unrefunded, unrefunded, refunded);
  await later.repeatRefund(refund);
  const keys = service.requests
    .filter(({ method }) => method === 'POST')
    .map(({ headers }) => headers['x-idempotency-key']);
  // Two requests with a single key, so the service can tell that the second repeats the first and
  // doesn't refund another 3.00. The drawer opens once, for the answered request only.
  expect([keys.length, new Set(keys).size]).toEqual([2, 1]);
  await settle();
  expect(pulse).toHaveBeenCalledOnce();
  expect(later.getState()).toMatchObject({ unansweredRefunds: [], message: { text: 'Refund of $3.00 recorded.' } });
});

// Payment 6 is cash in each row, so the drawer must go by the type of the refunded payment 7, not
// by any cash on the order. The printer reports a failure, yet the refund has happened and its
// message must stand.
test.each([
  ['cash opens', 'cash', {}, 1],
  ['cash on delivery opens', 'Cash On Delivery', {}, 1],
  ['a card leaves', 'Card Reader', {}, 0],
  ['cash that is refused leaves', 'cash', refusal('Not refundable.'), 0],
])('a refund of %s the drawer, and doesn’t fail with it', async (_, paymentType, reply, times) => {
  await saveOpenDrawerOnCash(true);
  const pulse = vi.spyOn(printService, 'openCashDrawer').mockResolvedValue({ success: false, message: 'No printer' });
  const orderPayments = [
    { id: 6, amount: 10, paymentType: 'cash' },
    { id: 7, amount: 22.01, paymentType },
  ];
  const { flow, message } = await open({ paid: true, orderPayments }, { 'POST order/payment/refund': reply });
  await flow.handleRefund({ orderPaymentId: 7, amount: 3 }).catch(() => undefined);
  expect(pulse).toHaveBeenCalledTimes(times);
  expect(message()).toBe(reply instanceof Response ? 'Not refundable.' : 'Refund of $3.00 recorded.');
});

test('a refund that fails with a reason says so, and may be left at that', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const paid = { paid: true, orderPayments: [{ id: 7, amount: 32.01 }] };
  const reason = 'Refund window has closed.';
  // Given as a function, so that each request gets a new Response: the body of one can be read
  // only once.
  const { flow, message, service } = await open(paid, { 'POST order/payment/refund': () => refusal(reason, 500) });
  const refund = { orderPaymentId: 7, amount: 3 };
  // The expectation is attached before time moves on. Otherwise the rejection would arrive with
  // nobody handling it.
  const refused = expect(flow.handleRefund(refund)).rejects.toThrow(reason);
  await vi.advanceTimersByTimeAsync(10_000);
  await refused;
  expect([message(), flow.getState().unansweredRefunds]).toEqual([reason, [{ refund, reason }]]);
  // Until it is dropped, the failed refund stays listed with its reason. After that a different
  // amount can go through.
  await flow.dropRefund(refund);
  expect(flow.getState().unansweredRefunds).toEqual([]);

  service.script['POST order/payment/refund'] = {};
  await flow.handleRefund({ orderPaymentId: 7, amount: 2 });
  expect(message()).toBe('Refund of $2.00 recorded.');
});

// The refund of 5 timed out but did arrive. Reading the order before sending the 3 reveals it, and
// the new refund is held back, because the guest would otherwise get 8. The page then shows the 5,
// so the cashier can decide afresh.
test('another amount after a refund in doubt is not given beside that one, which has arrived meanwhile', async () => {
  const payment = { id: 7, amount: 32.01 };
  const { flow, service, writes } = await open(
    { paid: true, orderPayments: [payment] },
    { 'POST order/payment/refund': refusal('Timed out', 408) },
  );
  await expect(flow.handleRefund({ orderPaymentId: 7, amount: 5 })).rejects.toThrow('does not show it yet');
  service.script['POST order/payment/refund'] = {};
  service.script[READ] = { ...ORDER, paid: true, orderPayments: [{ ...payment, refundAmount: 5 }] };
  const before = writes().length;
  await expect(flow.handleRefund({ orderPaymentId: 7, amount: 3 })).rejects.toThrow('has changed');
  expect(writes()).toHaveLength(before);
  expect(flow.getState().order?.orderPayments).toMatchObject([{ refundAmount: 5 }]);
});

// The service answers the void with `VOID_FAILED`, so a successful request alone must not pass for
// a void. The status is no longer `COMPLETE`, which takes the void away, and is one of those that
// can be reconciled. Both also need an admin cashier, which the MANAGER of the session is.
test('a void that the state has not confirmed fails, and offers to reconcile', async () => {
  const sold = { orderId: 9, status: 'COMPLETE', retailDispenseTicketId: 7 };
  const failed = { ...sold, status: 'VOID_FAILED' };
  const { flow, facts } = await open(
    { paid: true, businessType: 'cannabis' },
    {
      'GET cannabis-compliance/stores/3/capabilities': { effectiveProvider: 'RLD' },
      'GET cannabis-compliance/orders/9/status': inTurn(sold, failed),
      'POST cannabis-compliance/orders/9/void': failed,
    },
  );
  expect(facts().canVoidRldSale).toBe(true);
  await expect(flow.submitRldVoid({ reason: 'Wrong guest' })).rejects.toThrow('RLD has not confirmed the void.');
  expect(facts()).toMatchObject({ canVoidRldSale: false, canReconcileRld: true });
});
