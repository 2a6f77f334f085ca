/** Rows from the top; true is a dark module. There is no quiet border. */
export type QrMatrix = readonly (readonly boolean[])[];

const LONG_RUN = /0{5,}|1{5,}/g;
const LIKE_A_FINDER = /(?=10111010000|00001011101)/g;

function linePenalty(modules: readonly (boolean | undefined)[]): number {
  const line = modules.map((dark) => (dark ? '1' : '0')).join('');
  const runs = [...line.matchAll(LONG_RUN)].reduce((sum, [run]) => sum + 3 + (run.length - 5), 0);
  return runs + 40 * [...line.matchAll(LIKE_A_FINDER)].length;
}

/** How hard a symbol is to read: long runs, plain squares, false finders, and too much of one colour. */
export function penaltyOf(matrix: QrMatrix): number {
  let penalty = 0;
  let darkCount = 0;
  matrix.forEach((modules, row) => {
    penalty += linePenalty(modules) + linePenalty(matrix.map((other) => other[row]));
    const below = matrix[row + 1] ?? [];
    modules.forEach((dark, column) => {
      if (dark) darkCount++;
      if (modules[column + 1] === dark && below[column] === dark && below[column + 1] === dark) penalty += 3;
    });
  });
  const total = matrix.length ** 2;
  return penalty + 10 * Math.floor(Math.abs(20 * darkCount - 10 * total) / total);
}
