import { roundPlainCurrency, type SplitOrder, typedNumber } from '@brivel/sale-rules';
import { type AmountRefusal, balanceOf, excessRefusal } from '../split-balance';

/** In whole cents; what is no amount counts as nothing. */
export function readTypedAmount(text: string): number {
  return roundPlainCurrency(typedNumber(text.replace(/[^\d.,]/g, '')) ?? 0);
}

function refusalOf(amount: number, remaining: number): AmountRefusal | null {
  if (amount <= 0) return { title: 'Invalid Amount', message: 'Enter a positive amount.' };
  return excessRefusal(amount, remaining);
}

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
