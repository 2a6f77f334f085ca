import type { CannabisRecord } from '@brivel/records';
import { gramsPerUnit, isVolumeUnit, usableAmount, usableText } from './record-values';

/** What one sale unit of a product holds; null where the record doesn't say. */
export interface SaleUnitContent {
  /** In the record's own unit, whichever that is. */
  amount: number | null;
  grams: number | null;
  thcMg: number | null;
}

interface Measure {
  amount: number | null;
  unit: unknown;
  /** Sold by the gram or the millilitre out of a larger package. */
  loose: boolean;
}

function measureOf(facts: CannabisRecord): Measure {
  const fromRegulator = Number(facts.rldInventoryId) > 0;
  if (fromRegulator && (gramsPerUnit(facts.rldSaleUnit) !== null || isVolumeUnit(facts.rldSaleUnit))) {
    return { amount: 1, unit: facts.rldSaleUnit, loose: true };
  }

  const packageUnit = facts.rldPackageContentUnit ?? facts.packageContentUnit ?? facts.unit ?? facts.uom;
  const quantity = usableAmount(facts.cannabisQuantity);
  if (fromRegulator && quantity !== null && quantity > 0) {
    return { amount: quantity, unit: usableText(facts.uom) ?? packageUnit, loose: false };
  }

  const packageAmount =
    facts.rldPackageContentQuantity ??
    facts.cannabisQuantity ??
    facts.packageContentQuantity ??
    facts.quantity ??
    facts.weight ??
    facts.amount;
  return { amount: usableAmount(packageAmount), unit: packageUnit, loose: false };
}

function packageThcMg(facts: CannabisRecord): number | null {
  return usableAmount(
    facts.thcMgPerPackageOverride ??
      facts.rldTotalThcMgPerPackage ??
      facts.totalThcMgPerPackage ??
      facts.delta9ThcMgPerPackage ??
      facts.totalThcMg ??
      facts.thcMg,
  );
}

function thcMgByPotency(facts: CannabisRecord, { amount, unit }: Measure, grams: number | null): number | null {
  const perMl = usableAmount(facts.rldTotalThcMgPerMl ?? facts.totalThcMgPerMl ?? facts.delta9ThcMgPerMl);
  if (perMl !== null && amount !== null && isVolumeUnit(unit)) return perMl * amount;

  const perGram = usableAmount(facts.rldTotalThcMgPerGram ?? facts.totalThcMgPerGram ?? facts.delta9ThcMgPerGram);
  return perGram !== null && grams !== null ? perGram * grams : null;
}

export function saleUnitContent(facts: CannabisRecord): SaleUnitContent {
  const measure = measureOf(facts);
  const unitGrams = gramsPerUnit(measure.unit);
  const grams = measure.amount !== null && unitGrams !== null ? measure.amount * unitGrams : null;
  // The THC of the whole package says nothing about one gram taken out of it.
  const statedThcMg = measure.loose ? null : packageThcMg(facts);
  return { amount: measure.amount, grams, thcMg: statedThcMg ?? thcMgByPotency(facts, measure, grams) };
}
