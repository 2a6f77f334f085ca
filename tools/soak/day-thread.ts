// One day in a thread of its own, because each day has its own clock.
import { createHash } from 'node:crypto';
import { parentPort, workerData } from 'node:worker_threads';
import { audit, type Verdict } from './books';
import { type DayPlan, runDay } from './day';
import { setDate } from './set-date';

export interface DayOrder extends Omit<DayPlan, 'clock' | 'trace'> {
  readonly isTraced: boolean;
}

export interface DayResult {
  readonly kills: number;
  readonly requests: number;
  readonly faults: number;
  readonly verdicts: readonly Verdict[];
  /** A hash of all that happened, in its order. */
  readonly course: string;
}

async function run({ isTraced, ...plan }: DayOrder): Promise<DayResult> {
  const clock = { now: Date.parse('2027-03-01T16:00:00Z') };
  setDate(() => clock.now);
  const course = createHash('sha256');

  function trace(line: string): void {
    // The service's own random ids differ from run to run.
    course.update(`${clock.now} ${line.replace(/pi_\w+/g, '')}`);
    if (isTraced) console.log(`${new Date().toISOString().slice(11, 23)} ${line}`);
  }

  const day = await runDay({ ...plan, clock, trace });
  const { kills, requests, faults } = day;
  return { kills, requests, faults, verdicts: audit(day), course: course.digest('hex') };
}

void run(workerData).then((result) => parentPort?.postMessage(result));
