import { numberOr } from '@brivel/core/values';
import { dollarText } from '@brivel/payments';
import {
  computeSplitAmountState,
  PAYMENT_REMAINING_EPSILON,
  plainCents,
  type SplitOrder,
  toSplitPaymentHistory,
} from '@brivel/sale-rules';

export interface AmountRefusal {
  readonly title: string;
  readonly message: string;
}

/** One cent too many passes, as the rounded shares of a balance may come to that. */
export function excessRefusal(amount: number, remaining: number): AmountRefusal | null {
  if (plainCents(amount) <= plainCents(remaining) + 1) return null;
  return { title: 'Exceeds Remaining', message: `Amount cannot exceed remaining ${dollarText(remaining)}.` };
}

export function balanceOf(order: SplitOrder, amountToPay = 0) {
  return computeSplitAmountState(numberOr(order.totalAmount, 0), toSplitPaymentHistory(order), amountToPay);
}

export const isCovered = (order: SplitOrder) => balanceOf(order).remainingAmount <= PAYMENT_REMAINING_EPSILON;

export const isComplete = (order: SplitOrder) => Boolean(order.paid) || isCovered(order);
