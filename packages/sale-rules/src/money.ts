import { numberOr } from '@brivel/core/values';

// Amounts are dollars. The three roundings differ only on half cents, but saved orders and the service were priced
// with a particular one at each place, so they can't stand in for each other.

/** Rounds the cart's amounts to cents. Lifts 1.005 × 100 = 100.49999999999999 over the half, giving 1.01. */
export function roundLineCurrency(amount: number): number {
  const cents = amount * 100;
  // Adding 0 turns -0 into 0, which would be shown as "-$0.00".
  return Math.round(cents + Number.EPSILON * Math.abs(cents)) / 100 + 0;
}

export const roundCurrency = roundLineCurrency;

/** Whole cents, with no correction: 1.005 gives 100. */
export function plainCents(amount: number): number {
  return Math.round(amount * 100) + 0;
}

/** The whole cents of a dollar amount from outside; what is no number counts as 0. */
export function plainCentsOf(dollars: unknown): number {
  return plainCents(numberOr(dollars, 0));
}

/** Rounds discounts, deals and payments to cents: 1.005 gives 1.00. */
export function roundPlainCurrency(amount: number): number {
  return plainCents(amount) / 100;
}

/** Whole cents, after a nudge that is too small to move an amount of 2 or more. */
export function nudgedCents(amount: number): number {
  return plainCents(amount + Number.EPSILON);
}

/** Rounds totals that include tax, and bundle quotes, to cents: 1.005 gives 1.01, but 10.075 gives 10.07. */
export function roundNudgedCurrency(amount: number): number {
  return nudgedCents(amount) / 100;
}

export function sumOf<Item>(items: readonly Item[] | null | undefined, amountOf: (item: Item) => number): number {
  let sum = 0;
  for (const item of items ?? []) sum += amountOf(item);
  return sum;
}

/** The value as a number of at least 0; what is no number counts as 0. */
export function notBelowZero(value: unknown): number {
  return Math.max(0, numberOr(value, 0));
}

/** Why a typed amount with a comma isn't taken. */
export const COMMA_ADVICE = 'Use a point for cents, like 12.50.';

/** Figures go on behind something that is neither figure nor point: "1,250", "1 250", "1 .50" and "1/8". */
const SEVERAL_NUMBERS = /,|\d.*[^\d.].*\d/;

/**
 * The number that a typed text begins with, else null: "3.5g" is 3.5. A text that holds several is none: "1,250" may be
 * 1250 or 1.25, and reading up to the comma would make 1 of it.
 */
export function typedNumber(text: string): number | null {
  return SEVERAL_NUMBERS.test(text) ? null : numberOr(Number.parseFloat(text), null);
}

/** What to say of a typed amount that holds figures and is no number all the same. */
export function amountAdvice(text: string): string | undefined {
  return /\d/.test(text) && typedNumber(text) === null ? COMMA_ADVICE : undefined;
}

/** Two prices or quantities closer than this differ only by the noise of binary fractions. */
export const ARITHMETIC_NOISE = 1e-9;

/** Drops what arithmetic leaves in the last digits: 3.3 − 3 is 0.3, not 0.2999999999999998. */
export function withoutNoise(result: number): number {
  return Math.round(result * 1e9) / 1e9;
}

/** What the variants or add-ons of an order line add to one unit. A missing price counts as 0. */
export function sumOfPrices(options: readonly { price?: number }[] | undefined): number {
  return sumOf(options, (option) => numberOr(option.price, 0));
}

/** Two decimals and no grouping, whatever the store's currency: "$1234.50", "$-5.00". */
export function plainDollars(amount: number | string): string {
  return `$${Number(amount).toFixed(2)}`;
}

// Making a format costs some forty times as much as using it, and a long ticket shows hundreds of amounts.
const currencyFormats = new Map<string, Intl.NumberFormat>();

/** In the way of the given locale: 12.5 is "$12.50". */
export function formatCurrency(amount: number, currency = 'USD', locale = 'en-US'): string {
  const key = `${locale} ${currency}`;
  const format = currencyFormats.get(key) ?? new Intl.NumberFormat(locale, { style: 'currency', currency });
  currencyFormats.set(key, format);
  return format.format(amount);
}
