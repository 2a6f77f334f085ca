import { asList, asRecord, isFiniteNumber, isRecord, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';
import { retainJobs } from './job-retention';
import type { QueuedPrintJob } from './queue.types';
import { createTurnsByKey } from './turns-by-key';

/** An edit that gives no `jobs` writes nothing. */
type Edit<Result> = (jobs: readonly QueuedPrintJob[]) => { jobs?: readonly QueuedPrintJob[]; result: Result };

function isStoredJob(value: unknown): value is QueuedPrintJob {
  const { id, status, payload, updatedAt } = asRecord(value);
  return typeof id === 'string' && typeof status === 'string' && isRecord(payload) && isFiniteNumber(updatedAt);
}

/**
 * Each owner's jobs are one stored list, rewritten whole, so its edits take turns. Nobody else writes it: a session reads
 * it once, and holds it with what the jobs print. Only the session that queued a job sends it again, so no other needs its
 * paper; stored, a day's receipts for a printer that is off would slow down every other print.
 */
export function createStoredJobs() {
  const inTurn = createTurnsByKey();
  const lists = new Map<string, readonly QueuedPrintJob[]>();

  async function read(storageKey: string) {
    // A read that fails must fail the edit: taken for an empty list, it would wipe the record of what has printed.
    const jobs = asList(parseJson(await device.storage.getItem(storageKey))).filter(isStoredJob);
    lists.set(storageKey, jobs);
    return jobs;
  }

  return {
    withQueue<Result>(storageKey: string, edit: Edit<Result>): Promise<Result> {
      return inTurn(storageKey, async () => {
        const { jobs, result } = edit(lists.get(storageKey) ?? (await read(storageKey)));
        if (jobs) {
          const retained = retainJobs(jobs, device.clock.now());
          await device.storage.setItem(storageKey, retained.text);
          lists.set(storageKey, retained.jobs);
        }
        return result;
      });
    },

    release: () => lists.clear(),
  };
}
