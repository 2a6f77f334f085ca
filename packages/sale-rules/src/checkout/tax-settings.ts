import { asRecord, numberOr } from '@brivel/core/values';

// Stores have entered their rates both ways: above 1 it is a percentage, otherwise already a fraction.

export function parseTaxRateFromSetting(setting: unknown): number {
  const { value, taxValue, rate } = asRecord(setting);
  const number = numberOr(value ?? taxValue ?? rate, 0);
  return number > 1 ? number / 100 : number;
}

export function parseExciseRateFromSetting(setting: unknown): number {
  const { value, rate } = asRecord(setting);
  const number = numberOr(value ?? rate, 0);
  return number > 1 ? number * 0.01 : number;
}
