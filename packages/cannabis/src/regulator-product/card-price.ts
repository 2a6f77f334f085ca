/*
 * Decides which price a product card shows and how a price taken from a weight tier is labelled.
 * It tries the product's own prices, then the tiers from the lightest weight up, and otherwise
 * returns a label without a price. Two helpers wrap a tier label in a prefix and unwrap it again.
 */
import { asList, isRecord, textOf, trimmedText } from '@brivel/core/values';

export interface RldProductCardPriceInput {
  productType?: unknown;
  pricingCashPrice?: unknown;
  cashPrice?: unknown;
  basePrice?: unknown;
  priceTierModelList?: unknown;
}

/**
 * `source` tells the cases apart: a label is null only beside the product's own price, and
 * `cashPrice` is null only when no price was found.
 */
export type RldProductCardPrice =
  | { cashPrice: number; label: null; source: 'existing' }
  | { cashPrice: number; label: string; source: 'tier' }
  | { cashPrice: null; label: string; source: 'deli-style' | 'unavailable' };

/**
 * The order is the search order, so weights must stay ascending for the smallest to win.
 */
const TIER_WEIGHTS = [
  ['oneGram', 'g'],
  ['threeAndHalfGrams', '3.5g'],
  ['sevenGrams', '7g'],
  ['fourteenGrams', '14g'],
  ['twentyEightGrams', '28g'],
] as const;

const TIER_SOURCE_PREFIX = 'RLD_TIER_DISPLAY:';

/**
 * Numeric texts count. Null becomes 0 and undefined becomes NaN, so both are skipped.
 */
export function firstPositivePrice(candidates: readonly unknown[]): number | undefined {
  return candidates.map(Number).find((price) => Number.isFinite(price) && price > 0);
}

/** The price on a product's card: its own, else that of the smallest weight, else why there is none. */
export function resolveRldProductCardPrice(input: RldProductCardPriceInput): RldProductCardPrice {
  const own = firstPositivePrice([input.pricingCashPrice, input.cashPrice, input.basePrice]);
  if (own !== undefined) return { cashPrice: own, label: null, source: 'existing' };

  const tiers = asList(input.priceTierModelList).filter(isRecord);
  for (const [field, unit] of TIER_WEIGHTS) {
    // Looks through all tiers for one weight before moving to the next. If no tier has a positive
    // `oneGram` and one has `threeAndHalfGrams: 30`, the label is "$30.00 / 3.5g".
    const price = firstPositivePrice(tiers.map((tier) => tier[field]));
    if (price !== undefined) return { cashPrice: price, label: `$${price.toFixed(2)} / ${unit}`, source: 'tier' };
  }

  return trimmedText(input.productType).toLowerCase() === 'deli style cannabis'
    ? { cashPrice: null, label: 'Price by weight', source: 'deli-style' }
    : { cashPrice: null, label: 'Price unavailable', source: 'unavailable' };
}

/** A tier's label travels to the register in the `source` of the product's pricing. */
export function rldTierPriceSource(label: string): string {
  return TIER_SOURCE_PREFIX + label;
}

/**
 * Null for a source without the prefix, so other sources are not mistaken for a label.
 */
export function rldTierPriceLabel(source: unknown): string | null {
  const text = textOf(source);
  return text.startsWith(TIER_SOURCE_PREFIX) ? text.slice(TIER_SOURCE_PREFIX.length) : null;
}
