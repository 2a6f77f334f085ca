import { authStore, mobileFailureVersion } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { beforeEach, expect, test, vi } from 'vitest';
import { settle } from '../testing';
import { mobileFailureReportQueue as queue } from './failure-report-queue';
import type { FailureReport, ReportSender } from './reports.types';

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

function report(message: string, context?: object): FailureReport {
  return { tenant: 'acme', source: 'test', reason: 'FAILED', message, ...mobileFailureVersion(), context };
}

const accept: ReportSender = () => Promise.resolve();
const refuse: ReportSender = () => Promise.reject(new Error('No route'));
const messages = async () => (await queue.getQueue()).map(({ payload }) => payload.message);

test('secrets are masked and sizes capped before anything is stored', async () => {
  const { payload } = await queue.enqueue(
    report('sent bearer abc.def with sk_live_a1 and pi_1_secret_b2 for pi_1', {
      'Api-Key': 'k',
      token: null,
      note: 'x'.repeat(3000),
      componentStack: 'x'.repeat(30_000),
      list: Array.from({ length: 60 }, () => 1),
      a: { b: { c: { d: { e: 'too deep' } } } },
    }),
  );
  expect(payload.message).toBe('sent Bearer [REDACTED] with [REDACTED] and [REDACTED] for pi_1');
  expect(payload.context).toEqual({
    'Api-Key': '[REDACTED]',
    token: null,
    note: 'x'.repeat(2000),
    componentStack: 'x'.repeat(24_000),
    list: Array.from({ length: 50 }, () => 1),
    a: { b: { c: { d: { e: '[depth-limit]' } } } },
  });
});

test('a failed read of the storage fails the change, and wipes no report', async () => {
  await queue.enqueue(report('First'));
  vi.spyOn(device.storage, 'getItem').mockRejectedValueOnce(new Error('Storage is busy.'));
  await expect(queue.enqueue(report('Second'))).rejects.toThrow('Storage is busy.');
  expect(await messages()).toEqual(['First']);
});

test('a repeat merges into its entry, and leaves with it once it is sent', async () => {
  expect(await queue.sendOrQueue(report('Paper  out', { try: 1 }), refuse)).toBe('queued');
  await queue.enqueue(report('Paper out', { try: 2 }));
  expect(await queue.getQueue()).toMatchObject([
    { occurrenceCount: 2, attemptCount: 1, lastError: 'No route', payload: { context: { try: 2 } } },
  ]);
  expect(await queue.sendOrQueue(report('Paper out'), accept)).toBe('sent');
  expect(await queue.getQueue()).toEqual([]);
});

test('overlapping reports are all kept, up to the newest twenty, signed out too', async () => {
  await authStore.clearAuth();
  const filed = Array.from({ length: 21 }, (_, index) => `m${index}`);
  await Promise.all(filed.map((message) => queue.enqueue(report(message))));
  expect(await messages()).toEqual(filed.slice(1));
  expect(await queue.flush(accept)).toEqual({ queued: 5, sent: 5, failed: 0 });
});

test('a flush is shared, stops at its first failure and keeps what is filed while it sends', async () => {
  for (const message of ['a', 'b', 'c']) await queue.enqueue(report(message));
  const send = vi.fn<ReportSender>(refuse).mockImplementationOnce(() => queue.enqueue(report('d')));

  const result = { queued: 3, sent: 1, failed: 1 };
  expect(await Promise.all([queue.flush(send), queue.flush(send)])).toEqual([result, result]);
  expect(await messages()).toEqual(['b', 'c', 'd']);
  expect((await queue.getQueue()).map(({ attemptCount }) => attemptCount)).toEqual([1, 0, 0]);
});

test("a change of owner ends the flush and touches none of the new owner's reports", async () => {
  for (const message of ['a', 'b']) await queue.enqueue(report(message));
  const send = vi.fn<ReportSender>(async () => {
    await signInForTest({ id: 99 });
    await queue.enqueue(report('theirs'));
  });

  expect(await queue.flush(send)).toEqual({ queued: 2, sent: 1, failed: 0 });
  expect(await messages()).toEqual(['theirs']);
  await signInForTest();
  expect(await messages()).toEqual(['b']);
});

test('a persisted report is answered before it is sent; one that cannot be stored is not sent', async () => {
  const { id } = await queue.persistBeforeSend(report('a'), () => new Promise(() => undefined));
  expect(await queue.getQueue()).toMatchObject([{ id }]);

  const send = vi.fn(accept);
  vi.spyOn(device.storage, 'setItem').mockRejectedValueOnce(new Error('Disk full'));
  await expect(queue.sendOrQueue(report('b'), send)).rejects.toThrow('Disk full');
  expect(send).not.toHaveBeenCalled();
});

test('an error or a date is kept as its text, without secrets', async () => {
  const at = new Date(0);
  const { payload } = await queue.enqueue(report('jam', { cause: new Error('refused Bearer abc'), at }));
  expect(payload.context).toEqual({ cause: 'Error: refused Bearer [REDACTED]', at: String(at) });
});

test('a flush passes over a report that is on its way, and takes it once that send has failed', async () => {
  let fail = () => {};
  await queue.persistBeforeSend(
    report('jam'),
    () => new Promise((_, reject) => (fail = () => reject(new Error('No route')))),
  );
  expect(await queue.flush(accept)).toMatchObject({ sent: 0 });
  fail();
  await settle();
  expect(await queue.flush(accept)).toMatchObject({ sent: 1 });
});
