import { formatSaleQuantity, gramsToUnit, normalizeWeightUnit } from './sale-units';
import type { ScaleWeight } from './scale-lines';
import type { ScaleSessionSnapshot } from './scale-session';

export interface ScaleQuantity {
  /** Rounded as its text is, so that the guest pays for what is shown. */
  readonly quantity: number;
  readonly formatted: string;
}

/** Anything lighter is an empty scale. */
const LEAST_GRAMS = 0.1;

export function shouldCommitScaleWeight({ grams, stable }: Pick<ScaleWeight, 'grams' | 'stable'>, stableOnly: boolean) {
  return Number.isFinite(grams) && grams >= LEAST_GRAMS && (stable || !stableOnly);
}

/** The live weight in the product's sale unit. Without a known unit it is the number that the scale shows. */
export function getScaleQuantity(
  { connection, reading }: Pick<ScaleSessionSnapshot, 'connection' | 'reading'>,
  saleUnit: unknown,
  stableOnly: boolean,
): ScaleQuantity | null {
  if (connection !== 'connected' || !reading || !shouldCommitScaleWeight(reading, stableOnly)) return null;
  const unit = normalizeWeightUnit(saleUnit);
  const amount = unit ? gramsToUnit(reading.grams, unit) : reading.sourceValue;
  if (!Number.isFinite(amount) || amount <= 0) return null;
  const formatted = unit ? formatSaleQuantity(amount, unit) : String(amount);
  return { quantity: Number(formatted), formatted };
}
