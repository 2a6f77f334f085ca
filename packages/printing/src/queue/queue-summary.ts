import { mayBeSentAgain, MAX_ATTEMPTS, orderOf } from './job-states';
import type { QueuedPrintJob } from './queue.types';

export interface PrintQueueSummary {
  readonly total: number;
  readonly queued: number;
  readonly printing: number;
  readonly failed: number;
  readonly succeeded: number;
  /** Also those that still wait out the pause between two attempts. */
  readonly retryable: number;
  readonly reviewRequired: number;
  readonly exhausted: number;
  readonly lastError: string | null;
  /** Whose paper a person has to look at. A job of no order has none. */
  readonly ordersToReview: readonly number[];
}

type Job = Pick<
  QueuedPrintJob,
  'status' | 'requiresReview' | 'attemptCount' | 'lastError' | 'orderId' | 'serverOrderId' | 'localOrderId'
>;

const REVIEW_ADVICE = 'Check the printer and reprint from the saved order if needed.';

/** The jobs come oldest first. What a person has to look at speaks before any newer error. */
export function summarizePrintQueue(jobs: readonly Job[]): PrintQueueSummary {
  const count = (status: Job['status']) => jobs.filter((job) => job.status === status).length;
  const unsent = jobs.filter(({ status }) => status === 'queued' || status === 'failed');
  const toReview = jobs.filter(({ status, requiresReview }) => requiresReview && status !== 'succeeded');
  const newestToReview = toReview.at(-1);
  const newestError = jobs.flatMap(({ lastError }) => lastError || []).at(-1) ?? null;
  return {
    total: jobs.length,
    queued: count('queued'),
    printing: count('printing'),
    failed: count('failed'),
    succeeded: count('succeeded'),
    retryable: unsent.filter(mayBeSentAgain).length,
    reviewRequired: toReview.length,
    exhausted: unsent.filter((job) => job.attemptCount >= MAX_ATTEMPTS).length,
    lastError: newestToReview ? newestToReview.lastError || REVIEW_ADVICE : newestError,
    ordersToReview: [...new Set(toReview.flatMap((job) => orderOf(job) ?? []))],
  };
}
