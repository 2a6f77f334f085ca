/** One line of the table. Every `*.bench.ts` in this folder exports `rows()`, which gives its lines. */
export interface BenchRow {
  readonly name: string;
  readonly value: number;
  readonly unit: string;
  /** The bare equivalent, measured in the same run and the same unit. */
  readonly beside?: { readonly name: string; readonly value: number };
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
  return times.sort((a, b) => a - b)[Math.floor(runs / 2)] ?? Number.NaN;
}
