import { notBelowZero, plainCents, sumOf, withoutNoise } from '../money';

/** Whole cents in proportion to the weights; the odd ones go to the largest remainders, then to the first entries. */
function divideCents(cents: number, weights: readonly number[]): number[] {
  const totalWeight = sumOf(weights, (weight) => weight);
  const shares = weights.map((weight) => {
    const exact = totalWeight > 0 ? (cents * weight) / totalWeight : cents / weights.length;
    return { cents: Math.floor(exact), remainder: exact % 1 };
  });

  const oddCents = cents - sumOf(shares, (share) => share.cents);
  const byRemainder = shares
    .map((share, position) => ({ share, position }))
    .sort((a, b) => withoutNoise(b.share.remainder - a.share.remainder) || a.position - b.position);
  for (const { share } of byRemainder.slice(0, oddCents)) share.cents += 1;
  return shares.map((share) => share.cents);
}

/**
 * Spreads an amount over entries by weight, each getting its minimum first. The parts add up to the amount, or to
 * the minimums where those come to more.
 */
export function allocateCurrencyByWeight(
  weights: readonly number[],
  amount: number,
  minimums: readonly number[] = [],
): number[] {
  const minimumCents = weights.map((_, index) => plainCents(notBelowZero(minimums[index])));
  const restCents = Math.max(0, plainCents(notBelowZero(amount)) - sumOf(minimumCents, (cents) => cents));
  const shares = divideCents(restCents, weights.map(notBelowZero));
  return minimumCents.map((minimum, index) => (minimum + (shares[index] ?? 0)) / 100);
}
