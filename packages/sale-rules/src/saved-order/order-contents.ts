import { numberOr, textOf, type UnknownRecord } from '@brivel/core/values';
import { plainCentsOf, plainDollars } from '../money';
import { pickSavedOrderLines } from './saved-line';

const MOST_SHOWN_LINES = 12;

/** What an order, or a ticket on its way to one, sells and costs: a dialog's few lines. */
export function orderContents(order: UnknownRecord): string {
  const lines = pickSavedOrderLines(order).map(
    (line) => `${numberOr(line.quantity, 1)} × ${textOf(line.productName ?? line.name)}`,
  );
  const shown = lines.slice(0, MOST_SHOWN_LINES);
  if (lines.length > shown.length) shown.push(`and ${lines.length - shown.length} more`);
  const amountText = (name: string, amount: unknown) => `${name} ${plainDollars(numberOr(amount, 0))}`;
  if (plainCentsOf(order.discount) > 0) shown.push(amountText('Discount', order.discount));
  if (plainCentsOf(order.tips) > 0) shown.push(amountText('Tip', order.tips));
  return [...shown, amountText('Total', order.totalAmount)].join('\n');
}
