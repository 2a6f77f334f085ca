/*
 * Tests the order list flow against a scripted service and a clock that each test can set. The
 * open helper creates a flow, brings it into view and waits for the replies; a test replaces
 * single replies by their request line. The tests then look at the state, the requests that were
 * sent and the dialogs, which they answer themselves.
 */
import { serviceClock } from '@brivel/api';
import { failure, heldReply, scriptAppService, settle, shown, type Script } from '@brivel/api/testing';
import { authStore, setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { answeringDialogs, answeringEach } from '@brivel/offline/testing';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createOrderListFlow } from './list-flow';
import { midnightOf } from './list-state';

const ORDERS = [{ id: 15 }, { id: 16 }, { id: 17, paid: true }];
const refusal = Response.json({ message: 'No' }, { status: 400 });

/**
 * Hours beyond the day roll over: at(24) is the next midnight, and at(5 - 24) is 5:00 on the day
 * before.
 */
const at = (hour: number, minute = 0) => new Date(2026, 11, 29, hour, minute).getTime();
const range = (from = at(0), to = at(24)) => `from=${from}&to=${to}`;
/**
 * Without times it asks for the whole test day. The text must equal the request as sent, so the
 * order of parameters counts: here storeId comes last, for deleted orders first.
 */
const dayRequest = (...times: number[]) => `GET order/cashier/order-range/summary?${range(...times)}&storeId=3`;

/**
 * The given script is spread last, so its reply replaces the default one for the same request.
 */
async function open(script: Script = {}) {
  const service = scriptAppService({
    [dayRequest()]: ORDERS,
    'GET order/admin/15': { id: 15 },
    'GET order/admin/16': { id: 16 },
    [`GET order/cashier/order-range/deleted/summary?storeId=3&${range()}`]: [{ id: 3 }],
    ...script,
  });
  const flow = await shown(createOrderListFlow(vi.fn()));
  onTestFinished(flow.leave);
  // Starting a flow loads only the order types; it is focus that asks for the day's orders.
  flow.focus();
  await settle();
  // Managing must be on first, or press would open each order instead of selecting it. Order 17 is
  // paid and so not among them, which leaves 15 and 16 selected, in that order.
  function selectSaved() {
    flow.toggleManaging();
    flow.getState().orders.saved?.forEach(flow.press);
  }
  return { flow, service, selectSaved };
}

// The session has to be set before a test calls open, because a flow reads its rights once, at its
// creation.
beforeEach(async () => {
  // Without fake timers this sets only the date; real timers go on running, so waiting still
  // works.
  vi.setSystemTime(at(12));
  onTestFinished(() => void vi.useRealTimers());
  resetCoreState();
  await signInForTest();
  setActiveCashierSession({ profileRole: 'OWNER', cashierId: 4, cashierRole: 'MANAGER' });
});

const GONE = `GET order/cashier/order-range/deleted/summary?storeId=3&${range()}`;
/**
 * Only the ids are given, since toMatchObject ignores the other properties of a listed order.
 */
const [SAVED, PAID] = [[{ id: 15 }, { id: 16 }], [{ id: 17 }]];
test.each([
  ['a failed load is not an empty day', dayRequest(), refusal, { saved: null, paid: null, deleted: [{ id: 3 }] }],
  ['nor is an answer that is no list', dayRequest(), { id: 15 }, { saved: null, paid: null }],
  ['an empty answer is', dayRequest(), null, { saved: [], paid: [] }],
  ['the others stay when the deleted ones fail', GONE, refusal, { saved: SAVED, paid: PAID, deleted: null }],
])('%s', async (_, request, reply, orders) => {
  const { flow } = await open({ [request]: reply });
  expect(flow.getState()).toMatchObject({ loading: false, orders });
});

test('a register left on overnight shows the new day, but not to whoever chose another', async () => {
  const { flow } = await open();
  vi.setSystemTime(midnightOf(Date.now(), 1));
  flow.focus();
  // showDay writes the day before it waits for the load, so it can be checked right after focus.
  expect(flow.getState().day).toBe(flow.today());
  // Choosing a past day ends the following of today, so the next focus only refreshes.
  await flow.stepDay(-1);
  flow.focus();
  expect(flow.getState().day).toBe(midnightOf(Date.now(), -1));
});

test('a tablet whose clock is behind lists the service’s day, at night with the evening before', async () => {
  // The tablet's clock stands at 20:00 two days before the test day.
  vi.setSystemTime(at(20 - 48));
  onTestFinished(() => serviceClock.hear(new Response(), 0));
  const nightRequest = dayRequest(at(5 - 24));
  // The service says 1:00 on the test day. The flow must not exist yet, because it takes its first
  // day from this clock. As 1:00 is before 5:00, the list then begins at 5:00 the day before.
  serviceClock.hear(new Response(null, { headers: { Date: new Date(at(1)).toUTCString() } }), Date.now());
  const { flow, service } = await open({ [nightRequest]: ORDERS });
  expect([flow.getState().day, service.sent()]).toEqual([at(0), expect.arrayContaining([nightRequest])]);
});

test('a bar’s tabs of the evening stay on today’s list until 5:00, and a day that was chosen stands alone', async () => {
  vi.setSystemTime(at(0, 10));
  const nightRequest = dayRequest(at(5 - 24));
  const { flow, service, selectSaved } = await open({ [nightRequest]: ORDERS, 'POST order/merge': failure(504) });
  await flow.stepDay(-1);
  vi.setSystemTime(at(4, 59));
  await flow.stepDay(1);
  selectSaved();
  vi.setSystemTime(at(5));
  // Whether it was carried out shows only among the orders that it was asked for.
  await answeringDialogs(flow.mergeSelected(), 'Merge');
  // In turn: opening at 0:10, the day before as a whole, today again at 4:59, the listed range
  // once more after the 504, and last the refresh, which at 5:00 begins at midnight.
  expect(service.sent().filter((request) => request.includes('order-range/summary'))).toEqual([
    nightRequest,
    dayRequest(at(-24), at(0)),
    nightRequest,
    nightRequest,
    dayRequest(),
  ]);
});

test('a load during which the same cashier’s session is written still ends', async () => {
  const day = heldReply();
  const { flow, service } = await open({ [dayRequest()]: day.reply });
  setActiveCashierSession({ cashierId: 4 });
  // The first load finds its session rewritten when the held reply arrives, drops that reply and
  // asks again. The script is changed before the release, so that the second request is answered
  // at once.
  service.script[dayRequest()] = ORDERS;
  await day.release(ORDERS);
  expect(flow.getState()).toMatchObject({ loading: false, orders: { paid: [{ id: 17 }], deleted: [{ id: 3 }] } });
});

test('a cashier may merge, but neither deletes nor is sent the deleted orders', async () => {
  authStore.setProfile({ id: 12, name: 'Cy', role: 'CASHIER', storeId: 3, businessType: 'restaurant' });
  setActiveCashierSession({ cashierRole: 'CASHIER' });
  const { flow, service, selectSaved } = await open();
  expect(flow.rights).toEqual({ mayMerge: true, mayDelete: false, seesDeleted: false });
  selectSaved();
  // Writes the session while the question is open, then answers it. Even with the same cashier
  // this voids the answer: nothing is sent, but the selection stays for the second try.
  await answeringDialogs(flow.mergeSelected(), () => (setActiveCashierSession({ cashierId: 4 }), 'Merge'));
  expect(service.sent().filter((request) => /deleted|merge/.test(request))).toEqual([]);

  await answeringDialogs(flow.mergeSelected(), 'Merge');
  expect(service.requests.filter(({ method }) => method === 'POST')).toMatchObject([{ body: [15, 16] }]);
  expect(flow.getState().managing).toBe(false);
});

test('after a deletion that failed halfway, only what is left stays selected', async () => {
  const { flow, service, selectSaved } = await open({ 'DELETE order/16': refusal });
  selectSaved();
  // Order 15 gets deleted and 16 is refused, so the service now lists only 16 and 17. The reload
  // keeps just those selected ids that are still among the saved orders, which leaves 16.
  service.script[dayRequest()] = ORDERS.slice(1);
  // Not awaited, because the flow waits for the answer that is pressed below.
  void flow.deleteSelected();
  await settle();
  testDevice.dialogs[0]?.press('Delete');
  await settle();
  expect(testDevice.dialogs[0]?.title).toBe('Delete failed.');
  expect(flow.getState().selected).toEqual([16]);
});

test.each([
  ['mergeSelected', 'Merge'],
  ['deleteSelected', 'Delete'],
] as const)('%s leaves all as they are when another register has changed one, and shows it', async (action, answer) => {
  const { flow, service, selectSaved } = await open();
  selectSaved();
  const changed = { id: 16, totalAmount: 20 };
  // Changed only after the list was read, so the flow still holds the old order 16 when it
  // compares.
  Object.assign(service.script, { 'GET order/admin/16': changed, [dayRequest()]: [{ id: 15 }, changed] });
  const press = () => {
    const pressing = flow[action]();
    return settle().then(() => (testDevice.dialogs.at(-1)?.press(answer), settle()).then(() => pressing));
  };
  void press();
  await vi.waitFor(() => expect(testDevice.dialogs.at(-1)?.message).toMatch(/^Order #16 has changed\./));
  const writes = () => service.requests.filter(({ method }) => method !== 'GET').length;
  // Nothing was written, and the reloaded list shows the new total: 0 for order 15 and 20 for 16.
  expect([writes(), flow.getState().orders.saved?.map(({ totalAmount }) => totalAmount)]).toEqual([0, [0, 20]]);
  // Emptied so that the next press answers the new question, not the old message. This time the
  // list agrees with the service, and the action goes through.
  testDevice.dialogs.length = 0;
  await press();
  expect(writes()).toBeGreaterThan(0);
});

test('an order that was paid in part is neither merged nor deleted from the list, which shows no payments', async () => {
  // The payment appears only when the single order is read; the day's list doesn't carry it.
  const paidInPart = { id: 16, orderPaymentModelList: [{ amount: 7 }] };
  const { flow, service, selectSaved } = await open({ 'GET order/admin/16': paidInPart });
  selectSaved();
  // Both actions run on one flow, so the selection has to survive the first refusal. Each dialog
  // is popped, so that the next one found belongs to the current step.
  for (const [press, answer] of [
    [flow.mergeSelected, 'Merge'],
    [flow.deleteSelected, 'Delete'],
  ] as const) {
    void press();
    await settle();
    testDevice.dialogs.pop()?.press(answer);
    await vi.waitFor(() => expect(testDevice.dialogs.pop()?.message).toMatch(/^Order #16 was paid in part\./));
  }
  expect(service.requests.filter(({ method }) => method !== 'GET')).toEqual([]);
});

test.each([
  ['mergeSelected', 'Merge 2 saved orders into one?\n#15\u00a0Table\u00a02, #16'],
  ['deleteSelected', 'Delete 2 saved order(s)?\n#15\u00a0Table\u00a02, #16'],
] as const)('%s names all that it takes, also what a search hides', async (action, question) => {
  const { flow, selectSaved } = await open({ [dayRequest()]: [{ id: 15, tableNumber: 2 }, { id: 16 }] });
  selectSaved();
  // Hides order 15 from view but leaves it selected, so the question still has to name it.
  flow.setSearch('#16');
  const asked: unknown[] = [];
  // Cancel ends the action at its question, so exactly one message is collected.
  await answeringEach(flow[action](), ({ message }) => (asked.push(message), 'Cancel'));
  expect(asked).toEqual([question]);
});

test('a note of blanks is sent as none', async () => {
  const { flow, service } = await open();
  // The script holds one deleted order, so this opens a single exclusion.
  flow.getState().orders.deleted?.forEach(flow.openExclusion);
  flow.setNote('  ');
  await flow.submitExclusion();
  expect(service.requests.find(({ method }) => method === 'PATCH')?.body).toEqual({ reason: null });
  expect(flow.getState()).toMatchObject({ excluding: null, runningId: null });
});
