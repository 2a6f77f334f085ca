import { trimmedText } from '@brivel/core/values';
import { weightTierGramsPerUnit, weightTierSaleUnit, type WeightSaleUnit } from '@brivel/sale-rules';

/** Null for a unit in which nothing is weighed out, kilograms included. */
export function normalizeWeightUnit(value: unknown): WeightSaleUnit | null {
  const unit = weightTierSaleUnit(value);
  // A price tier takes every unknown unit for grams; a scale must not.
  return unit !== 'G' || /^G(?:RAMS?)?$/i.test(trimmedText(value)) ? unit : null;
}

export function gramsToUnit(grams: number, unit: WeightSaleUnit): number {
  return grams / weightTierGramsPerUnit(unit);
}

/** Grams to 2 decimals and other units to 4, without trailing zeros. */
export function formatSaleQuantity(quantity: number, unit: string | null): string {
  return quantity.toFixed(unit === 'G' ? 2 : 4).replace(/\.?0+$/, '');
}

export function isWeighableProduct(
  product: { soldByWeight?: unknown; saleUnit?: unknown } | null | undefined,
): boolean {
  return product?.soldByWeight === true && normalizeWeightUnit(product.saleUnit) !== null;
}
