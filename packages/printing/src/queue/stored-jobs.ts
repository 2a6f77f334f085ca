import { asList, asRecord, isFiniteNumber, isRecord, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';
import { storedJobsText } from './job-retention';
import type { QueuedPrintJob } from './queue.types';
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
  return function withQueue<Result>(storageKey: string, edit: Edit<Result>): Promise<Result> {
    return inTurn(storageKey, async () => {
      // A read that fails must fail the edit: taken for an empty list, it would wipe the record of what has printed.
      const stored = await device.storage.getItem(storageKey);
      const { jobs, result } = edit(asList(parseJson(stored)).filter(isStoredJob));
      if (jobs) await device.storage.setItem(storageKey, storedJobsText(jobs, device.clock.now()));
      return result;
    });
  };
}
