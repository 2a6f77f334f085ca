import { roundPlainCurrency } from '../money';

export type QuickPriceResult = { ok: true; price: number; error?: undefined } | { ok: false; price: 0; error: string };

/** The price typed at the register. What follows the leading number is ignored. */
export function validateQuickPriceInput(text: string): QuickPriceResult {
  const typed = Number.parseFloat(text);
  if (!Number.isFinite(typed) || typed <= 0) return { ok: false, price: 0, error: 'Enter a price greater than 0.' };
  return { ok: true, price: roundPlainCurrency(typed) };
}
