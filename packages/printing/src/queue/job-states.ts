import { createPrintJobId } from './job-keys';
import { QUEUE_MESSAGES } from './messages';
import { belongsTo, hasSameOwnerInAnySession, type PrintQueueContext } from './queue-owner';
import type { PrintAttemptResult, PrintJobPayload, PrintQueueRequest, QueuedPrintJob } from './queue.types';

export const MAX_ATTEMPTS = 5;
type JobProgress = Pick<QueuedPrintJob, 'status' | 'requiresReview' | 'attemptCount'>;

export const mayBeSentAgain = ({ status, requiresReview, attemptCount }: JobProgress) =>
  status !== 'succeeded' && !requiresReview && attemptCount < MAX_ATTEMPTS;

const waitAfterAttempt = (attempt: number) => Math.min(180_000, 2000 * 2 ** (attempt - 1));

/** A time to come is one from before the clock was put back. Waited for, it would hold up the job until that day. */
const hasElapsed = (since: number, wait: number, now: number) => since > now || now - since >= wait;

export function newJob(request: PrintQueueRequest, { owner }: PrintQueueContext, now: number): QueuedPrintJob {
  const { idempotencyKey, printerId, printerName, payloadKind, isOrderReceipt } = request;
  const { orderId, localOrderId, serverOrderId } = request;
  // The job is what a restart would read back, whatever the caller does to its own records later.
  const payload: PrintJobPayload = JSON.parse(JSON.stringify(request.payload));
  return {
    id: createPrintJobId(),
    idempotencyKey,
    printerId,
    printerName,
    payloadKind,
    payload,
    orderId,
    localOrderId,
    serverOrderId,
    isOrderReceipt,
    owner,
    status: 'queued',
    attemptCount: 0,
    createdAt: now,
    updatedAt: now,
    lastAttemptAt: null,
    lastError: null,
  };
}

const isSamePrint = (job: QueuedPrintJob, other: QueuedPrintJob | PrintQueueRequest) =>
  job.idempotencyKey === other.idempotencyKey && job.printerId === other.printerId;
const wasInterrupted = (job: QueuedPrintJob) =>
  job.requiresReview === true && job.lastError === QUEUE_MESSAGES.interrupted;

/**
 * Whether the request is a repeat of this job. One that failed answers for nothing, unless it is being retried. A print
 * that may happen only once is also answered by a job that may have come out, so that a person decides about a second.
 */
export function answersRequest(
  job: QueuedPrintJob,
  request: PrintQueueRequest,
  facts: { readonly context: PrintQueueContext; readonly now: number; readonly isRunning: boolean },
): boolean {
  if (!isSamePrint(job, request)) return false;
  if (request.repeatAfterMs === undefined && (job.status === 'printing' || wasInterrupted(job))) {
    return hasSameOwnerInAnySession(job, facts.context);
  }
  if (job.status !== 'succeeded') return belongsTo(job, facts.context) && (job.status !== 'failed' || facts.isRunning);
  const mayRepeat = request.repeatAfterMs !== undefined && hasElapsed(job.updatedAt, request.repeatAfterMs, facts.now);
  return !mayRepeat && hasSameOwnerInAnySession(job, facts.context);
}

type OrderIds = Pick<QueuedPrintJob, 'orderId' | 'serverOrderId' | 'localOrderId'>;

/** As the list of orders names it by now. */
export const orderOf = ({ orderId, serverOrderId, localOrderId }: OrderIds) => orderId ?? serverOrderId ?? localOrderId;

/** A sale made offline goes by two numbers, and each print of it may know only one. */
const areOfOneOrder = (job: OrderIds, other: OrderIds) =>
  orderOf(job) === orderOf(other) || (job.localOrderId !== undefined && job.localOrderId === other.localOrderId);

const isBeingMade = ({ status, payload }: QueuedPrintJob) =>
  status === 'queued' && payload.kind === 'escpos' && payload.base64 === '';

/**
 * Whether a job that failed, or may have come out, is settled by another that has printed: the same receipt, ticket or
 * report, or a later print of the order's receipt, which a person asks for under a new key and perhaps on another
 * printer. Not an earlier one, which may be the bill from before the payment. Nor is a label: an equal one that printed
 * later may have been the next customer's.
 */
export function isSettledBy(printed: QueuedPrintJob, job: QueuedPrintJob): boolean {
  if (job.status === 'succeeded' || job.payloadKind !== 'escpos') return false;
  if (isSamePrint(job, printed)) return true;
  // Its own paper is still to come. After a restart, none is.
  if (isBeingMade(job) && job.owner?.sessionId === printed.owner?.sessionId) return false;
  const areReceipts = job.isOrderReceipt === true && printed.isOrderReceipt === true;
  return areReceipts && areOfOneOrder(job, printed) && printed.createdAt >= job.createdAt;
}

export function started(job: QueuedPrintJob, now: number): QueuedPrintJob {
  const attemptCount = job.attemptCount + 1;
  return { ...job, status: 'printing', attemptCount, lastAttemptAt: now, updatedAt: now, lastError: null };
}

export function ended(job: QueuedPrintJob, result: PrintAttemptResult, now: number): QueuedPrintJob {
  const payload = withoutTargets(job.payload, result.completedRetryTargetIndexes ?? []);
  return result.success
    ? { ...job, payload, status: 'succeeded', requiresReview: false, lastError: null, updatedAt: now }
    : { ...job, payload, status: 'failed', lastError: result.message, updatedAt: now };
}

function withoutTargets(payload: PrintJobPayload, printed: readonly number[]): PrintJobPayload {
  if (payload.kind !== 'escpos' || !payload.retryTargets) return payload;
  return { ...payload, retryTargets: payload.retryTargets.filter((_, index) => !printed.includes(index)) };
}

/** The app stopped while the job was being sent: nobody knows how much of it came out. */
export function interrupted(job: QueuedPrintJob, now: number): QueuedPrintJob {
  return { ...job, status: 'failed', requiresReview: true, lastError: QUEUE_MESSAGES.interrupted, updatedAt: now };
}

/**
 * An unfinished job of an earlier session needs review. One that was interrupted keeps saying so, because only that
 * message warns that the paper may have come out already.
 */
export function seenFrom(context: PrintQueueContext, job: QueuedPrintJob): QueuedPrintJob {
  if (job.status === 'succeeded' || belongsTo(job, context)) return job;
  if (wasInterrupted(job)) return job;
  return { ...job, requiresReview: true, lastError: QUEUE_MESSAGES.earlierSession };
}

export function isBlocked(job: QueuedPrintJob, context: PrintQueueContext): boolean {
  return job.status !== 'succeeded' && (job.requiresReview === true || !belongsTo(job, context));
}

export function isDue(job: QueuedPrintJob, context: PrintQueueContext, now: number): boolean {
  const { status, attemptCount, lastAttemptAt } = job;
  if (status === 'printing' || isBeingMade(job) || !mayBeSentAgain(job) || !belongsTo(job, context)) return false;
  return !lastAttemptAt || attemptCount === 0 || hasElapsed(lastAttemptAt, waitAfterAttempt(attemptCount), now);
}
