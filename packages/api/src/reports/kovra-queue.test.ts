import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { mobileKovraRuntimeQueue as queue } from './kovra-queue';
import { dropOwnerlessReports } from './ownerless-reports';
import type { KovraBugRecord, ReportSender } from './reports.types';

beforeEach(async () => {
  vi.useFakeTimers();
  resetCoreState();
  await signInForTest();
});
afterEach(() => void vi.useRealTimers());

function bug(title: string, fields: Partial<KovraBugRecord> = {}): KovraBugRecord {
  return {
    title,
    featureArea: 'Payments',
    linkedActiveFeature: 'Payments',
    description: 'It broke.',
    stepsToReproduce: '',
    expectedVsActual: '',
    severity: 'HIGH',
    status: 'NEW',
    affectedComponents: [],
    resolutionPlan: '',
    estimatedEffort: 'Triage',
    assignedAgentRole: '',
    note: '',
    runtimeError: true,
    stackTrace: null,
    reportedBy: 'test',
    createdBy: 'test',
    ...fields,
  };
}

const accept: ReportSender = () => Promise.resolve();
const refuse: ReportSender = () => Promise.reject(new Error('No route'));

test('a record is sent first, without secrets, and its success sends what was waiting', async () => {
  expect(await queue.sendOrQueue(bug('waiting'), refuse)).toBe('queued');
  expect(await queue.getQueue()).toMatchObject([{ status: 'pending', attemptCount: 0, lastError: 'No route' }]);

  const send = vi.fn(accept);
  const record = bug('new', { stackTrace: 'at Bearer abc', runtimeContext: { managerPin: '1234' } });
  expect(await queue.sendOrQueue(record, send)).toBe('sent');
  await vi.runAllTimersAsync();
  expect(send.mock.calls.flat()).toMatchObject([
    { stackTrace: 'at Bearer [REDACTED]', runtimeContext: { managerPin: '[REDACTED]' } },
    { title: 'waiting' },
  ]);
  expect(await queue.getQueue()).toEqual([]);
});

test('a repeat is merged and counted, but the same fault in another payment is not', async () => {
  const inPayment = (paymentIntentId: string) => bug('a', { runtimeContext: { paymentIntentId } });
  const first = await queue.enqueue(inPayment('pi_1'), new Error('No route'));
  vi.advanceTimersByTime(10);
  await queue.enqueue(inPayment('pi_1'));
  await queue.enqueue(inPayment('pi_2'));

  const runtimeContext = {
    kovraQueuedOccurrences: 2,
    kovraFirstQueuedAt: first.createdAt,
    kovraLastQueuedAt: Date.now(),
  };
  expect(await queue.getQueue()).toMatchObject([
    { id: first.id, occurrenceCount: 2, lastError: 'No route', payload: { runtimeContext } },
    { occurrenceCount: 1 },
  ]);
});

test('the wait doubles after each attempt, and after the eighth a repeat starts a new entry', async () => {
  await queue.enqueue(bug('a'));
  await queue.flush(refuse);
  for (const seconds of [5, 10, 20, 40, 80, 160, 320]) {
    vi.advanceTimersByTime(seconds * 1000 - 1);
    expect((await queue.flush(refuse)).queued).toBe(0);
    vi.advanceTimersByTime(1);
    expect((await queue.flush(refuse)).failed).toBe(1);
  }
  vi.advanceTimersByTime(86_400_000);
  expect((await queue.flush(accept)).queued).toBe(0);
  await queue.enqueue(bug('a'));
  expect(await queue.getQueue()).toMatchObject([{ attemptCount: 8 }, { attemptCount: 0 }]);
});

test('entries claimed by a run that never ended are sent by the next, which goes on past a failure', async () => {
  for (const title of ['a', 'b', 'c']) await queue.enqueue(bug(title));
  await queue.claimReadyBatch();
  const result = await queue.flush((record) => (record.title === 'b' ? refuse(record) : accept(record)));
  expect(result).toEqual({ queued: 3, sent: 2, failed: 1 });
  expect(await queue.getQueue()).toMatchObject([{ status: 'failed', attemptCount: 2, payload: { title: 'b' } }]);
});

test('a record that fails after a change of owner is kept for the one who filed it', async () => {
  await queue.sendOrQueue(bug('a'), (record) => signInForTest({ id: 99 }).then(() => refuse(record)));
  expect(await queue.getQueue()).toEqual([]);
  await signInForTest();
  expect(await queue.getQueue()).toHaveLength(1);
});

test('the oldest of more than a hundred entries is dropped', async () => {
  await Promise.all(Array.from({ length: 101 }, (_, index) => queue.enqueue(bug(`t${index}`))));
  const entries = await queue.getQueue();
  expect([entries.length, entries[0]?.payload.title]).toEqual([100, 't1']);
});

test("only the records that have no owner are dropped, and a store's own wait for it", async () => {
  await queue.enqueue(bug('At the register'));
  resetCoreState();
  await queue.enqueue(bug('Before a store'));
  await dropOwnerlessReports();
  expect(await queue.getQueue()).toEqual([]);
  await signInForTest();
  expect(await queue.getQueue()).toHaveLength(1);
});

test('a send or a flush that outlasts the sign-out leaves nothing for the next business', async () => {
  const signOutThen = (send: ReportSender) =>
    vi.fn<ReportSender>((record) => dropOwnerlessReports().then(() => send(record)));
  expect(await queue.sendOrQueue(bug('At the register'), signOutThen(refuse))).toBe('queued');

  resetCoreState();
  expect(await queue.sendOrQueue(bug('Before a store'), signOutThen(refuse))).toBe('dropped');
  expect(await queue.getQueue()).toEqual([]);

  await queue.enqueue(bug('first'));
  await queue.enqueue(bug('second'));
  const send = signOutThen(accept);
  await queue.flush(send);
  expect(send).toHaveBeenCalledOnce();
});
