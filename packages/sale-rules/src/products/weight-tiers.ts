import { numberOr, trimmedText } from '@brivel/core/values';
import { ARITHMETIC_NOISE } from '../money';

export const WEIGHT_PRICE_STEPS = [
  { key: 'oneGram', grams: 1, label: '1g' },
  { key: 'threeAndHalfGrams', grams: 3.5, label: '3.5g' },
  { key: 'sevenGrams', grams: 7, label: '7g' },
  { key: 'fourteenGrams', grams: 14, label: '14g' },
  { key: 'twentyEightGrams', grams: 28, label: '28g' },
] as const;

export type WeightPriceStep = (typeof WEIGHT_PRICE_STEPS)[number];

/** A `PriceTier`, or the service's record of one, unread. */
export type PriceTierRecord = Partial<Record<'id' | 'active' | WeightPriceStep['key'], unknown>>;

/** A step that a tier gives a price for. */
export type WeightTier = WeightPriceStep & {
  /** For the step's whole weight. */
  price: number;
  /** Per gram from `weightTierSteps`, per sale unit from `weightTierForQuantity`. */
  unitPrice: number;
};

export type WeightSaleUnit = 'G' | 'OZ' | 'LB';

const GRAMS_PER_SALE_UNIT: Record<WeightSaleUnit, number> = { G: 1, OZ: 28.349523125, LB: 453.59237 };

export function weightTierSteps(tier: PriceTierRecord | null | undefined): WeightTier[] {
  if (!tier || tier.active === false) return [];
  return WEIGHT_PRICE_STEPS.flatMap((step) => {
    const price = numberOr(tier[step.key], 0);
    return price > 0 ? [{ ...step, price, unitPrice: price / step.grams }] : [];
  });
}

export function weightTierSaleUnit(saleUnit: unknown): WeightSaleUnit {
  const unit = trimmedText(saleUnit).toUpperCase();
  if (['OZ', 'OUNCE', 'OUNCES'].includes(unit)) return 'OZ';
  return ['LB', 'LBS', 'POUND', 'POUNDS'].includes(unit) ? 'LB' : 'G';
}

export function weightTierGramsPerUnit(saleUnit: unknown): number {
  return GRAMS_PER_SALE_UNIT[weightTierSaleUnit(saleUnit)];
}

/** The heaviest step that the quantity reaches; its rate applies to the whole weight. Under a gram pays the gram's. */
export function weightTierForQuantity(
  tier: PriceTierRecord | null | undefined,
  quantity: number,
  saleUnit: unknown = 'G',
): WeightTier | null {
  if (!Number.isFinite(quantity) || quantity <= 0) return null;
  const gramsPerUnit = weightTierGramsPerUnit(saleUnit);
  const weight = Math.max(1, quantity * gramsPerUnit + ARITHMETIC_NOISE);
  const reached = weightTierSteps(tier).filter((step) => step.grams <= weight);
  const step = reached.pop();
  return step ? { ...step, unitPrice: step.unitPrice * gramsPerUnit } : null;
}

/** A product with weight prices goes on the scale, unless it says that it doesn't. */
export function withWeightTierScale<Product extends { soldByWeight?: boolean | null; saleUnit?: string | null }>(
  product: Product,
  tier: PriceTierRecord | null | undefined,
): Product {
  if (weightTierSteps(tier).length === 0) return product;
  return { ...product, soldByWeight: product.soldByWeight ?? true, saleUnit: weightTierSaleUnit(product.saleUnit) };
}
