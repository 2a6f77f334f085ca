import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import { FATES, type Verdict } from './books';
import type { Store } from './day';
import type { DayOrder, DayResult } from './day-thread';

export interface SoakOptions {
  /** Node's arguments for the app's process. */
  readonly program: readonly string[];
  /** The bundle of day-thread.ts. */
  readonly dayThread: string;
  /** How many days run side by side. */
  readonly jobs: number;
  readonly kills: number;
  readonly seed: number;
  readonly onlyDay: number | null;
  readonly trace: boolean;
}

const STORES: readonly Store[] = [
  { name: 'restaurant', kind: 'restaurant', sendsToKitchen: false },
  { name: 'dispensary', kind: 'dispensary', sendsToKitchen: false },
  { name: 'restaurant with a kitchen screen', kind: 'restaurant', sendsToKitchen: true },
];
const MOST_KILLS_A_DAY = 50;

/** Every kind of store gets a day in the service's usual words and one in others, however short the run. */
const DAYS = [false, true].flatMap((inOtherWords) => STORES.map((store) => ({ store, inOtherWords })));

function daysOf(kills: number, seed: number) {
  const count = Math.max(DAYS.length, Math.ceil(kills / MOST_KILLS_A_DAY));
  return Array.from({ length: count }, () => DAYS)
    .flat()
    .slice(0, count)
    .map(({ store, inOtherWords }, index) => ({
      number: index + 1,
      store,
      words: inOtherWords ? seed + index : null,
      kills: Math.ceil((kills - index) / count),
    }));
}

const isFault = ({ fate, paperFault, stateFault }: Verdict) =>
  fate === 'lost' || fate === 'doubled' || paperFault !== null || stateFault !== null;

function describe({ visit: { customer }, fate, why, unpaidCopies, paperFault, stateFault }: Verdict): string {
  const copy = unpaidCopies > 0 ? '; with an unpaid copy' : '';
  const receipt = paperFault ? `; receipt ${paperFault}` : '';
  const atState = stateFault ? `; ${stateFault}` : '';
  return `  customer ${customer.number} (${customer.wants}): ${fate}${why && `: ${why}`}${copy}${receipt}${atState}`;
}

function wayOf({ visit: { customer, cardCharges } }: Verdict): string {
  const { wants, gaveCash, errand, orderId } = customer;
  if (errand?.pays && orderId) return `under Orders, ${errand.pays === 'reader' ? 'by reader' : errand.pays}`;
  if (wants === 'tab') return 'saved tickets';
  if (wants === 'cash') return gaveCash ? 'cash, offline' : 'cash';
  return cardCharges.some(({ intent }) => intent.offlineDetails?.requiresUpload) ? 'card, offline' : wants;
}

function row(name: string, verdicts: readonly Verdict[], splitBy?: (verdict: Verdict) => string): void {
  console.log(`${name.padEnd(52)}${String(verdicts.length).padStart(7)}`);
  if (!splitBy) return;
  for (const kind of [...new Set(verdicts.map(splitBy))].sort()) {
    const ofKind = verdicts.filter((verdict) => splitBy(verdict) === kind);
    row(`  ${kind}`, ofKind);
  }
}

function printFigures(verdicts: readonly Verdict[]): void {
  const confirmed = verdicts.filter(({ visit }) => visit.customer.isConfirmed);
  const copied = verdicts.filter(({ unpaidCopies }) => unpaidCopies > 0);
  const refunded = verdicts.filter(({ visit }) => visit.customer.refundedCents > 0);
  const dispensed = verdicts.filter(({ unitsAtState }) => unitsAtState > 0);
  const atOdds = verdicts.filter(({ stateFault }) => stateFault);
  const printed = verdicts.filter(({ visit }) => visit.papers.length > 0);
  const misprinted = verdicts.filter(({ paperFault }) => paperFault);

  row('sales made', verdicts, wayOf);
  row('confirmed by the register', confirmed);
  for (const fate of FATES) {
    const met = verdicts.filter((verdict) => verdict.fate === fate);
    row(fate, met, fate === 'waiting for a person' ? ({ why }) => why : undefined);
  }
  row('sales with an unpaid copy on the service', copied);
  row('sales with a refund', refunded);
  row('sales that the state holds', dispensed);
  row('sales of which it holds too much or too little', atOdds);
  row('receipts printed', printed);
  row('receipts twice, wrong, or only reported', misprinted);
}

/** False when a sale was lost or doubled, a receipt was wrong, or a day could not be brought to its end. */
export async function soak({ program, dayThread, jobs, kills, seed, onlyDay, trace }: SoakOptions): Promise<boolean> {
  console.log(`Seed ${seed}. To repeat: npm run soak -- --kills ${kills} --seed ${seed}`);
  const days = daysOf(kills, seed).filter(({ number }) => number === (onlyDay ?? number));
  const planned = days.length;
  const results: DayResult[] = [];

  async function runDays(): Promise<void> {
    for (let day = days.shift(); day; day = days.shift()) {
      const { number, store, words } = day;
      const name = `Day ${number}, ${store.name}${words === null ? '' : ` in other words (${words})`}`;
      const order: DayOrder = { program, seed: `${seed}/${number}`, store, words, kills: day.kills, isTraced: trace };
      const thread = new Worker(dayThread, { workerData: order });
      try {
        const [[result]]: [DayResult[], unknown] = await Promise.all([once(thread, 'message'), once(thread, 'exit')]);
        if (!result) throw new Error('It had no result.');
        results.push(result);
        console.log(`${name}: ${result.kills} kills, ${result.verdicts.length} customers`);
        const notable = result.verdicts.filter((verdict) => isFault(verdict) || verdict.unpaidCopies > 0);
        for (const verdict of notable) console.log(describe(verdict));
      } catch (error) {
        console.log(`${name}, broke off:`, error);
      }
    }
  }
  await Promise.all(Array.from({ length: trace ? 1 : jobs }, runDays));

  const sum = (name: 'kills' | 'requests' | 'faults') => results.reduce((total, result) => total + result[name], 0);
  const verdicts = results.flatMap((result) => result.verdicts);
  const courses = results.map(({ course }) => course).sort();
  console.log(
    `\n${sum('kills')} kills; ${sum('faults')} of ${sum('requests')} requests that had a connection met a fault.`,
  );
  printFigures(verdicts);
  console.log(`Seed ${seed}, course ${createHash('sha256').update(courses.join()).digest('hex').slice(0, 12)}.`);

  const hasPassed = results.length === planned && verdicts.length > 0 && !verdicts.some(isFault);
  if (!hasPassed) console.log('Failed. To follow one day step by step, add: --day N --trace');
  return hasPassed;
}
