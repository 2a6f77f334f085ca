/** To cents, a half going up. Unlike the register's rounding it adds no epsilon: 1.005 gives 1.00. */
export function round2(amount: number): number {
  return Math.round(amount * 100) / 100;
}

export function sum(amounts: readonly number[]): number {
  return amounts.reduce((total, amount) => total + amount, 0);
}

export function atLeastZero(amount: number | undefined): number {
  return Math.max(0, amount ?? 0);
}

/** The tolerance takes in the error of the subtraction itself. */
export function isWithin(tolerance: number, amount: number, other: number): boolean {
  return Math.abs(amount - other) <= tolerance + 1e-9;
}
