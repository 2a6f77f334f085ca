import { trimmedText } from '@brivel/core/values';
import type { CannabisInventoryMarket, CannabisRecord } from '@brivel/records';

// How the values of a cannabis record are read for a compliance profile.

const GRAMS_PER_UNIT = new Map<string, number>([
  ['g', 1],
  ['gram', 1],
  ['grams', 1],
  ['mg', 0.001],
  ['milligram', 0.001],
  ['milligrams', 0.001],
  ['kg', 1000],
  ['kilogram', 1000],
  ['kilograms', 1000],
  ['oz', 28.349523125],
  ['ounce', 28.349523125],
  ['ounces', 28.349523125],
  ['lb', 453.59237],
  ['pound', 453.59237],
  ['pounds', 453.59237],
]);

const VOLUME_UNITS = new Set(['ml', 'milliliter', 'milliliters']);

/** The grams in one of that unit, or null when it is no unit of mass. */
export function gramsPerUnit(unit: unknown): number | null {
  return GRAMS_PER_UNIT.get(trimmedText(unit).toLowerCase()) ?? null;
}

export function isVolumeUnit(unit: unknown): boolean {
  return VOLUME_UNITS.has(trimmedText(unit).toLowerCase());
}

/** A finite amount of 0 or more, from a number or a text. Blank text is no amount, and not 0. */
export function usableAmount(value: unknown): number | null {
  const amount = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return typeof amount === 'number' && Number.isFinite(amount) && amount >= 0 ? amount : null;
}

export function usableText(value: unknown): string | null {
  return typeof value === 'string' && value.trim() !== '' ? value.trim() : null;
}

export function usableInventoryId(value: unknown): string | null {
  if (typeof value !== 'number') return usableText(value);
  return Number.isSafeInteger(value) && value > 0 ? String(value) : null;
}

export function usableMarket(value: unknown): CannabisInventoryMarket | null {
  const market = trimmedText(value).toUpperCase().replace('-', '_');
  return market === 'MEDICAL' || market === 'ADULT_USE' || market === 'DUAL' ? market : null;
}

/** The market that the record names. A medical-only flag outranks the market field. */
export function statedMarket(facts: CannabisRecord): CannabisInventoryMarket | null {
  if (facts.rldMedicalOnly === true || facts.medicalOnly === true) return 'MEDICAL';
  return usableMarket(facts.inventoryMarket ?? facts.market);
}
