/*
 * Follows kitchen tickets from request to printer and server, with a scripted service, a mocked
 * `print` and one order on the device. The central rule is that an automatic ticket is claimed
 * before it prints and reported afterwards, while a manual one needs no claim. Most tests
 * therefore compare the POST requests in their order: an empty list means that nothing was
 * claimed, committed or completed.
 */
import type { PrinterFailureInput } from '@brivel/api';
import { failure, heldReply, inTurn, scriptAppService, settle, type Script } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { PrintService } from '../service';
import { createKitchenTickets } from './kitchen-tickets';

const LIST = 'brivel_kitchen_auto_print_order_ids';
const RESERVE = 'POST order/41/kitchen-auto-print/reserve';
const COMMIT = 'POST order/41/kitchen-send-commit';
const COMPLETE = 'POST order/41/kitchen-auto-print/complete';
const SKIPPED = { ok: true, message: 'Kitchen ticket skipped (already printed for this order).' };
const taco = { productName: 'Taco', quantity: 2 };
const ORDER = { id: 41, orderDetailsModelList: [taco] };

/**
 * Later entries in `script` replace the default answers. The claim token comes with blanks around
 * it, and the completed claim is expected to carry plain 'c1'.
 */
function openKitchen(script: Script = {}) {
  const service = scriptAppService({
    'GET order/admin/41': ORDER,
    // Without a connection it takes seconds to fail, and the kitchen waits.
    'GET order/admin/-1': heldReply().reply,
    [RESERVE]: { firstAutoPrint: true, claimToken: ' c1 ' },
    ...script,
  });
  const print = vi.fn<PrintService['print']>(async () => ({ success: true, message: 'Sent' }));
  const reports: PrinterFailureInput[] = [];
  const printTicket = createKitchenTickets({
    print,
    ordersOnDevice: {
      // The stored payload says id 41, but the run goes by the requested -1, so it must make no
      // server writes for 41.
      findOfflineOrder: async (localId) => (localId === -1 ? { localId, orderPayload: ORDER } : undefined),
    },
    reportFailure: (report) => void reports.push(report),
  });
  const writes = () =>
    service.requests.filter(({ method }) => method === 'POST').map(({ path, body }) => [`POST ${path}`, body]);
  return { printTicket, print, reports, writes, requests: service.requests };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test('an automatic ticket is claimed, printed, committed and completed, and a refused commit doesn’t undo it', async () => {
  const { printTicket, print, writes } = openKitchen({
    [COMMIT]: failure(409),
    'GET configuration/getByParameter/kitchenPrintColorConfig': { value: 'on' },
    'GET order/admin/41': { ...ORDER, orderTypeName: 'To Go' },
  });
  expect(await printTicket({ orderId: 41 })).toEqual({ ok: true, message: 'Sent' });
  // The claim is completed as succeeded although the commit got a 409: the paper is out, and a
  // failure reported here could bring a second ticket.
  expect(writes()).toEqual([
    [RESERVE, undefined],
    [COMMIT, { printed: true, mode: 'CHANGES_ONLY', source: 'MOBILE_AUTO' }],
    [COMPLETE, { claimToken: 'c1', status: 'SUCCEEDED', failureMessage: null }],
  ]);
  const job = print.mock.calls[0]?.[0];
  expect(job?.plainText).toContain('2  Taco');
  // The job carries bytes for both protocols, and each marks the order type with its own command.
  expect(atob(job?.protocolBase64Escpos?.escpos ?? '')).toContain('\u001br\u0001TO GO');
  expect(atob(job?.protocolBase64Escpos?.starline ?? '')).toContain('\u001b4TO GO');
});

test('a ticket that didn’t print is not committed, and closes its claim as failed', async () => {
  const { printTicket, print, writes } = openKitchen();
  print.mockResolvedValue({ success: false, message: 'No paper' });
  expect(await printTicket({ orderId: 41 })).toEqual({ ok: false, message: 'No paper' });
  // The first write is the claim itself. After a failed print the commit is left out, and the
  // printer's message goes into the completion.
  expect(writes().slice(1)).toEqual([[COMPLETE, { claimToken: 'c1', status: 'FAILED', failureMessage: 'No paper' }]]);
});

// An answer without `firstAutoPrint` counts as a claim held elsewhere. A refused request says
// nothing about the ticket, so it must not be reported as skipped.
test.each([
  [{ firstAutoPrint: false }, SKIPPED],
  [{}, SKIPPED],
  // The kitchen may have no ticket at all, so this must not pass for done.
  [failure(403), { ok: false, message: expect.stringMatching(/^Kitchen ticket not printed/) }],
])('without the claim only a person gets a ticket (%#)', async (answer, result) => {
  const { printTicket, print, requests } = openKitchen({ [RESERVE]: answer });
  expect(await printTicket({ orderId: 41 })).toEqual(result);
  await printTicket({ orderId: 41, manual: true });
  expect(print).toHaveBeenCalledOnce();
  expect(requests.at(-1)).toMatchObject({
    body: { source: 'MOBILE_MANUAL' },
    headers: { 'x-idempotency-key': 'mobile-kitchen-manual-41' },
  });
  // Neither a skipped ticket nor a manual one is noted on the device; the list is for automatic
  // tickets that got as far as printing.
  expect(testDevice.stored.has(LIST)).toBe(false);
});

test('a claim whose answer was lost is not taken for another register’s', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The first answer is lost and the request is repeated. The `false` that comes back may be due
  // to this register's own first attempt, so it proves no print elsewhere, and the cook has to be
  // asked. Advancing the clock gets past the wait between the attempts.
  const { printTicket, writes } = openKitchen({ [RESERVE]: inTurn(failure(502), { firstAutoPrint: false }) });
  const result = printTicket({ orderId: 41 });
  await vi.advanceTimersByTimeAsync(5000);
  expect(await result).toEqual({ ok: false, message: expect.stringMatching(/^Kitchen ticket not printed/) });
  expect(writes().map(([sent]) => sent)).toEqual([RESERVE, RESERVE]);
});

const held = { ...taco, restaurantService: { held: true } };
// Even a manual request prints nothing here. In the last row both reasons apply, and the deletion
// is checked first.
test.each([
  [{ orderDetailsModelList: [held] }, 'Kitchen ticket held: fire a course before printing.'],
  // Its ticket waited for this register.
  [{ deleted: true }, 'Kitchen ticket skipped (this order was deleted or merged).'],
  [{ deleted: true, orderDetailsModelList: [held] }, 'Kitchen ticket skipped (this order was deleted or merged).'],
])('an order with nothing to cook now keeps its claim for later (%#)', async (order, message) => {
  const { printTicket, print, writes } = openKitchen({ 'GET order/admin/41': { ...ORDER, ...order } });
  expect(await printTicket({ orderId: 41 })).toEqual({ ok: true, message });
  expect(await printTicket({ orderId: 41, manual: true })).toEqual({ ok: true, message });
  expect(print).not.toHaveBeenCalled();
  expect(writes()).toEqual([]);
});

test('the kitchen still hears what a deleted order took back', async () => {
  const lines = [taco, { productName: 'Burrito', kitchenAction: 'REMOVE' }];
  const deleted = { ...ORDER, deleted: true, orderDetailsModelList: lines };
  const { printTicket, print } = openKitchen({ 'GET order/admin/41': deleted });
  await printTicket({ orderId: 41 });
  // A removed line still makes an item, so the skip for deleted orders doesn't apply. Without a
  // quantity it prints as 1, and nothing but blanks may follow it.
  expect(print.mock.calls[0]?.[0].plainText).toMatch(/\n1 {2}CANCEL Burrito\n\s*$/);
});

test('an order on the device prints once when asked for twice at once, and once for each owner', async () => {
  const { printTicket, writes } = openKitchen();
  // Requests for one order take turns, so the second finds -1 already noted. The other tenant has
  // its own list for negative ids and prints its own -1, without disturbing the first tenant's
  // note.
  expect(await Promise.all([printTicket({ orderId: -1 }), printTicket({ orderId: -1 })])).toEqual([
    { ok: true, message: 'Sent' },
    SKIPPED,
  ]);
  await signInForTest({ tenant: 'bistro' });
  expect(await printTicket({ orderId: -1 })).toEqual({ ok: true, message: 'Sent' });
  await signInForTest();
  expect(await printTicket({ orderId: -1 })).toEqual(SKIPPED);
  expect(writes()).toEqual([]);
});

test('the device’s list still answers for the sales that it holds, and drops its oldest', async () => {
  // The ids run from -1 to -4000, behind two entries that aren't numbers and are dropped on
  // reading. Adding 41 makes 4001, one over the 4000 kept, so the oldest, -1, goes.
  const earlier = Array.from({ length: 4000 }, (_, index) => -1 - index);
  testDevice.stored.set(LIST, JSON.stringify(['x', null, ...earlier]));
  const { printTicket } = openKitchen();
  expect(await printTicket({ orderId: -1 })).toEqual(SKIPPED);
  await printTicket({ orderId: 41 });
  expect(testDevice.stored.get(LIST)).toBe(JSON.stringify([...earlier.slice(1), 41]));
});

test('a ticket whose owner has left, or whose app was killed, before it was made is left to another register', async () => {
  const layout = heldReply();
  const { printTicket, print, writes } = openKitchen({
    'GET configuration/getByParameter/ReceiptLayoutV1': layout.reply,
  });
  const overtaken = printTicket({ orderId: 41 });
  // Lets the run get as far as the held layout request, where the ticket is still being made. The
  // claim comes after that step, so a change of owner here leaves the order unclaimed.
  await settle();
  await signInForTest({ tenant: 'bistro' });
  await layout.release({});
  expect(await overtaken).toMatchObject({
    ok: false,
    message: expect.stringMatching(/^The account or register changed/),
  });
  expect(print).not.toHaveBeenCalled();
  expect(writes()).toEqual([]);
});

// The second row is an answer that arrives but holds no order, and must count as a failed load.
// Order -2 is neither on the device nor on the server.
test.each([
  [42, failure(404), 'Could not load order for kitchen ticket.'],
  // Claimed, nobody would cook it.
  [42, { message: 'Session expired' }, 'Could not load order for kitchen ticket.'],
  [-2, failure(404), 'Could not load offline order for kitchen ticket.'],
])('order %d, which can’t be had, is reported (%#)', async (orderId, answer, message) => {
  const { printTicket, reports, writes } = openKitchen({ [`GET order/admin/${orderId}`]: answer });
  expect(await printTicket({ orderId })).toEqual({ ok: false, message });
  expect(writes()).toEqual([]);
  // `manual` was left out of the request, and is reported as a plain false.
  expect(reports).toEqual([{ orderId, message, manual: false, context: { stage: 'load-order' } }]);
});
