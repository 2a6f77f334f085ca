import type { ParsedProductDetail, ParsedVariant } from '../products/product-detail';

/** A product as far as a plan reads it. */
export type PlanProduct = Pick<ParsedProductDetail, 'variantGroups'>;

/** Two options whose prices are no further apart than this cost the same. */
export const OPTION_PRICE_TOLERANCE = 0.00001;

export function hasUsablePrice({ variantPrice }: ParsedVariant): boolean {
  return Number.isFinite(variantPrice) && variantPrice >= 0;
}

export function allDiffer(values: readonly unknown[]): boolean {
  return new Set(values).size === values.length;
}

export function isWholeNumber(value: number | null): value is number {
  return value !== null && Number.isInteger(value) && value >= 0;
}
