import { failure, heldReply, scriptAppService, type Script } from '@brivel/api/testing';
import { signInForTest } from '@brivel/core/testing';
import { asRecord } from '@brivel/core/values';
import { createFakeSecondScreen, testDevice } from '@brivel/device/testing';
import { cartLine } from '@brivel/payments/testing';
import type { RestaurantPosViewModel } from '@brivel/register';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createCustomerDisplaySync } from '../../customer-display';
import { stagedRegister } from '../testing/staged-register';
import { sessionView } from '../testing/views';

const PUBLISH = 'POST customer-display/sessions';
const POLL = 'GET customer-display/sessions/active?storeId=3&stationId=7';

const atStation = (selectedStationId: number | null) => ({ workspaceSession: sessionView({ selectedStationId }) });
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

async function open(script: Script = {}, fields: Partial<RestaurantPosViewModel> = {}) {
  await signInForTest();
  vi.useFakeTimers();
  const service = scriptAppService({ [PUBLISH]: { sessionId: 's1', version: 7 }, ...script });
  const register = stagedRegister({ ...atStation(7), ...fields });
  const sync = createCustomerDisplaySync(register);
  const stop = sync.start();
  onTestFinished(() => {
    stop();
    vi.useRealTimers();
  });
  const published = () => service.requests.filter(({ method }) => method === 'POST').map(({ body }) => asRecord(body));
  return { service, register, sync, stop, published, tips: register.actions.onTipChange.mock.calls };
}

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
  await wait(200);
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
  expect(second).toEqual({ ...first, sessionId: 's1' });
  expect([screen.shown?.session, sync.getState().status]).toMatchObject([second, 'Display connected']);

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
  service.script[PUBLISH] = new TypeError('Failed to fetch');
  register.setState({ ticketCart: [cartLine({ lineId: 'sold' })] });
  await wait(450);
  service.script[PUBLISH] = { sessionId: 's1', version: 8 };
  register.setState({ ticketCart: [], cartItemCount: 0 });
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
  register.setState({ tipPercent: 5 });
  stop();
  await wait(4000);
  expect(service.sent()).toEqual([PUBLISH]);
});

test.each([
  [{ mode: 'CUSTOM', amount: 3.5 }, [[17.5]]],
  [{ mode: 'percent', percent: -5 }, [[0]]],
  [{ mode: 'none', percent: 15 }, [[0]]],
  [{ mode: 'fixed', amount: 2 }, []],
  [{ mode: 'percent', percent: 15, source: 'CASHIER' }, []],
])('the tip %o reaches the ticket as %j, however often it is read', async (tip, expected) => {
  const { tips } = await open(withTip(tip));
  await wait(6000);
  expect(tips).toEqual(expected);
});

test.each<Partial<RestaurantPosViewModel>>([{ status: 'loading' }, { totalStands: true }])(
  'a tip waits while the register has %o',
  async (busy) => {
    const { register, tips } = await open(withTip({ mode: 'percent', percent: 15 }), busy);
    await wait(4000);
    expect(tips).toEqual([]);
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
  await wait(8000);
  await slow.release(withTip({ mode: 'percent', percent: 10 })[POLL]);
  expect(tips).toEqual([[10]]);
});

test('the last customer’s tip is not put on the next ticket while nothing can be published', async () => {
  const tip = withTip({ mode: 'percent', percent: 15 });
  Object.assign(tip[POLL].snapshot, { lines: [{ lineKey: 'sold' }] });
  const { register, tips } = await open({ ...tip, [PUBLISH]: failure(404) });
  await wait(4000);
  expect(tips).toEqual([]);
  register.setState({ ticketCart: [cartLine({ lineId: 'sold' }), cartLine()] });
  await wait(1800);
  expect(tips).toEqual([[15]]);
});

test('a tip that came too late for its own sale is not put on the emptied ticket', async () => {
  const { register, tips } = await open(withTip({ mode: 'percent', percent: 15 }), { status: 'loading' });
  await wait(3500);
  register.setState({ status: 'ready', ticketCart: [], cartItemCount: 0 });
  await wait(200);
  expect(tips).toEqual([]);
});
