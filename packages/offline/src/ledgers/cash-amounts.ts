import type { NativeCashSale } from '@brivel/api';

export type CashAmounts = Pick<NativeCashSale, 'amountCents' | 'cashTenderedCents' | 'changeDueCents'>;

export function assertCashAmounts({ amountCents, cashTenderedCents, changeDueCents }: CashAmounts): void {
  const whole = [amountCents, cashTenderedCents, changeDueCents].every(
    (cents) => Number.isSafeInteger(cents) && cents >= 0,
  );
  if (!whole || cashTenderedCents - changeDueCents !== amountCents) {
    throw new Error('Cash tender and change must match the immutable order total.');
  }
}
