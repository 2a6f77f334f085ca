import { isFiniteNumber, numberOr } from '@brivel/core/values';
import type { SavedOrderPayment } from '@brivel/records';
import { PAYMENT_REMAINING_EPSILON, roundPlainCurrency } from '@brivel/sale-rules';

export type RefundablePayment = SavedOrderPayment & { id: number };

export const roundMoney = roundPlainCurrency;

const leftOf = (paid: unknown, refunded: unknown) => Math.max(0, roundMoney(numberOr(paid, 0) - numberOr(refunded, 0)));

/** With the tip, which is part of the payment's amount. */
export const maxRefundable = (payment: SavedOrderPayment): number => leftOf(payment.amount, payment.refundAmount);

export const maxTipRefundable = (payment: SavedOrderPayment): number =>
  leftOf(payment.tipAmount, payment.refundedTipAmount);

export const exceedsLimit = (amount: number, limit: number): boolean => amount > limit + PAYMENT_REMAINING_EPSILON;

export function refundablePayments(payments: readonly SavedOrderPayment[]): RefundablePayment[] {
  return payments.filter((row): row is RefundablePayment => typeof row.id === 'number' && maxRefundable(row) > 0);
}

/** No caller in the app. */
export function validateRefundInput(
  payment: SavedOrderPayment | null | undefined,
  amount: number,
  tipAmount: number,
): string | null {
  if (typeof payment?.id !== 'number') return 'Select a refundable payment.';
  if (!isFiniteNumber(amount) || amount <= 0) return 'Enter an amount greater than $0.00.';
  if (exceedsLimit(amount, maxRefundable(payment))) return 'Refund cannot exceed the remaining payment amount.';
  if (!isFiniteNumber(tipAmount) || tipAmount < 0) return 'Tip refund cannot be negative.';
  return exceedsLimit(tipAmount, maxTipRefundable(payment)) ? 'Tip refund cannot exceed the remaining tip.' : null;
}
