import { plainCents, roundPlainCurrency } from '@brivel/sale-rules';
import type { CashTender } from './cash-tender';

// The amount entered is whole cents; the total due is dollars.

export type CashTenderMode = 'cash' | 'debit_reader' | 'free_order';

export const QUICK_CASH_DOLLARS = [5, 10, 20, 50, 100] as const;

const MOST_TYPED_CENTS = 99_999_999;

export function cashTenderMode(totalDue: number, debitReader: boolean): CashTenderMode {
  if (debitReader) return 'debit_reader';
  return totalDue === 0 ? 'free_order' : 'cash';
}

export const exactCents = (totalDue: number): number => plainCents(totalDue) || 0;

/** A debit reader charges in steps of five dollars: 12.34 starts at 15.00. */
export function startingCents(totalDue: number, mode: CashTenderMode): number {
  const cents = exactCents(totalDue);
  return mode === 'debit_reader' ? Math.ceil(cents / 500) * 500 : cents;
}

/** Entry fills from the cents end: 1, 2, 5 give 1.25. */
export function withDigit(cents: number, digit: number): number {
  const next = cents * 10 + digit;
  return next > MOST_TYPED_CENTS ? cents : next;
}

export const withoutLastDigit = (cents: number): number => Math.trunc(cents / 10);

export function cashTenderOf(cents: number, totalDue: number): CashTender {
  const cashTendered = cents / 100;
  return { cashTendered, changeDue: Math.max(0, roundPlainCurrency(cashTendered - totalDue)) };
}

export function canConfirmTender(cents: number, totalDue: number, mode: CashTenderMode): boolean {
  return (totalDue > 0 || mode === 'free_order') && cents / 100 + 0.000001 >= totalDue;
}
