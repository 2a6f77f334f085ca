import { numberOr } from '@brivel/core/values';
import { plainCents, sumOf } from '../money';

/** Grams by which a weight may fall short and still count as reached. */
export const WEIGHT_TOLERANCE_GRAMS = 0.000001;

export interface WeightRow {
  productId?: number | null;
  /** Of the whole line. */
  grams?: number;
  /** Of the whole line, in dollars. */
  amount: number;
}

/** A row while its grams are being dealt into qualifying weights. */
interface Supply {
  productId: number;
  amount: number;
  pricePerGram: number;
  gramsLeft: number;
  saving: number;
}

function gramsOf(row: Pick<WeightRow, 'grams'>): number {
  return Math.max(0, numberOr(row.grams, 0));
}

/** The most grams that the rows hold of any one product. */
export function largestProductWeight(rows: readonly Omit<WeightRow, 'amount'>[]): number {
  const gramsByProduct = new Map<number, number>();
  for (const row of rows) {
    const productId = numberOr(row.productId, 0);
    gramsByProduct.set(productId, (gramsByProduct.get(productId) ?? 0) + gramsOf(row));
  }
  return Math.max(0, ...gramsByProduct.values());
}

function supplyOf(row: WeightRow): Supply {
  const grams = Number.isFinite(row.amount) && row.amount >= 0 ? gramsOf(row) : 0;
  return {
    productId: numberOr(row.productId, 0),
    amount: row.amount,
    pricePerGram: grams > 0 ? row.amount / grams : 0,
    gramsLeft: grams,
    saving: 0,
  };
}

function byProduct(supplies: readonly Supply[]): Iterable<Supply[]> {
  const groups = new Map<number, Supply[]>();
  for (const supply of supplies) {
    const group = groups.get(supply.productId);
    if (group) group.push(supply);
    else groups.set(supply.productId, [supply]);
  }
  return groups.values();
}

/** The rows that made up one weight share its saving by the value that each put in. */
function shareSaving(parts: readonly { supply: Supply; value: number }[], price: number): void {
  const value = sumOf(parts, (part) => part.value);
  if (value <= price) return;
  for (const part of parts) part.supply.saving += ((value - price) * part.value) / value;
}

/** Forms one product's qualifying weights, from its cheapest grams first. */
function formWeights(supplies: Supply[], weightGrams: number, price: number): void {
  const wholeWeightsIn = (grams: number) => Math.floor((grams + WEIGHT_TOLERANCE_GRAMS) / weightGrams);
  let weightsLeft = wholeWeightsIn(sumOf(supplies, (supply) => supply.gramsLeft));
  let openParts: { supply: Supply; value: number }[] = [];
  let gramsMissing = weightGrams;

  for (const supply of supplies.sort((a, b) => a.pricePerGram - b.pricePerGram)) {
    while (weightsLeft > 0 && supply.gramsLeft > 0) {
      const ownWeights = openParts.length === 0 ? Math.min(weightsLeft, wholeWeightsIn(supply.gramsLeft)) : 0;
      const grams = Math.min(supply.gramsLeft, ownWeights > 0 ? ownWeights * weightGrams : gramsMissing);
      const value = grams * supply.pricePerGram;
      supply.gramsLeft -= grams;
      if (ownWeights > 0) {
        supply.saving += Math.max(0, value - ownWeights * price);
        weightsLeft -= ownWeights;
        continue;
      }

      openParts.push({ supply, value });
      gramsMissing -= grams;
      if (gramsMissing > WEIGHT_TOLERANCE_GRAMS) continue;
      shareSaving(openParts, price);
      weightsLeft -= 1;
      openParts = [];
      gramsMissing = weightGrams;
    }
  }
}

/**
 * What each row saves when every `qualifyingGrams` of one product cost `price`. No row falls below
 * `minimumLineAmount`, and the savings add up to their rounded total.
 */
export function fixedWeightSavings(
  rows: readonly WeightRow[],
  qualifyingGrams: number,
  price: number,
  minimumLineAmount = 0,
): number[] {
  const usable = Number.isFinite(qualifyingGrams) && qualifyingGrams > 0 && Number.isFinite(price) && price >= 0;
  if (!usable) return rows.map(() => 0);

  const supplies = rows.map(supplyOf);
  const weighed = supplies.filter((supply) => supply.gramsLeft > 0);
  for (const ofProduct of byProduct(weighed)) formWeights(ofProduct, qualifyingGrams, price);

  let saved = 0;
  return supplies.map(({ saving, amount }) => {
    const centsBefore = plainCents(saved);
    if (saving > 0) saved += Math.min(saving, Math.max(0, amount - minimumLineAmount));
    return (plainCents(saved) - centsBefore) / 100;
  });
}
