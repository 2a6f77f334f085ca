/*
 * Drives the customer display sync against a scripted service on a fake clock. Most tests go
 * through `open`, which stages a register, starts the sync and records the bodies published and
 * the tips handed to the ticket; a test then changes the register or the scripted reply, moves the
 * clock and reads those records. A held reply stays unanswered until it is released, which is how
 * late and overtaken answers are staged. Further down, `pressCash` renders the sale screen itself,
 * and the last test runs forty whole sales through an opened register and the payment flow.
 */
import { failure, heldReply, scriptAppService, type Script } from '@brivel/api/testing';
import { connectivityStore, setActiveCashierSession } from '@brivel/core';
import { signInForTest } from '@brivel/core/testing';
import { asRecord } from '@brivel/core/values';
import { createFakeSecondScreen, testDevice } from '@brivel/device/testing';
import { cartLine, paymentCapability } from '@brivel/payments/testing';
import type { RestaurantPosViewModel } from '@brivel/register';
import { openRegister } from '@brivel/register/testing';
import { DEBIT_READER_CAPABILITY_ID } from '@brivel/sale-rules';
import { act } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createCustomerDisplaySync } from '../../customer-display';
import { createPaymentFlow } from '../payment/payment-flow';
import { button, isDisabled, press, showSale } from '../testing/show-sale';
import { stagedRegister } from '../testing/staged-register';
import { registerView, sessionView } from '../testing/views';

/**
 * Both constants are keys of the service script, made of method and path. POLL carries store 3 and
 * station 7, the station that `open` selects unless a test passes another.
 */
const PUBLISH = 'POST customer-display/sessions';
const POLL = 'GET customer-display/sessions/active?storeId=3&stationId=7';

const atStation = (selectedStationId: number | null) => ({ workspaceSession: sessionView({ selectedStationId }) });
/**
 * The async form also lets promises settle between timers; without that, scripted replies would
 * not arrive while the clock is moved.
 */
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/**
 * Signs in on the real clock and fakes the timers before the sync starts, so that its timers are
 * fake from the first one. A test's own script entries and view fields are spread last and win
 * over the defaults.
 */
async function open(script: Script = {}, fields: Partial<RestaurantPosViewModel> = {}) {
  await signInForTest();
  vi.useFakeTimers();
  // The default reply names a session but has no `lastDisplaySeenAt`, which stands for a display
  // that was never seen. Tests that need a live display add that field.
  const service = scriptAppService({ [PUBLISH]: { sessionId: 's1', version: 7 }, ...script });
  const register = stagedRegister({ ...atStation(7), ...fields });
  const tips: number[][] = [];
  // Records the whole history, so a tip applied twice shows up as two entries. The mock leaves the
  // register's own `tipPercent` as it was.
  register.actions.onTipChange.mockImplementation((percent) => void tips.push([percent]));
  const sync = createCustomerDisplaySync(register);
  const stop = sync.start();
  // The sync ends before the real clock returns, so it stops on the same clock that it started on.
  onTestFinished(() => {
    stop();
    vi.useRealTimers();
  });
  // Evaluated afresh at each call: the bodies of all POST requests so far, oldest first, with the
  // reads left out.
  const published = () => service.requests.filter(({ method }) => method === 'POST').map(({ body }) => asRecord(body));
  return { service, register, sync, stop, published, tips };
}

/**
 * A script entry in which the service holds a tip for a subtotal of 20. `tip` is spread after
 * `source`, so a case can pass its own source and turn the choice into one of the cashier.
 */
const withTip = (tip: object) => ({
  [POLL]: {
    sessionId: 's1',
    version: 9,
    snapshot: { totals: { subtotal: 20 }, selectedTip: { source: 'CUSTOMER_DISPLAY', ...tip } },
  },
});

test('a burst of changes is one publish, which is repeated once with the session that the service named', async () => {
  const screen = (testDevice.secondScreen = createFakeSecondScreen());
  const { register, sync, published } = await open();
  // The start and the cart change are 200 ms apart and must share one publish: the first body
  // already has the extras of the second change.
  await wait(200);
  // Two at 0.75 are published as one modifier, "Salsa x2" at 1.5, after the variant.
  const addons = [{ addonId: 1, name: 'Salsa', unitPrice: 0.75, quantity: 2 }];
  register.setState({ ticketCart: [cartLine({ addons, variants: [{ variantId: 2, name: 'Large', price: 1 }] })] });
  await wait(1000);
  const [first, second] = published();
  expect(first).toMatchObject({ sessionId: null, storeId: 3, stationId: 7, status: 'READY_FOR_PAYMENT' });
  expect(first?.snapshot).toMatchObject({
    version: 1,
    orderTypeLabel: 'Current order',
    tipOptions: [10, 15, 20],
    selectedTip: { mode: 'percent', percent: 18, source: 'CASHIER' },
    lines: [
      {
        modifiers: [
          { name: 'Large', price: 1 },
          { name: 'Salsa x2', price: 1.5 },
        ],
      },
    ],
  });
  // The repeat differs in the session id alone. Its snapshot keeps version 1, though the reply has
  // named version 7 by then.
  expect(second).toEqual({ ...first, sessionId: 's1' });
  expect([screen.shown?.session, sync.getState().status]).toMatchObject([second, 'Display connected']);

  // A search changes nothing that the customer sees, so only the tip change may add a publish. Its
  // version is 8, one above the 7 of the reply, and a tip of 0 goes out as mode "none" with no
  // percent.
  register.setState({ searchQuery: 'not shown to the customer' });
  await wait(500);
  register.setState({ tipPercent: 0 });
  await wait(500);
  expect(published().slice(2)).toMatchObject([
    { snapshot: { version: 8, selectedTip: { mode: 'none', percent: null } } },
  ]);
});

test('an attached screen follows the ticket while the service is silent', async () => {
  const screen = (testDevice.secondScreen = createFakeSecondScreen());
  // This reply is never released, so whatever the screen shows was put there without the service.
  // The emptied ticket must get through too, while the first publish is still open.
  const { register } = await open({ [PUBLISH]: heldReply().reply }, { ticketCart: [cartLine({ lineId: 'sold' })] });
  await wait(450);
  expect(screen.shown?.session).toMatchObject({ snapshot: { lines: [{ lineKey: 'sold' }] } });
  register.setState({ ticketCart: [], cartItemCount: 0 });
  await wait(450);
  expect(screen.shown?.session).toMatchObject({ snapshot: { lines: [] } });
});

test('a publish that was lost is not sent again over the next customer’s', async () => {
  const { register, service, published } = await open();
  await wait(1000);
  // `fetch` rejects with a TypeError when the network fails, so this publish is lost and not
  // refused.
  service.script[PUBLISH] = new TypeError('Failed to fetch');
  register.setState({ ticketCart: [cartLine({ lineId: 'sold' })] });
  await wait(450);
  service.script[PUBLISH] = { sessionId: 's1', version: 8 };
  register.setState({ ticketCart: [], cartItemCount: 0 });
  // A minute leaves ample time for a retry. If the lost body were sent again, the sold line would
  // come back as the last publish.
  await wait(60_000);
  expect(published().at(-1)).toMatchObject({ snapshot: { lines: [] } });
});

test('another station starts a session of its own, and takes nothing from a late reply', async () => {
  const { register, service, published } = await open();
  await wait(1000);
  const late = heldReply();
  service.script[PUBLISH] = late.reply;
  register.setState({ tipPercent: 10 });
  await wait(450);
  // The station changes while a publish for station 7 is unanswered. Were its reply still
  // accepted, station 8 would go on with session s1 at version 21 in place of no session and
  // version 1.
  register.setState(atStation(8));
  await late.release({ sessionId: 's1', version: 20 });
  await wait(450);
  expect(published().at(-1)).toMatchObject({ stationId: 8, sessionId: null, snapshot: { version: 1 } });
});

test('nothing is asked without a station or after the end, and a refusal reads as offline', async () => {
  const { register, service, sync, stop } = await open({ [PUBLISH]: failure(404) }, atStation(null));
  await wait(4000);
  expect([service.requests, sync.getState().status]).toEqual([[], 'Display idle']);
  register.setState(atStation(7));
  await wait(500);
  expect(sync.getState().status).toBe('Display offline');
  // The change is still waiting for its publish when the sync is stopped, so stopping has to drop
  // pending work as well. The one request left in the list is the refused publish.
  register.setState({ tipPercent: 5 });
  stop();
  await wait(4000);
  expect(service.sent()).toEqual([PUBLISH]);
});

// A custom amount becomes a percentage of the subtotal: 3.5 of 20 is 17.5. A negative percent is
// raised to 0, and "none" means 0 whatever percent comes with it. An unknown mode and a tip of the
// cashier's own never reach the ticket.
test.each([
  [{ mode: 'CUSTOM', amount: 3.5 }, [[17.5]]],
  [{ mode: 'percent', percent: -5 }, [[0]]],
  [{ mode: 'none', percent: 15 }, [[0]]],
  [{ mode: 'fixed', amount: 2 }, []],
  [{ mode: 'percent', percent: 15, source: 'CASHIER' }, []],
])('the tip %o reaches the ticket as %j, however often it is read', async (tip, expected) => {
  const { tips } = await open(withTip(tip));
  // Six seconds leave room for repeated reads, and the same tip may still cause one call at most.
  await wait(6000);
  expect(tips).toEqual(expected);
});

test.each<Partial<RestaurantPosViewModel>>([{ status: 'loading' }, { totalStands: true }])(
  'a tip waits while the register has %o',
  async (busy) => {
    const { register, tips } = await open(withTip({ mode: 'percent', percent: 15 }), busy);
    await wait(4000);
    expect(tips).toEqual([]);
    // Clears both reasons to wait, whichever of the two the case has set; the tip must then arrive
    // without being chosen again.
    register.setState({ status: 'ready', totalStands: false });
    await wait(1800);
    expect(tips).toEqual([[15]]);
  },
);

test.each(['late', 'newer'] as const)(
  'the newest tip holds, also when its answer is not the last (first: %s)',
  async (first) => {
    const replies = { late: heldReply(), newer: heldReply() };
    const { register, service, tips } = await open({ [POLL]: replies.late.reply });
    await wait(1800);
    service.script[POLL] = replies.newer.reply;
    // A publish lets the next read go to the service in place of waiting for this one.
    register.setState({ tipPercent: 0 });
    await wait(1800);
    // Both answers carry version 9, so the version can't tell them apart; the order in which they
    // were asked must. When the older read is answered first, its 10 percent is dropped because a
    // newer read is already out. When it comes last, it must not replace the 20.
    const answer = {
      late: () => replies.late.release(withTip({ mode: 'percent', percent: 10 })[POLL]),
      newer: () => replies.newer.release(withTip({ mode: 'percent', percent: 20 })[POLL]),
    };
    await answer[first]();
    await answer[first === 'late' ? 'newer' : 'late']();
    expect(tips).toEqual([[20]]);
  },
);

test('a tip comes through a service that answers slower than it is asked', async () => {
  const slow = heldReply();
  const { tips } = await open({ [POLL]: slow.reply });
  // The read stays open far longer than the pause between two reads. If each new one made the
  // older void, a slow service would never deliver a tip.
  await wait(8000);
  await slow.release(withTip({ mode: 'percent', percent: 10 })[POLL]);
  expect(tips).toEqual([[10]]);
});

test('the last customer’s tip is not put on the next ticket while nothing can be published', async () => {
  const tip = withTip({ mode: 'percent', percent: 15 });
  // With every publish refused, the service still holds the snapshot of the last sale, whose only
  // line is "sold". The staged ticket has no such line, so the tip isn't its own.
  Object.assign(tip[POLL].snapshot, { lines: [{ lineKey: 'sold' }] });
  const { register, tips } = await open({ ...tip, [PUBLISH]: failure(404) });
  await wait(4000);
  expect(tips).toEqual([]);
  // One line in common is enough for the tip to belong to this ticket, even though another line
  // was added since.
  register.setState({ ticketCart: [cartLine({ lineId: 'sold' }), cartLine()] });
  await wait(1800);
  expect(tips).toEqual([[15]]);
});

test('a tap on the display of a sale that has just ended is not the next customer’s choice', async () => {
  const tip = withTip({ mode: 'none' });
  // The table above turns "none" into 0 for a subtotal of 20. Here the snapshot has nothing to
  // pay, and that alone must hold the choice back.
  tip[POLL].snapshot.totals.subtotal = 0;
  const { tips } = await open(tip);
  await wait(4000);
  expect(tips).toEqual([]);
});

test('a tip that is chosen while the totals are checked is not lost to the publish that follows', async () => {
  // The reply marks the display as seen but brings no tip, so nothing is applied before the test
  // scripts a choice.
  const { register, service, tips } = await open({ [PUBLISH]: { sessionId: 's1', lastDisplaySeenAt: 1 } });
  await wait(1000);
  Object.assign(service.script, withTip({ mode: 'percent', percent: 15 }));
  register.setState({ totalStands: true });
  await wait(500);
  // From here on the service answers with a tip of the cashier, as after a publish that has
  // overwritten the customer's choice. What was read before has to be remembered.
  Object.assign(service.script, withTip({ source: 'CASHIER' }));
  await wait(4000);
  register.setState({ totalStands: false });
  // No time passes, so there is no further read: the 15 percent comes from what the sync has kept.
  await wait(0);
  expect(tips).toEqual([[15]]);
});

test('a line that hangs keeps the display waiting for 3 s, and costs neither the connection nor the tip', async () => {
  const { register, service, published, tips } = await open({ [PUBLISH]: { sessionId: 's1', lastDisplaySeenAt: 1 } });
  await wait(1000);
  const hanging = heldReply();
  // A publish that is answered between two reads would say that the line is well.
  Object.assign(service.script, { [POLL]: hanging.reply, [PUBLISH]: heldReply().reply });
  // Each round gives the 3 s for which a hanging read may hold up a publish, and half a second for
  // the publish itself. The second change must get out although nothing has been answered yet.
  for (const tipPercent of [10, 12]) {
    register.setState({ tipPercent });
    await wait(3500);
  }
  expect(published().at(-1)).toMatchObject({ snapshot: { selectedTip: { percent: 12 } } });
  expect(connectivityStore.isConnected()).toBe(true);
  // The read is released after two newer changes, and its tip still counts, since no later answer
  // has taken its place.
  await hanging.release(withTip({ mode: 'percent', percent: 15 })[POLL]);
  expect(tips).toEqual([[15]]);
});

test('a payment waits for the display for 1 s at most, and a line that fails then is no lost connection', async () => {
  const { register, service, sync, tips } = await open({ [PUBLISH]: { sessionId: 's1', lastDisplaySeenAt: 1 } });
  register.setState({ chargeStep: 'method' });
  await wait(1000);
  const begins = vi.fn();
  // `readBeforePayment` returns null when there is nothing to wait for, hence the `?.`. In this
  // test a read is out, so `begins` hangs on its promise.
  const press = () => void sync.readBeforePayment()?.then(begins);
  const slow = heldReply();
  service.script[POLL] = slow.reply;
  press();
  // 900 ms and 100 ms make up the limit of one second: not begun just before it, begun once at it.
  await wait(900);
  expect(begins).not.toHaveBeenCalled();
  await wait(100);
  expect(begins).toHaveBeenCalledTimes(1);
  // The payment no longer waits, but an answer that comes after the limit still puts its tip on
  // the ticket.
  await slow.release(withTip({ mode: 'percent', percent: 15 })[POLL]);
  expect(tips).toEqual([[15]]);

  // The read now fails at once. That must not mark the register as offline, and the payment begins
  // within the same second in which the service recovers.
  service.script[POLL] = new TypeError('Failed to fetch');
  press();
  await wait(500);
  expect(connectivityStore.isConnected()).toBe(true);
  Object.assign(service.script, withTip({ mode: 'none' }));
  await wait(500);
  expect(begins).toHaveBeenCalledTimes(2);
});

test('a payment also waits for the read of a publish that has overtaken its own', async () => {
  const { register, service, sync, tips } = await open({ [PUBLISH]: { sessionId: 's1', lastDisplaySeenAt: 1 } });
  await wait(1000);
  const [own, newer] = [heldReply(), heldReply()];
  service.script[POLL] = own.reply;
  // The changed tip makes a publish due around the moment of the press, so that a second read,
  // answered by `newer`, joins the one of the press.
  register.setState({ tipPercent: 10 });
  await wait(400);
  const begins = vi.fn();
  void sync.readBeforePayment()?.then(begins);
  service.script[POLL] = newer.reply;
  await wait(100);
  // Both answers bring the same choice. The first alone doesn't start the payment, and together
  // they put the tip on the ticket once, as 0.
  const chosen = withTip({ mode: 'none' })[POLL];
  await own.release(chosen);
  expect(begins).not.toHaveBeenCalled();
  await newer.release(chosen);
  expect([tips, begins.mock.calls.length]).toEqual([[[0]], 1]);
});

/** The cash button of a ticket over $20 was just pressed. The display's answer brings a tip that makes it `late`. */
async function pressCash(late: number, option = paymentCapability(1, 'Cash', { supportsCash: true })) {
  await signInForTest();
  const seen = { sessionId: 's1', lastDisplaySeenAt: 1 };
  // A display that was seen but has no snapshot: the press has something to wait for, and no tip
  // can arrive before it.
  const { script } = scriptAppService({ [PUBLISH]: seen, [POLL]: seen });
  const due = (total: number) => ({ checkout: { ...registerView().checkout, total } });
  const ticket = { ...due(20), paymentOptions: [option], selectedPaymentOptionId: option.id };
  const { register, actions, change } = await showSale({ ...atStation(7), ...ticket });
  await change({ chargeStep: 'method' });
  // Forgets the calls made so far, so that a test sees just the steps that follow the press.
  actions.onChargeStep.mockClear();
  // Plays the register's part: a new tip leads to a new total.
  actions.onTipChange.mockImplementation(() => register.setState(due(late)));
  const tip = heldReply();
  script[POLL] = tip.reply;
  // A busy machine would use up the second for which a payment waits.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  await press(button(/^Pay with cash|^Record Debit Reader payment/));
  return { actions, answer: () => act(() => tip.release(withTip({ mode: 'none' })[POLL])) };
}

test('the pressed button is busy until the tip of that moment is on the ticket', async () => {
  const { actions, answer } = await pressCash(20);
  const confirm = button('Submit cash payment');
  // An unheard tap would let the third of three quick ones confirm the sale.
  expect([confirm.getAttribute('aria-busy'), isDisabled(confirm)]).toEqual(['true', false]);
  // A tap and a key both reach the busy button, and neither may move the step or prepare a
  // checkout before the answer.
  await press(confirm);
  await userEvent.keyboard('{Enter}');
  expect([actions.onChargeStep.mock.calls, actions.onPrepareCashCheckout.mock.calls]).toEqual([[], []]);
  await answer();
  expect([actions.onTipChange.mock.calls[0]?.[0], actions.onChargeStep.mock.lastCall]).toEqual([0, ['tender']]);
  // The same key that did nothing while waiting now submits, with the due 20 as the cash and no
  // change.
  await userEvent.keyboard('{Enter}');
  expect(actions.onPrepareCashCheckout).toHaveBeenCalledWith({ cashTendered: 20, changeDue: 0 });
});

/**
 * These helpers return functions, since the table below is built before any screen is there to
 * type on.
 */
const keys = (digits: string) => () => userEvent.keyboard(digits);
const taps =
  (...names: string[]) =>
  async () => {
    for (const name of names) await press(button(name));
  };
const nothing = async () => undefined;
const DEBIT = paymentCapability(DEBIT_READER_CAPABILITY_ID, 'Debit Reader', { supportsCash: true });

// Each row acts before and after the answer that raises the total from 20 to 22.5, then names the
// cash and the change. Digits count as cents, so 5000 is $50.00 and leaves 27.5. The debit reader
// rounds 22.5 up to 25, and a $5 bill is added to that, whereas with plain cash the first bill
// replaces the suggested amount.
test.each([
  ['what was typed stands', keys('5000'), nothing, 50, 27.5],
  ['a half typed amount goes on', taps('5', '0'), keys('00'), 50, 27.5],
  ['"Exact" is the new total', taps('Exact'), nothing, 22.5, 0],
  ['an untouched amount is the new total', nothing, nothing, 22.5, 0],
  ['the first key on a keyboard takes its place', nothing, keys('4000'), 40, 17.5],
  ['the first bill takes its place', nothing, taps('+$50'), 50, 27.5],
  ['a debit reader starts at the next five dollars', nothing, nothing, 25, 2.5, DEBIT],
  ['a bill is added to them', nothing, taps('+$5'), 30, 7.5, DEBIT],
])('when a late tip raises the total, %s', async (_, before, after, cashTendered, changeDue, option?: typeof DEBIT) => {
  // A row without an option passes undefined, for which `pressCash` falls back to plain cash.
  const { actions, answer } = await pressCash(22.5, option);
  await before();
  await answer();
  await after();
  await press(button(/^Submit cash payment|^Confirm Debit Reader payment/));
  expect(actions.onPrepareCashCheckout.mock.lastCall).toEqual([{ cashTendered, changeDue }]);
});

test.each([
  ['display', { sessionId: 's1' }, {}],
  ['connection', { sessionId: 's1', lastDisplaySeenAt: 1 }, { networkConnected: false }],
  ['request that was answered since the last lost one', { sessionId: 's1', lastDisplaySeenAt: 1 }, { failureCount: 1 }],
])('without a %s a payment asks nothing and begins at once', async (_, session, line) => {
  const { service, sync } = await open({ [PUBLISH]: session });
  await wait(1000);
  connectivityStore.setState(line);
  const sent = service.sent().length;
  // The array is filled from left to right, so the second count is taken after the call and would
  // include a request that it had sent.
  expect([sync.readBeforePayment(), service.sent().length]).toEqual([null, sent]);
});

test('a tip that came too late for its own sale is not put on the emptied ticket', async () => {
  const { register, tips } = await open(withTip({ mode: 'percent', percent: 15 }), { status: 'loading' });
  // The register is loading for as long as the tip can be read, so it is kept waiting. Emptying
  // the ticket must discard it, or it would be applied as soon as the status is ready.
  await wait(3500);
  register.setState({ status: 'ready', ticketCart: [], cartItemCount: 0 });
  await wait(200);
  expect(tips).toEqual([]);
});

// The reads are counted over some 19 s, up to the charge step. Once the total stands, the display
// that was seen is sent an empty list of tips; for the one never seen, the last publish still has
// the three.
test.each([
  ['was never seen', 2, [10, 15, 20], {}],
  ['was seen', 12, [], { lastDisplaySeenAt: 1 }],
])(
  'a display that %s costs %d reads until the charge, and then offers the tips %j',
  async (_, reads, tipOptions, seen) => {
    const { register, service, published } = await open({ [PUBLISH]: { sessionId: 's1', version: 7, ...seen } });
    await wait(1000);
    const asked = () => service.sent().filter((line) => line === POLL).length;
    await wait(18_000);
    register.setState({ chargeStep: 'method' });
    await wait(100);
    expect(asked()).toBe(reads);
    register.setState({ chargeStep: 'tender', totalStands: true });
    await wait(500);
    expect(published().at(-1)).toMatchObject({ snapshot: { tipOptions } });
  },
);

/** What a customer may choose, and what they then owe on these goods. */
const CHOICES: readonly [tip: object | null, owed: (subtotal: number) => number][] = [
  [null, (subtotal) => (subtotal * 18) / 100],
  [{ mode: 'none' }, () => 0],
  [{ mode: 'percent', percent: 20 }, (subtotal) => subtotal / 5],
  [{ mode: 'custom', amount: 5 }, () => 5],
];

test('forty customers in a row pay the tip that they chose, or else the one that the register had', async () => {
  let seed = 7;
  // A Lehmer generator with a fixed seed, so each run plays the same forty sales. The first two
  // draws are 117649 and 1977326743; modulo 4 they give 1 and 3, so the first customer chooses no
  // tip on four dishes and owes 0.
  const upTo = (most: number) => (seed = (seed * 16_807) % 2_147_483_647) % most;
  let session = { sessionId: 's1', version: 0, lastDisplaySeenAt: 1, snapshot: {} };
  // Publishes and choices share one version counter, as both replace what the service holds. The
  // new session is also the reply to a publish.
  const show = (snapshot: object) => (session = { ...session, version: session.version + 1, snapshot });
  const paid: unknown[] = [];
  let totalAmount: unknown;
  const { actions, register, ticket } = await openRegister({
    script: {
      // A publish replaces the whole snapshot, selected tip included. A choice that the register
      // hasn't taken over by then would be gone from the service.
      [PUBLISH]: ({ body }) => show(asRecord(asRecord(body).snapshot)),
      'GET customer-display/sessions/active': () => session,
      'POST order/cashier/checkout'({ body }) {
        // Kept so that the order read back afterwards has the same total as the checkout that made
        // it.
        totalAmount = asRecord(body).totalAmount;
        paid.push(asRecord(body).tips);
        return { id: 44 };
      },
      'GET order/admin/44': () => ({ id: 44, paid: false, totalAmount }),
    },
    ticket: { selectedTableId: 5, selectedPaymentCapabilityId: 1 },
  });
  setActiveCashierSession({ stationId: 4 });
  vi.useFakeTimers();
  const sync = createCustomerDisplaySync(register);
  const stop = sync.start();
  onTestFinished(() => {
    stop();
    vi.useRealTimers();
  });
  const payment = createPaymentFlow(register, vi.fn());

  const due: number[] = [];
  for (let customer = 0; customer < 40; customer++) {
    const [tip, owed] = CHOICES[upTo(CHOICES.length)]!;
    const dishes = 1 + upTo(4);
    // After the last one, they choose while they are asked how they pay.
    const chosenAfter = upTo(dishes + 2);
    // Changes just the tip in the snapshot of the moment. With four dishes `chosenAfter` runs from
    // 0 to 5: 0 to 3 choose after that dish, 4 and 5 at the charge step. A null tip does nothing,
    // which leaves the register's 18 percent.
    const choose = () => tip && show({ ...session.snapshot, selectedTip: { source: 'CUSTOMER_DISPLAY', ...tip } });
    for (let dish = 0; dish < dishes; dish++) {
      void actions.onProductDetailConfirmCart([...ticket().cart, cartLine({ lineId: `${customer} ${dish}` })]);
      // At least half a second, so that the dish is published before the customer may choose.
      await wait(500 + upTo(3000));
      if (dish === chosenAfter) choose();
    }
    await wait(upTo(5000));
    actions.onChargeStep('method');
    await wait(500 + upTo(3000));
    if (chosenAfter >= dishes) choose();
    // Less than half a second may lie between the last chance to choose and the press, so the
    // regular reads can miss the tip and the read before the payment must fetch it.
    await wait(upTo(500));
    due.push(owed(dishes * 10));
    // The argument is evaluated first, so the display is asked before `begin` runs.
    await payment.begin('Pay with cash', () => void payment.payCash(), sync.readBeforePayment());
    await wait(upTo(5000));
  }
  // Compared in order, so a tip that slipped to the next customer fails as surely as one that was
  // lost.
  expect(paid).toEqual(due);
});
