/** One line of the table. Every `*.bench.ts` in this folder exports `rows()`, which gives its lines. */
export interface BenchRow {
  readonly name: string;
  readonly value: number;
  readonly unit: string;
  /** The most that the value should be, in the same unit. */
  readonly aim?: number;
  /** The bare equivalent, measured in the same run and the same unit. */
  readonly beside?: { readonly name: string; readonly value: number };
}

export const FRAME_MS = 16.7;

export function medianOf(values: readonly number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}

/** The median time of one run in milliseconds, after a warm-up. The median, because machines are noisy. */
export async function medianMs(work: () => unknown, runs = 200): Promise<number> {
  const times: number[] = [];
  for (let run = -Math.ceil(runs / 4); run < runs; run += 1) {
    const start = performance.now();
    const result = work();
    if (result instanceof Promise) await result;
    if (run >= 0) times.push(performance.now() - start);
  }
  return medianOf(times);
}
