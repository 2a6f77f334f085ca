import { recordsIn, statedNumber } from '@brivel/core/values';
import { reportMobilePaymentMismatch } from '@brivel/payments';
import { plainCentsOf, sumOf, type SplitCheck, type SplitOrder } from '@brivel/sale-rules';

const COMPARED_AMOUNTS = ['totalAmount', 'tax', 'tips', 'discount', 'exciseTax'];

const netPaidCents = (order: SplitOrder) =>
  sumOf(
    recordsIn(order.orderPaymentModelList),
    (payment) => plainCentsOf(payment.amount) - plainCentsOf(payment.refundAmount),
  );

/** Stops a charge when another register has paid, refunded or changed the order since the split was loaded. */
export function assertSplitOrderUnchanged(loaded: SplitOrder, fresh: SplitOrder): void {
  const sameAmounts = COMPARED_AMOUNTS.every((name) => plainCentsOf(loaded[name]) === plainCentsOf(fresh[name]));
  if (!fresh.paid && sameAmounts && netPaidCents(loaded) === netPaidCents(fresh)) return;

  const [quoted, saved] = [plainCentsOf(loaded.totalAmount), plainCentsOf(fresh.totalAmount)];
  if (quoted !== saved) reportMobilePaymentMismatch(statedNumber(fresh.id), quoted, saved);
  throw new Error('The order or its payments changed. Reload the split before charging.');
}

export function assertSavedSplitTotal(check: Pick<SplitCheck, 'id' | 'paid' | 'totalAmount'>, quoted: number): void {
  if (!check.paid && Number.isFinite(check.totalAmount) && plainCentsOf(check.totalAmount) === plainCentsOf(quoted))
    return;
  reportMobilePaymentMismatch(check.id, plainCentsOf(quoted), plainCentsOf(check.totalAmount));
  throw new Error('The saved check total changed. Review its items and modifiers before charging.');
}
