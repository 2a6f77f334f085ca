import { formatCurrency } from '@brivel/sale-rules';

/** Null while there is nothing to show. */
export function formatSessionCashLabel(amount: number | null, currencyCode?: string | null): string | null {
  if (amount === null || amount <= 0) return null;
  try {
    return formatCurrency(amount, currencyCode?.trim() || 'USD');
  } catch {
    // The store's currency code is none that the device knows.
    return String(amount);
  }
}
