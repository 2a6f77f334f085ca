/*
 * Drives the print queue through its own calls, with mock runners in place of printers and fake
 * timers in place of real waiting. What a runner was called with shows what would have reached
 * paper, and getQueue shows what the queue remembers of it. A second queue over the same device
 * store plays the app after a restart, and a latch that stays closed plays a print that never
 * reports back. Before each test someone is signed in with a cashier session, because without an
 * owner the queue refuses to print outside a demo. The last two tests check the key and error
 * helpers without a queue.
 */
import {
  authStore,
  demoOfflineRuntimeScope,
  setActiveCashierSession,
  setActiveOfflineRuntimeScope,
} from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { createLatch } from '@brivel/device/testing/peers';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { ReceiptPrintRetryTarget } from '../transports/transport.types';
import { createPrintIdempotencyKey } from './job-keys';
import { QUEUE_MESSAGES as MESSAGES } from './messages';
import { normalizePrintError } from './print-error';
import { createPrintQueue } from './print-queue';
import type { PrintAttemptResult, PrintQueueRequest, PrintRunner, QueuedPrintJob } from './queue.types';
import { createWebShellScopes } from './web-shell-scope';

const DAY = 86_400_000;
const PRINTED: PrintAttemptResult = { success: true, message: 'Printed' };
const JAMMED: PrintAttemptResult = { success: false, message: 'Jammed' };

/**
 * Without repeatAfterMs in the fields, this is a print that may happen only once. With the same
 * printer by default, two requests also wait for each other unless a test names another printer.
 */
const request = (idempotencyKey: string, fields: Partial<PrintQueueRequest> = {}): PrintQueueRequest => ({
  idempotencyKey,
  printerId: 'front',
  payloadKind: 'zpl',
  payload: { kind: 'zpl', zpl: '^XA^XZ' },
  ...fields,
});
/**
 * Given a promise instead of a result, the runner keeps its job in the printing state until that
 * promise settles.
 */
const answering = (result: PrintAttemptResult | Promise<PrintAttemptResult>) => vi.fn<PrintRunner>(async () => result);
/** Another one is the app after a restart. */
const startApp = (webShell = createWebShellScopes()) => createPrintQueue({ webShell });
/**
 * Even with 0 ms it lets pending promise steps run, so a queued job can get as far as its runner.
 */
const wait = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const keysOf = (jobs: readonly QueuedPrintJob[]) => jobs.map(({ idempotencyKey }) => idempotencyKey);

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  setActiveCashierSession({ stationId: 1, cashierId: 7 });
  vi.useFakeTimers();
});

describe('a repeated request', () => {
  test('shares the print that is running, whenever it comes', async () => {
    const queue = startApp();
    const print = createLatch<PrintAttemptResult>();
    // The latch holds the print open, so the third request below arrives while the job is already
    // printing.
    const runner = answering(print.opened);
    const repeat = () => queue.enqueueAndRun(request('a'), runner);
    const results = [repeat(), repeat()];
    await wait();
    results.push(repeat());
    print.open(JAMMED);
    const [first, ...others] = await Promise.all(results);
    // Those who asked again get the outcome of the one running job, here its failure, rather than
    // a new attempt.
    expect(others).toEqual([first, first]);
    expect(runner).toHaveBeenCalledOnce();
    expect(await queue.getQueue()).toMatchObject([{ id: first?.queuedJobId, status: 'failed', attemptCount: 1 }]);
  });

  test('prints nothing after a success, not even after a restart; after a failure it is a new job', async () => {
    const queue = startApp();
    // A failed job that is no longer running answers no request, so the next line adds a second
    // job under the same key.
    await queue.enqueueAndRun(request('a'), answering(JAMMED));
    await queue.enqueueAndRun(request('a'), answering(PRINTED));
    // Without repeatAfterMs a success answers at any later time. A day is also well within the
    // week for which ended jobs are kept.
    await wait(DAY);
    const runner = answering(PRINTED);
    // The new queue knows of the success only from the stored list.
    expect(await startApp().enqueueAndRun(request('a'), runner)).toMatchObject({
      success: true,
      message: MESSAGES.alreadyDone,
    });
    expect(runner).not.toHaveBeenCalled();
    // A repeat needs the same key and the same printer, so this one prints.
    await queue.enqueueAndRun(request('a', { printerId: 'bar' }), runner);
    expect((await queue.getQueue()).map(({ status }) => status)).toEqual(['failed', 'succeeded', 'succeeded']);
  });

  test("for the next customer's equal label prints again, but a double tap does not", async () => {
    const queue = startApp();
    const runner = answering(PRINTED);
    // Each pair is a pause and the total of prints after it. At 4999 ms the label is still a
    // repeat; 1 ms later 5000 have passed since the print and it goes out again. The refused tap
    // must not restart the count, or the third step would see only 1 ms.
    for (const [pause, prints] of [
      [0, 1],
      [4999, 1],
      [1, 2],
      [0, 2],
    ] as const) {
      await wait(pause);
      await queue.enqueueAndRun(request('label', { repeatAfterMs: 5000 }), runner);
      expect(runner).toHaveBeenCalledTimes(prints);
    }
    // The window belongs to each request, not to the job: newJob leaves it out.
    expect((await queue.getQueue())[0]).not.toHaveProperty('repeatAfterMs');
  });

  test('prints after the clock was put back, and a failed job is sent again', async () => {
    const queue = startApp();
    const runner = answering(PRINTED);
    const label = request('label', { repeatAfterMs: 5000 });
    await queue.enqueueAndRun(label, runner);
    await queue.enqueueAndRun(request('a'), answering(JAMMED));
    // Both jobs now carry times that lie a day ahead. hasElapsed takes such a time as elapsed; by
    // subtraction alone the label would be refused and the retry held back until the clock caught
    // up.
    vi.setSystemTime(Date.now() - DAY);
    await queue.enqueueAndRun(label, runner);
    await queue.retryReady(runner);
    expect(keysOf(runner.mock.calls.flat())).toEqual(['label', 'label', 'a']);
  });
});

test('a printer takes one job at a time, and a job that throws holds up no other', async () => {
  const queue = startApp();
  const slow = createLatch();
  const next = answering(PRINTED);
  // The runner rejects instead of returning a result, and the queue has to turn that into a
  // failure and let the printer go on with the next job.
  const first = queue.enqueueAndRun(request('a'), () => slow.opened.then(() => Promise.reject(new Error('Timed out'))));
  const second = queue.enqueueAndRun(request('b'), next);
  // Another printer has its own line, so this one finishes while the first is still held up.
  expect((await queue.enqueueAndRun(request('c', { printerId: 'bar' }), answering(PRINTED))).success).toBe(true);
  expect(next).not.toHaveBeenCalled();
  slow.open();
  expect(await first).toMatchObject({ success: false, message: 'Timed out', code: 'TIMEOUT' });
  expect((await second).success).toBe(true);
});

test('after the app was killed nothing is sent again, and a person is told what is uncertain', async () => {
  const killed = startApp();
  // The latch is never opened, so this promise never settles; the job stays stored as printing, as
  // it would after a kill.
  void killed.enqueueAndRun(request('printing'), answering(createLatch<PrintAttemptResult>().opened));
  await killed.enqueue(request('waiting'));
  await wait(60_000);
  // The queue that is sending the job must not take it for interrupted, however long it takes.
  // Only the new queue below finds it abandoned.
  expect(await killed.recoverInterrupted()).toBe(0);

  const queue = startApp();
  const runner = answering(PRINTED);
  expect(await queue.recoverInterrupted()).toBe(1);
  // Both jobs are blocked, one cut off and one from the earlier session. The message is the one
  // about the cut-off job, which warns that paper may have come out.
  expect(await queue.retryReady(runner)).toEqual({
    processed: 0,
    failed: 0,
    blocked: 2,
    message: MESSAGES.interrupted,
  });
  expect(runner).not.toHaveBeenCalled();
  // The waiting job keeps its queued status and is only shown as needing review, whereas the
  // cut-off one has become failed.
  expect(await queue.getQueue()).toMatchObject([
    { status: 'failed', requiresReview: true, lastError: MESSAGES.interrupted },
    { status: 'queued', requiresReview: true, lastError: MESSAGES.earlierSession },
  ]);

  // Once a person has settled them, the old jobs block nothing, and asking for the cut-off print
  // again counts as done without sending it.
  await queue.settleReviewed();
  expect(await queue.enqueueAndRun(request('printing'), runner)).toMatchObject({ success: true });
  expect(await queue.retryReady(runner)).toMatchObject({ processed: 0, blocked: 0 });
  expect(runner).not.toHaveBeenCalled();
});

// The flag tells whether recoverInterrupted runs before the new request. Without it the stored job
// still says printing, with it failed and in review; answersRequest has to treat both as a print
// that may have come out.
test.each([
  ['at once', false],
  ['after the register has opened', true],
])('a receipt cut off by a kill and asked for again %s waits for a person; a label prints', async (_, recovers) => {
  const receipt = request('receipt');
  // Its own printer lets it start beside the receipt, so both are cut off while printing. What
  // sets the two apart for the queue is repeatAfterMs.
  const label = request('label', { printerId: 'labels', repeatAfterMs: 5000 });
  const killed = startApp();
  for (const each of [receipt, label]) void killed.enqueueAndRun(each, () => createLatch<PrintAttemptResult>().opened);
  await wait();

  const queue = startApp();
  if (recovers) await queue.recoverInterrupted();
  const runner = answering(PRINTED);
  // The old job answers the request even though it belongs to an earlier session, so the receipt
  // is refused and not printed a second time.
  expect(await queue.enqueueAndRun(receipt, runner)).toMatchObject({
    success: false,
    message: MESSAGES.attemptRefused,
  });
  // With repeatAfterMs the cut-off rule does not apply, and an unfinished job of an earlier
  // session does not answer, so a new job prints.
  await queue.enqueueAndRun(label, runner);
  expect(keysOf(runner.mock.calls.flat())).toEqual(['label']);
});

describe('retrying', () => {
  test('sends a receipt that failed twice only once, but both of two equal labels', async () => {
    const queue = startApp();
    // An empty base64 marks a job as still being made only while it is queued. These have failed,
    // so they can be due again.
    const receipt = request('receipt', { payloadKind: 'escpos', payload: { kind: 'escpos', base64: '' } });
    const label = request('label', { repeatAfterMs: 5000 });
    // None of the failures answers the next request, so this leaves four failed jobs, two under
    // each key.
    for (const each of [receipt, receipt, label, label]) await queue.enqueueAndRun(each, answering(JAMMED));
    await wait(2000);
    const runner = answering(PRINTED);
    await queue.retryReady(runner);
    // The first receipt to print settles its twin with the same key and printer. Labels are never
    // settled by another job, since isSettledBy leaves out every payloadKind but escpos.
    expect(keysOf(runner.mock.calls.flat())).toEqual(['receipt', 'label', 'label']);
    // The twin that was not sent must also end as succeeded, or it would come up again at the next
    // retry.
    expect((await queue.getQueue()).filter(({ status }) => status !== 'succeeded')).toEqual([]);
  });

  // With isOrderReceipt set, these jobs can settle each other across keys and printers, as long as
  // they are of one order.
  const receipt = (key: string, fields: Partial<PrintQueueRequest>) =>
    request(key, { payloadKind: 'escpos', payload: { kind: 'escpos', base64: '' }, isOrderReceipt: true, ...fields });

  // At 0 ms apart both are due after 2000 ms and only the later receipt may go out. At 1000 ms
  // apart the bill is due at 2000 while the paid receipt has waited just 1000, so the bill prints
  // first. The paid one still follows at 4000, because an earlier print does not settle a later
  // job.
  test.each([
    ['alone where both are due', 0, 2000, ['41:paid']],
    ['also after the bill has come out', 1000, 1000, ['41:bill', '41:paid']],
  ])("prints a paid order's receipt, %s", async (_, apartMs, laterMs, printed) => {
    const queue = startApp();
    await queue.enqueueAndRun(receipt('41:bill', { orderId: 41 }), answering(JAMMED));
    await wait(apartMs);
    await queue.enqueueAndRun(receipt('41:paid', { orderId: 41 }), answering(JAMMED));
    const runner = answering(PRINTED);
    await wait(laterMs);
    await queue.retryReady(runner);
    // The second round also shows that the bill left out in the first case does not come back.
    await wait(2000);
    await queue.retryReady(runner);
    expect(keysOf(runner.mock.calls.flat())).toEqual(printed);
  });

  test("leaves out an order's receipt that a person has since printed again, elsewhere; not a check of its own", async () => {
    const queue = startApp();
    // The first two share an order, but only one of them is its receipt. The third is a receipt of
    // another order.
    const failing = [
      receipt('-1:auto', { localOrderId: -1 }),
      receipt('-1:check', { localOrderId: -1, isOrderReceipt: false }),
      receipt('-2:auto', { localOrderId: -2 }),
    ];
    for (const each of failing) await queue.enqueueAndRun(each, answering(JAMMED));
    // From here on the jobs of local order -1 also go by 41, which is how the reprint below names
    // the order.
    await queue.updateOrderMapping(-1, 41);
    await queue.enqueueAndRun(receipt('41:again', { orderId: 41, printerId: 'bar' }), answering(PRINTED));
    await wait(2000);
    const runner = answering(PRINTED);
    await queue.retryReady(runner);
    expect(keysOf(runner.mock.calls.flat())).toEqual(['-1:check', '-2:auto']);
  });

  // The two cases meet in different ways. In the first, the reprint knows only 41 and the failed
  // job only -1 until the mapping arrives. In the second, the failed job already goes by 41 and
  // the reprint by -1, so only their equal localOrderId joins them.
  test.each([
    ['the number that the service has given it', { orderId: 41 }, false],
    ['its old number, once the service has given it another', { localOrderId: -1 }, true],
  ])("leaves out an offline sale's receipt that a person has since printed under %s", async (_, order, isKnown) => {
    const queue = startApp();
    await queue.enqueueAndRun(receipt('-1:auto', { localOrderId: -1 }), answering(JAMMED));
    if (isKnown) await queue.updateOrderMapping(-1, 41);
    await queue.enqueueAndRun(receipt('again', order), answering(PRINTED));
    // In the first case this comes after the reprint has printed, so a success from before the
    // mapping must still settle the failed job.
    await queue.updateOrderMapping(-1, 41);
    await wait(2000);
    const runner = answering(PRINTED);
    await queue.retryReady(runner);
    expect(runner).not.toHaveBeenCalled();
  });

  test.each([
    ['on its printer', 'front', '41:auto'],
    ['on another', 'bar', '41:again'],
  ])('while the receipt is printed anew %s sends no second one', async (_, printerId, key) => {
    const queue = startApp();
    await queue.enqueueAndRun(receipt('41:auto', { orderId: 41 }), answering(JAMMED));
    await wait(2000);
    const [busy, anew] = [createLatch<PrintAttemptResult>(), createLatch<PrintAttemptResult>()];
    // The report keeps the front printer busy, so the retry of the failed receipt has to wait
    // there.
    const before = queue.enqueueAndRun(request('report'), answering(busy.opened));
    const printing = queue.enqueueAndRun(receipt(key, { orderId: 41, printerId }), answering(anew.opened));
    await wait();
    const runner = answering(PRINTED);
    // When the retry is asked for, the failed receipt is due and nothing has settled it yet.
    // Whether to send it must therefore be decided again when the printer's turn comes.
    const retrying = queue.retryReady(runner);
    await wait();
    // On the other printer the new receipt comes out now, before the front printer is free. On the
    // same printer it still stands behind the report, but ahead of the retry.
    anew.open(PRINTED);
    await wait();
    busy.open(PRINTED);
    await Promise.all([before, printing, retrying]);
    expect(runner).not.toHaveBeenCalled();
    // The failed job is marked as succeeded by the other print, without an attempt of its own.
    expect((await queue.getQueue()).map(({ status }) => status)).toEqual(['succeeded', 'succeeded', 'succeeded']);
  });

  test('waits longer after each attempt, and stops after the fifth', async () => {
    const queue = startApp();
    const runner = answering(JAMMED);
    await queue.enqueueAndRun(request('a'), runner);
    // After attempt n the pause is 2000 * 2 ** (n - 1) ms. Each round first tries 1 ms too early,
    // where nothing is due, and then exactly on time.
    for (const pause of [2000, 4000, 8000, 16_000]) {
      await wait(pause - 1);
      expect(await queue.retryReady(runner)).toMatchObject({ failed: 0, message: MESSAGES.nothingToRetry });
      await wait(1);
      expect(await queue.retryReady(runner)).toEqual({ processed: 0, failed: 1, blocked: 0 });
    }
    await wait(DAY);
    await queue.retryReady(runner);
    // The first print and four retries make MAX_ATTEMPTS, so even a day later the job is not due.
    expect(runner).toHaveBeenCalledTimes(5);
  });

  test('goes only to the printers that have not printed, counted in the list as it stands', async () => {
    const queue = startApp();
    const retryTargets = ['a', 'b', 'c', 'd'].map((tcpHost): ReceiptPrintRetryTarget => ({
      config: { tcpHost },
      base64: '',
      plainText: '',
      render: 'raw',
      options: {},
    }));
    const payload = { kind: 'escpos', base64: '', retryTargets } as const;
    // Indexes 0 and 2 take out a and c, which leaves b and d.
    await queue.enqueueAndRun(request('a', { payload }), answering({ ...JAMMED, completedRetryTargetIndexes: [0, 2] }));
    await wait(2000);
    // Index 1 now means d, as the runner was given the shortened list. Counted in the first list
    // it would be b, and the wrong printer would be dropped.
    await queue.retryReady(answering({ ...JAMMED, completedRetryTargetIndexes: [1] }));
    expect(await queue.getQueue()).toMatchObject([{ payload: { retryTargets: [{ config: { tcpHost: 'b' } }] } }]);
  });

  test('pressed twice sends each job once', async () => {
    const queue = startApp();
    await Promise.all(['a', 'b'].map((key) => queue.enqueueAndRun(request(key), answering(JAMMED))));
    await wait(2000);
    const runner = answering(PRINTED);
    // Both calls start while the same two jobs are due, so the slower one must find them already
    // taken or printed.
    await Promise.all([queue.retryReady(runner), queue.retryReady(runner)]);
    expect(keysOf(runner.mock.calls.flat())).toEqual(['a', 'b']);
  });
});

describe('the owner', () => {
  test('who leaves and comes back finds the unfinished jobs in review; the one between sees none', async () => {
    const queue = startApp();
    await queue.enqueueAndRun(request('a'), answering(JAMMED));
    setActiveCashierSession({ cashierId: 8 });
    // The same cashier returns, but in a new session, so the failed job no longer belongs to the
    // current owner and is not sent by itself.
    setActiveCashierSession({ cashierId: 7 });
    await wait(2000);
    expect(await queue.retryReady(answering(PRINTED))).toMatchObject({ blocked: 1, message: MESSAGES.earlierSession });
    setActiveCashierSession({ cashierId: 8 });
    expect(await queue.getQueue()).toEqual([]);
  });

  test('changing stops the jobs that wait, and the outcome still goes to the one who printed', async () => {
    const queue = startApp();
    const slow = createLatch<PrintAttemptResult>();
    const runner = answering(slow.opened);
    // Both jobs are for one printer: the first is being sent and the second waits behind it when
    // the cashier changes.
    const results = Promise.all(['a', 'b'].map((key) => queue.enqueueAndRun(request(key), runner)));
    await wait();
    // The cashier changes before this call has finished, so it rejects rather than filing the job
    // under either owner.
    const late = queue.enqueue(request('c'));
    setActiveCashierSession({ cashierId: 8 });
    await expect(late).rejects.toThrow(MESSAGES.ownerChanged);
    slow.open(PRINTED);
    // The job already at the printer reports its real outcome, while the waiting one is refused
    // without reaching the runner.
    expect(await results).toMatchObject([PRINTED, { success: false, message: MESSAGES.ownerChanged }]);
    expect(runner).toHaveBeenCalledOnce();
    setActiveCashierSession({ cashierId: 7 });
    // The outcome was stored under the cashier who printed. The rejected third job is in no list.
    expect(await queue.getQueue()).toMatchObject([{ status: 'succeeded' }, { status: 'failed' }]);
  });

  test('is needed, except in a demo', async () => {
    const queue = startApp();
    // Signed out, there is no owner to file a job under, so printing is refused and retrying
    // reports itself as blocked.
    authStore.setState({ isAuthenticated: false });
    expect((await queue.enqueueAndRun(request('a'), answering(PRINTED))).message).toBe(MESSAGES.ownerChanged);
    expect(await queue.retryReady(answering(PRINTED))).toMatchObject({ blocked: 1, message: MESSAGES.ownerChanged });
    setActiveOfflineRuntimeScope(demoOfflineRuntimeScope('demo', 1));
    expect((await queue.enqueueAndRun(request('a'), answering(PRINTED))).success).toBe(true);
  });

  test("is the hosted page's while that is in front, if it is signed in as the device is", async () => {
    const webShell = createWebShellScopes();
    const queue = startApp(webShell);
    const scope = webShell.create();
    const prints = async () => (await queue.enqueueAndRun(request('a'), answering(PRINTED))).success;
    const session = { tenantSlug: ' acme ', token: 't' };

    // An active page without a session blocks printing, although the device itself is signed in.
    scope.setActive(true);
    expect(await prints()).toBe(false);
    scope.updateSession({ ...session, tenantSlug: 'other' });
    expect(await prints()).toBe(false);
    // The shop matches here, blanks around its name aside, but the profile is not the one signed
    // in on the device.
    scope.updateSession({ ...session, profileId: 99, stationId: 4 });
    expect(await prints()).toBe(false);

    scope.updateSession({ ...session, profileId: 12, selectedStoreId: 3, actingCashierId: 5 });
    // An update without a store keeps the earlier one, whereas an actingCashierId of 0 clears the
    // cashier.
    scope.updateSession({ ...session, actingCashierId: 0 });
    expect(await prints()).toBe(true);
    // The owner comes from the page: the station is null, neither the device's 1 nor the 4 that
    // came with the refused profile.
    expect((await queue.getQueue())[0]?.owner).toMatchObject({
      storeId: 3,
      stationId: null,
      profileId: 12,
      cashierId: null,
    });

    // A disposed scope cannot be brought to the front again.
    scope.dispose();
    scope.setActive(true);
    expect(webShell.getActive()).toBeNull();
  });
});

test('an order saved on the device gets its id from the service once', async () => {
  const queue = startApp();
  await queue.enqueue(request('a', { localOrderId: -1 }));
  await queue.enqueue(request('b', { localOrderId: -2 }));
  await queue.updateOrderMapping(-1, 41);
  // The first id stays. The order of the second job is -2, so it gets none.
  await queue.updateOrderMapping(-1, 42);
  expect((await queue.getQueue()).map(({ serverOrderId }) => serverOrderId)).toEqual([41, undefined]);
});

test('a job that is queued before its paper is made prints once, with that paper', async () => {
  const queue = startApp();
  const receipt = (base64: string) => request('a', { payloadKind: 'escpos', payload: { kind: 'escpos', base64 } });
  const forget = await queue.enqueueAhead(receipt(''));
  const runner = answering(PRINTED);
  // A queued escpos job with an empty base64 is still being made and is not due, or a retry would
  // send an empty receipt.
  expect((await queue.retryReady(runner)).processed).toBe(0);

  // The job queued ahead answers this request and takes over its paper, so no second job is added.
  await queue.enqueueAndRun(receipt('G0A='), answering(JAMMED));
  // Forgetting is meant for a job whose paper never came. This one has been tried, so it must stay
  // and be retried.
  await forget();
  await wait(2000);
  await queue.retryReady(runner);
  expect(runner.mock.calls).toMatchObject([[{ payload: { base64: 'G0A=' } }]]);
  expect(await queue.getQueue()).toHaveLength(1);
});

test('a store that fails prints nothing and loses nothing', async () => {
  const queue = startApp();
  const runner = answering(PRINTED);
  await queue.enqueueAndRun(request('a'), runner);
  const restarted = startApp();
  // An unreadable list must not pass for an empty one, or the receipt that has already printed
  // would go out again.
  vi.spyOn(device.storage, 'getItem').mockRejectedValueOnce(new Error('Unreadable'));
  await expect(restarted.enqueueAndRun(request('a'), runner)).rejects.toThrow('Unreadable');
  // The job has to be stored before it is sent. Otherwise a restart would know nothing of a print
  // that may have come out.
  vi.spyOn(device.storage, 'setItem').mockRejectedValueOnce(new Error('Full'));
  await expect(restarted.enqueueAndRun(request('b'), runner)).rejects.toThrow('Full');
  expect(runner).toHaveBeenCalledOnce();
  // The failed write leaves no trace of the second job, and the list is read properly after the
  // earlier failure.
  expect(keysOf(await restarted.getQueue())).toEqual(['a']);
});

describe('the stored list', () => {
  const storedSize = () => [...testDevice.stored].find(([key]) => key.includes('mobile_print_jobs_v1'))?.[1].length;
  // The size is put into the key because payloads are emptied before they are stored, while keys
  // are kept whole.
  const long = (key: string, size: number) => request(key.padEnd(size, '-'));
  const lettersOf = async (queue: ReturnType<typeof startApp>) =>
    keysOf(await queue.getQueue())
      .map((key) => key[0])
      .join('');

  test('forgets ended jobs after a week', async () => {
    const queue = startApp();
    await queue.enqueueAndRun(request('printed'), answering(PRINTED));
    await queue.enqueueAndRun(request('failed'), answering(JAMMED));
    await queue.enqueue(request('waiting'));
    // Ended jobs go when they are older than KEEP_MS, hence the extra millisecond. The waiting job
    // is just as old and stays.
    await wait(7 * DAY + 1);
    await queue.enqueue(request('new'));
    expect(keysOf(await queue.getQueue())).toEqual(['waiting', 'new']);
  });

  test('keeps a failed job for a person to look at, however many print after it', async () => {
    const queue = startApp();
    await queue.enqueueAndRun(request('failed'), answering(JAMMED));
    for (let sale = 1; sale <= 320; sale++) await queue.enqueueAndRun(request(`sale ${sale}`), answering(PRINTED));
    const kept = keysOf(await queue.getQueue());
    // Only the newest 300 successes are kept, here sales 21 to 320, and the failed job does not
    // count towards them.
    expect([kept.length, kept[0], kept.at(-1)]).toEqual([301, 'failed', 'sale 320']);
  });

  test('holds no paper, yet a failed job is sent again with its own', async () => {
    const queue = startApp();
    const payload = { kind: 'zpl', zpl: 'x'.repeat(100_000) } as const;
    for (const key of ['a', 'b']) await queue.enqueueAndRun(request(key, { payload }), answering(JAMMED));
    // Two payloads of 100,000 characters each would show at once if they were stored.
    expect(storedSize()).toBeLessThan(2000);
    await wait(2000);
    const runner = answering(PRINTED);
    await queue.retryReady(runner);
    // The running queue still holds the payload of a job that may be sent again, so the retry does
    // not depend on the store.
    expect(runner.mock.calls.flat().map((job) => job.payload)).toEqual([payload, payload]);
  });

  test('stays small, yet remembers the newest jobs and all that wait, past one that is huge', async () => {
    const queue = startApp();
    await queue.enqueue(long('w', 10_000));
    const runner = answering(PRINTED);
    await queue.enqueueAndRun(long('a', 200_000), runner);
    await queue.enqueueAndRun(long('b', 200_000), runner);
    await queue.enqueueAndRun(long('c', 2_000_000), answering(JAMMED));
    await queue.enqueueAndRun(long('d', 200_000), answering(JAMMED));
    // Counted from the newest, d takes about 200,000 of the 500,000 characters, c is too large and
    // is passed over, and b leaves about 100,000, too little for a. The waiting w takes no room,
    // which is why the limit below is a little higher.
    expect(await lettersOf(queue)).toBe('wbd');
    expect(storedSize()).toBeLessThan(520_000);
    await queue.enqueueAndRun(long('b', 200_000), runner);
    // The calls are those for a and b. The repeat of b is answered from the list.
    expect(runner).toHaveBeenCalledTimes(2);
  });
});

test('keys ignore case, blanks and absent parts', () => {
  // Zero is kept because it is turned into text before empty parts are dropped.
  expect(createPrintIdempotencyKey(['receipt', undefined, ' Hello ', 0, null])).toBe('receipt:hello:0');
});

// The first message also contains "native module", but "not available" stands earlier in the list
// of patterns and decides. Each failure must carry some text, even for an empty Error or
// undefined.
test.each([
  [new Error('AirPrint native module is not available on this platform.'), 'UNSUPPORTED'],
  [new Error('Bluetooth printer permission denied.'), 'NO_PERMISSION'],
  ['No device', 'NO_DEVICE'],
  [new Error('Configure a printer'), 'NO_PRINTER'],
  [new Error(''), 'UNKNOWN'],
  [undefined, 'TRANSPORT_ERROR'],
])('%s is %s', (error, code) =>
  expect(normalizePrintError(error)).toMatchObject({ code, message: expect.stringMatching(/./) }),
);
