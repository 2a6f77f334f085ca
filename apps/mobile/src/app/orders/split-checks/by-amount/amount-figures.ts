import { roundPlainCurrency, type SplitOrder, typedNumber } from '@brivel/sale-rules';
import { type AmountRefusal, balanceOf, excessRefusal } from '../split-balance';

/** 1,234 and 1,234,567.50. A comma before any other number of figures may stand for the point. */
const GROUPED = /^[1-9]\d{0,2}(,\d{3})+(\.|$)/;

/** In whole cents; what is no amount counts as nothing. */
export function readTypedAmount(text: string): number {
  const figures = text.replace(/[^\d.,]/g, '');
  return roundPlainCurrency(typedNumber(GROUPED.test(figures) ? figures.replaceAll(',', '') : figures) ?? 0);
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
