import { numberOr } from '@brivel/core/values';
import { formatCurrency, plainCents, plainDollars } from '@brivel/sale-rules';

/** In the American way: "$1,234.50", "-$5.00". */
export function formatMoney(amount: number | string | null | undefined, currency = 'USD'): string {
  const number = Number(amount ?? 0);
  return /^[a-z]{3}$/i.test(currency) ? formatCurrency(number, currency) : plainDollars(number);
}

export function formatMoneyFromCents(cents: number | null | undefined): string {
  return plainDollars((cents ?? 0) / 100);
}

const DECIMAL = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i;

/** "$2,048.75" is 204875. What is negative or no number is 0. No caller in the app. */
export function centsFromMoneyInput(text: string): number {
  const typed = text.replace(/[$,]/g, '').trim();
  return DECIMAL.test(typed) ? plainCents(Math.max(0, numberOr(typed, 0))) : 0;
}
