import { asRecord, numberOr, trimmedText } from '@brivel/core/values';

// Stores have entered their rates in many ways: "8.25 %" and "8,25" are 8.25. Above 1 it is a percentage, otherwise
// already a fraction, unless it says so itself. A store without a rate has 0, and may say so in a word.

const NO_RATE = ['none', 'no', 'n/a', '-'];

/** Fails where there is a rate that can't be read: taken for 0, it would sell untaxed. */
function rateOf(stated: unknown, ofPercent: (percent: number) => number): number {
  const text = trimmedText(stated);
  if (NO_RATE.includes(text.toLowerCase())) return 0;
  const number = numberOr(text.replace(/(\d)\s*%$/, '$1').replace(',', '.'), null);
  if (number === null) throw new Error(`The tax rate "${text}" is no number. Correct it in the store's settings.`);
  return number > 1 || text.endsWith('%') ? ofPercent(number) : number;
}

export function parseTaxRateFromSetting(setting: unknown): number {
  const { value, taxValue, rate } = asRecord(setting);
  return rateOf(value ?? taxValue ?? rate, (percent) => percent / 100);
}

export function parseExciseRateFromSetting(setting: unknown): number {
  const { value, rate } = asRecord(setting);
  return rateOf(value ?? rate, (percent) => percent * 0.01);
}
