import { amountAdvice, roundPlainCurrency, typedNumber } from '../money';

export type QuickPriceResult = { ok: true; price: number; error?: undefined } | { ok: false; price: 0; error: string };

/** The price typed at the register. */
export function validateQuickPriceInput(text: string): QuickPriceResult {
  const typed = typedNumber(text);
  if (typed !== null && typed > 0) return { ok: true, price: roundPlainCurrency(typed) };
  return { ok: false, price: 0, error: amountAdvice(text) ?? 'Enter a price greater than 0.' };
}
