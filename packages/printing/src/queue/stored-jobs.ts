import { asList, asRecord, isFiniteNumber, isRecord, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';
import { storedJobsText } from './job-retention';
import { mayBeSentAgain } from './job-states';
import type { PrintJobPayload, QueuedPrintJob } from './queue.types';
import { createTurnsByKey } from './turns-by-key';

/** An edit that gives no `jobs` writes nothing. */
type Edit<Result> = (jobs: readonly QueuedPrintJob[]) => { jobs?: readonly QueuedPrintJob[]; result: Result };

function isStoredJob(value: unknown): value is QueuedPrintJob {
  const { id, status, payload, updatedAt } = asRecord(value);
  return typeof id === 'string' && typeof status === 'string' && isRecord(payload) && isFiniteNumber(updatedAt);
}

/** Each owner's jobs are one stored list, read and rewritten whole, so its edits take turns. */
export function createStoredJobs() {
  const inTurn = createTurnsByKey();
  /**
   * What the jobs print, by job. Only the session that queued a job sends it again, so no start of the app needs the
   * paper of the one before; stored, a day's receipts for a printer that is off would slow down every other print.
   */
  const payloads = new Map<string, PrintJobPayload>();

  return function withQueue<Result>(storageKey: string, edit: Edit<Result>): Promise<Result> {
    return inTurn(storageKey, async () => {
      // A read that fails must fail the edit: taken for an empty list, it would wipe the record of what has printed.
      const stored = asList(parseJson(await device.storage.getItem(storageKey))).filter(isStoredJob);
      const { jobs, result } = edit(stored.map((job) => ({ ...job, payload: payloads.get(job.id) ?? job.payload })));
      if (jobs) {
        for (const job of jobs) if (mayBeSentAgain(job)) payloads.set(job.id, job.payload);
        await device.storage.setItem(storageKey, storedJobsText(jobs, device.clock.now()));
        for (const job of jobs) if (!mayBeSentAgain(job)) payloads.delete(job.id);
      }
      return result;
    });
  };
}
