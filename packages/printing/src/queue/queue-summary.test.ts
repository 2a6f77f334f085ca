import { expect, test } from 'vitest';
import { summarizePrintQueue } from './queue-summary';
import type { QueuedPrintJob } from './queue.types';

const job = (status: QueuedPrintJob['status'], fields: Partial<QueuedPrintJob> = {}) => ({
  status,
  attemptCount: 1,
  lastError: null,
  ...fields,
});

test.each([
  ['a fifth failure is not offered again', [job('failed', { attemptCount: 5 })], { exhausted: 1, retryable: 0 }],
  ['a fourth is', [job('failed', { attemptCount: 4 }), job('printing')], { total: 2, exhausted: 0, retryable: 1 }],
  ['nor is a job under review', [job('queued', { requiresReview: true })], { reviewRequired: 1, retryable: 0 }],
  ['what has printed needs no review', [job('succeeded', { requiresReview: true })], { reviewRequired: 0 }],
  [
    'a review names each order once, by its newest id',
    [
      job('failed', { requiresReview: true, localOrderId: -1, serverOrderId: 41 }),
      job('queued', { requiresReview: true, orderId: 41 }),
      job('failed', { orderId: 42 }),
    ],
    { ordersToReview: [41] },
  ],
  [
    'the newest error speaks',
    [job('failed', { lastError: 'Old' }), job('failed', { lastError: 'New' }), job('queued')],
    { lastError: 'New' },
  ],
  [
    'but a review speaks first',
    [job('failed', { requiresReview: true }), job('failed', { lastError: 'New' })],
    { lastError: 'Check the printer and reprint from the saved order if needed.' },
  ],
])('%s', (_, jobs, summary) => expect(summarizePrintQueue(jobs)).toMatchObject(summary));
