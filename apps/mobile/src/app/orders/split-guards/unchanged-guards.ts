import { numberOr, recordsIn, statedNumber } from '@brivel/core/values';
import { reportMobilePaymentMismatch } from '@brivel/payments';
import { plainCents, sumOf, type SplitCheck, type SplitOrder } from '@brivel/sale-rules';

const COMPARED_AMOUNTS = ['totalAmount', 'tax', 'tips', 'discount', 'exciseTax'];

const cents = (dollars: unknown) => plainCents(numberOr(dollars, 0));

const netPaidCents = (order: SplitOrder) =>
  sumOf(recordsIn(order.orderPaymentModelList), (payment) => cents(payment.amount) - cents(payment.refundAmount));

/** Stops a charge when another register has paid, refunded or changed the order since the split was loaded. */
export function assertSplitOrderUnchanged(loaded: SplitOrder, fresh: SplitOrder): void {
  const sameAmounts = COMPARED_AMOUNTS.every((name) => cents(loaded[name]) === cents(fresh[name]));
  if (!fresh.paid && sameAmounts && netPaidCents(loaded) === netPaidCents(fresh)) return;

  const [quoted, saved] = [cents(loaded.totalAmount), cents(fresh.totalAmount)];
  if (quoted !== saved) reportMobilePaymentMismatch(statedNumber(fresh.id), quoted, saved);
  throw new Error('The order or its payments changed. Reload the split before charging.');
}

export function assertSavedSplitTotal(check: Pick<SplitCheck, 'id' | 'paid' | 'totalAmount'>, quoted: number): void {
  if (!check.paid && Number.isFinite(check.totalAmount) && cents(check.totalAmount) === cents(quoted)) return;
  reportMobilePaymentMismatch(check.id, cents(quoted), cents(check.totalAmount));
  throw new Error('The saved check total changed. Review its items and modifiers before charging.');
}
