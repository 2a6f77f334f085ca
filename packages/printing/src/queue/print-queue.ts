import { device } from '@brivel/device';
import {
  answersRequest,
  ended,
  interrupted,
  isBlocked,
  isDue,
  isSettledBy,
  newJob,
  seenFrom,
  started,
} from './job-states';
import { QUEUE_MESSAGES } from './messages';
import { normalizePrintError } from './print-error';
import { belongsTo, mayPrint, watchQueueOwner, type PrintQueueContext } from './queue-owner';
import type {
  PrintAttemptResult,
  PrintQueueRequest,
  PrintRetrySummary,
  PrintRunner,
  QueuedPrintJob,
} from './queue.types';
import { createStoredJobs } from './stored-jobs';
import { createTurnsByKey } from './turns-by-key';
import { webShellScopes, type WebShellScopes } from './web-shell-scope';

/**
 * Every print passes through here. A job is stored as "printing" before a printer sees it, so after a crash the queue
 * knows which jobs may have come out; it never sends those again, but leaves them for a person to look at.
 */
export interface PrintQueue {
  /** Fails when the device's store does, or when the owner changes before the job is stored. */
  enqueueAndRun(request: PrintQueueRequest, runner: PrintRunner): Promise<PrintAttemptResult>;
  enqueue(request: PrintQueueRequest): Promise<QueuedPrintJob>;
  /**
   * For a print whose paper takes a while to make: `enqueueAndRun` brings it, and after a kill the job is still known.
   * Answers how to forget the job, unless something of it was sent by then.
   */
  enqueueAhead(request: PrintQueueRequest): Promise<() => Promise<void>>;
  /** Sends this session's failed jobs again, each once its wait has passed. */
  retryReady(runner: PrintRunner): Promise<PrintRetrySummary>;
  /** Marks what an earlier run or sign-in left unfinished, and answers how many jobs were cut off while printing. */
  recoverInterrupted(): Promise<number>;
  /** A person has looked at the jobs that need review. They count as done, so that nothing sends them again. */
  settleReviewed(): Promise<void>;
  getQueue(): Promise<QueuedPrintJob[]>;
  clearSucceeded(): Promise<void>;
  updateOrderMapping(localOrderId: number, serverOrderId: number): Promise<void>;
}

const OWNER_CHANGED: PrintAttemptResult = { success: false, message: QUEUE_MESSAGES.ownerChanged };
const ALREADY_DONE: PrintAttemptResult = { success: true, message: QUEUE_MESSAGES.alreadyDone };
const ATTEMPT_REFUSED: PrintAttemptResult = { success: false, message: QUEUE_MESSAGES.attemptRefused };

export function createPrintQueue({ webShell }: { readonly webShell: WebShellScopes }): PrintQueue {
  const { withQueue, release } = createStoredJobs();
  const { takeContext, isCurrent } = watchQueueOwner(webShell, release);
  const runSerialized = createTurnsByKey();
  const attempts = new Map<string, Promise<PrintAttemptResult>>();

  const attemptKey = (jobId: string, context: PrintQueueContext) => `${context.storageKey}:${jobId}`;
  const runningAttempt = (jobId: string, context: PrintQueueContext) => attempts.get(attemptKey(jobId, context));

  function enqueue(request: PrintQueueRequest, context: PrintQueueContext) {
    return withQueue(context.storageKey, (jobs) => {
      if (!isCurrent(context)) throw new Error(QUEUE_MESSAGES.ownerChanged);
      const now = device.clock.now();
      const known = jobs.find((job) =>
        answersRequest(job, request, { context, now, isRunning: runningAttempt(job.id, context) !== undefined }),
      );
      const fresh = newJob(request, context, now);
      // One that was queued ahead gets its paper now, and counts from here: a copy may have overtaken it.
      const job = known ? { ...known, payload: fresh.payload, createdAt: now } : fresh;
      // The attempt is taken here: were it to end before the caller looks, the repeat would print the job once more.
      return { jobs: known ? undefined : [...jobs, job], result: { job, running: runningAttempt(job.id, context) } };
    });
  }

  /** Not `async`: the attempt is registered before anything waits, so that a second caller always finds it. */
  function attemptJob(jobId: string, runner: PrintRunner, context: PrintQueueContext, record?: QueuedPrintJob) {
    const key = attemptKey(jobId, context);
    const attempt = attempts.get(key) ?? runAttempt(jobId, runner, context, record).finally(() => attempts.delete(key));
    attempts.set(key, attempt);
    return attempt;
  }

  async function runAttempt(jobId: string, runner: PrintRunner, context: PrintQueueContext, record?: QueuedPrintJob) {
    if (!isCurrent(context) || !mayPrint(context)) return OWNER_CHANGED;
    const claim = await claimJob(jobId, context, record);
    if ('success' in claim) return { ...claim, queuedJobId: jobId };

    const result = await runSerialized(`${context.runtime.key}:${claim.printerId}`, async () => {
      const outcome = await takeTurn(claim, runner, context).catch((error: unknown) => normalizePrintError(error));
      // Before the next turn, which may be that of a job that this one settles.
      await storeOutcome(claim, outcome, context);
      return outcome;
    });
    return { ...result, queuedJobId: jobId };
  }

  async function takeTurn(claim: QueuedPrintJob, runner: PrintRunner, context: PrintQueueContext) {
    const isSettled = await withQueue(context.storageKey, (jobs) => ({
      result: jobs.some(({ id, status }) => id === claim.id && status === 'succeeded'),
    }));
    // While it waited, a person had it printed anew.
    if (isSettled) return ALREADY_DONE;
    return isCurrent(context) ? runner(claim) : OWNER_CHANGED;
  }

  /** Whoever is signed in by now, it goes to the list of the owner who queued the job. */
  function storeOutcome(claim: QueuedPrintJob, outcome: PrintAttemptResult, context: PrintQueueContext): Promise<void> {
    return withQueue(context.storageKey, (jobs) => {
      const now = device.clock.now();
      const after = (job: QueuedPrintJob) => {
        // One that failed after another had settled it stays settled.
        if (job.id === claim.id) return outcome.success || job.status !== 'succeeded' ? ended(job, outcome, now) : job;
        return outcome.success && isSettledBy(claim, job) ? ended(job, ALREADY_DONE, now) : job;
      };
      return { jobs: jobs.map(after), result: undefined };
    });
  }

  /** The job, now stored as printing, or the answer to give in place of printing it. */
  function claimJob(jobId: string, context: PrintQueueContext, record?: QueuedPrintJob) {
    return withQueue<QueuedPrintJob | PrintAttemptResult>(context.storageKey, (jobs) => {
      const stored = jobs.find(({ id }) => id === jobId);
      const job = stored ?? record;
      if (!job || !belongsTo(job, context) || job.requiresReview || job.status === 'printing') {
        return { result: ATTEMPT_REFUSED };
      }
      if (job.status === 'succeeded') return { result: ALREADY_DONE };
      const printing = started(record ?? job, device.clock.now());
      return {
        jobs: stored ? jobs.map((each) => (each === stored ? printing : each)) : [...jobs, printing],
        result: printing,
      };
    });
  }

  function recoverInterrupted(context: PrintQueueContext): Promise<number> {
    return withQueue(context.storageKey, (jobs) => {
      const isIdle = (job: QueuedPrintJob) => !runningAttempt(job.id, context);
      const wasCutOff = (job: QueuedPrintJob) => job.status === 'printing' && isIdle(job);
      const marked = jobs.map((job) => {
        if (wasCutOff(job)) return interrupted(job, device.clock.now());
        return isIdle(job) ? seenFrom(context, job) : job;
      });
      return {
        jobs: marked.some((job) => job.requiresReview) ? marked : undefined,
        result: jobs.filter(wasCutOff).length,
      };
    });
  }

  async function retryReady(runner: PrintRunner): Promise<PrintRetrySummary> {
    const context = takeContext();
    await recoverInterrupted(context);
    const jobs = await withQueue(context.storageKey, (stored) => ({ result: stored }));
    const blocked = jobs.filter((job) => isBlocked(job, context)).length;
    if (!context.owner || !isCurrent(context)) {
      return { processed: 0, failed: 0, blocked: Math.max(1, blocked), message: QUEUE_MESSAGES.ownerChanged };
    }

    const now = device.clock.now();
    const ready = jobs
      .filter((job) => isDue(job, context, now) && !runningAttempt(job.id, context))
      .sort((one, other) => one.createdAt - other.createdAt);
    // One that a later one will settle waits for that.
    const due = ready.filter((job, place) => !ready.slice(place + 1).some((later) => isSettledBy(later, job)));
    let processed = 0;
    let failed = 0;
    for (const { id } of due) {
      if (!isCurrent(context)) {
        const left = due.length - processed - failed;
        return { processed, failed, blocked: blocked + left, message: QUEUE_MESSAGES.ownerChanged };
      }
      if (runningAttempt(id, context)) continue;
      if ((await attemptJob(id, runner, context)).success) processed++;
      else failed++;
    }

    const counts = { processed, failed, blocked };
    if (blocked > 0) {
      return { ...counts, message: jobs.find((job) => job.requiresReview)?.lastError ?? QUEUE_MESSAGES.interrupted };
    }
    return processed + failed === 0 ? { ...counts, message: QUEUE_MESSAGES.nothingToRetry } : counts;
  }

  return {
    async enqueueAndRun(request, runner) {
      const context = takeContext();
      if (!mayPrint(context)) return OWNER_CHANGED;
      const { job, running } = await enqueue(request, context);
      if (job.status === 'succeeded') return { ...ALREADY_DONE, queuedJobId: job.id };
      return running ?? attemptJob(job.id, runner, context, job);
    },

    enqueue: async (request) => (await enqueue(request, takeContext())).job,

    async enqueueAhead(request) {
      const context = takeContext();
      const { job } = await enqueue(request, context);
      const isUnsent = ({ id, status }: QueuedPrintJob) => id === job.id && status === 'queued';
      return () =>
        withQueue(context.storageKey, (jobs) => ({
          jobs: jobs.some(isUnsent) ? jobs.filter((each) => !isUnsent(each)) : undefined,
          result: undefined,
        }));
    },

    retryReady,

    recoverInterrupted: () => recoverInterrupted(takeContext()),

    settleReviewed() {
      const context = takeContext();
      const isSeen = (job: QueuedPrintJob) => isBlocked(job, context) && !runningAttempt(job.id, context);
      return withQueue(context.storageKey, (jobs) => ({
        // With its old time, or the same label asked for right away would pass for a double tap.
        jobs: jobs.map((job) => (isSeen(job) ? ended(job, ALREADY_DONE, job.updatedAt) : job)),
        result: undefined,
      }));
    },

    getQueue() {
      const context = takeContext();
      return withQueue(context.storageKey, (jobs) => ({
        result: isCurrent(context) ? jobs.map((job) => seenFrom(context, job)) : [],
      }));
    },

    clearSucceeded: () =>
      withQueue(takeContext().storageKey, (jobs) => ({
        jobs: jobs.filter(({ status }) => status !== 'succeeded'),
        result: undefined,
      })),

    updateOrderMapping(localOrderId, serverOrderId) {
      const lacksMapping = (job: QueuedPrintJob) => job.localOrderId === localOrderId && job.serverOrderId == null;
      return withQueue(takeContext().storageKey, (jobs) => {
        const now = device.clock.now();
        const mapped = (job: QueuedPrintJob) => {
          const known = { ...job, serverOrderId, updatedAt: now };
          // Under that number, a person may have had the receipt printed anew.
          const isSettled = jobs.some((each) => each.status === 'succeeded' && isSettledBy(each, known));
          return isSettled ? ended(known, ALREADY_DONE, now) : known;
        };
        return {
          jobs: jobs.some(lacksMapping) ? jobs.map((job) => (lacksMapping(job) ? mapped(job) : job)) : undefined,
          result: undefined,
        };
      });
    },
  };
}

export const mobilePrintQueue = createPrintQueue({ webShell: webShellScopes });
