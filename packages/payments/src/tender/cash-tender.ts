import { numberOr } from '@brivel/core/values';
import { roundPlainCurrency } from '@brivel/sale-rules';

/** In dollars. */
export interface CashTender {
  readonly cashTendered: number;
  readonly changeDue: number;
}

/** What is recorded as handed over and given back. Without a tender it is the exact total, and never less. */
export function tenderFor(total: number, given: Partial<CashTender> | null | undefined): CashTender {
  const cashTendered = roundPlainCurrency(Math.max(numberOr(given?.cashTendered, total), total));
  return { cashTendered, changeDue: roundPlainCurrency(numberOr(given?.changeDue, Math.max(0, cashTendered - total))) };
}
