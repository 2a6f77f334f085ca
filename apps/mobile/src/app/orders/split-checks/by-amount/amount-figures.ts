import { numberOr } from '@brivel/core/values';
import { dollarText } from '@brivel/payments';
import {
  computeSplitAmountState,
  PAYMENT_REMAINING_EPSILON,
  plainCents,
  roundPlainCurrency,
  type SplitOrder,
  toSplitPaymentHistory,
} from '@brivel/sale-rules';

export interface AmountRefusal {
  readonly title: string;
  readonly message: string;
}

/** In whole cents. A text with a comma reads as nothing: "12,50" could be 12.50 or 1250. */
export function readTypedAmount(text: string): number {
  if (text.includes(',')) return 0;
  return roundPlainCurrency(numberOr(Number.parseFloat(text.replace(/[^\d.]/g, '')), 0));
}

/** One cent too many passes, as the rounded shares of a balance may come to that. */
export function excessRefusal(amount: number, remaining: number): AmountRefusal | null {
  if (plainCents(amount) <= plainCents(remaining) + 1) return null;
  return { title: 'Exceeds Remaining', message: `Amount cannot exceed remaining ${dollarText(remaining)}.` };
}

function refusalOf(amount: number, remaining: number): AmountRefusal | null {
  if (amount <= 0) return { title: 'Invalid Amount', message: 'Enter a positive amount.' };
  return excessRefusal(amount, remaining);
}

export function balanceOf(order: SplitOrder, amountToPay = 0) {
  return computeSplitAmountState(numberOr(order.totalAmount, 0), toSplitPaymentHistory(order), amountToPay);
}

export const isCovered = (order: SplitOrder) => balanceOf(order).remainingAmount <= PAYMENT_REMAINING_EPSILON;

export const isComplete = (order: SplitOrder) => Boolean(order.paid) || isCovered(order);

export function amountFigures(order: SplitOrder, amountText: string) {
  const { totalAmount, paidAmount, remainingAmount } = balanceOf(order);
  const amount = readTypedAmount(amountText);
  return {
    totalAmount,
    paidAmount,
    remainingAmount,
    amount,
    remainingAfter: balanceOf(order, amount).remainingAmount,
    refusal: refusalOf(amount, remainingAmount),
    quickAmounts: [
      { name: 'Half', value: roundPlainCurrency(remainingAmount / 2) },
      { name: 'Third', value: roundPlainCurrency(remainingAmount / 3) },
      { name: 'Full', value: remainingAmount },
    ],
  };
}
