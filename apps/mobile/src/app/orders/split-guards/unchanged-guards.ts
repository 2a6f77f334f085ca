import { statedNumber } from '@brivel/core/values';
import { isSameOrder, reportMobilePaymentMismatch } from '@brivel/payments';
import { plainCentsOf, type SplitCheck, type SplitOrder } from '@brivel/sale-rules';

/** Stops a charge when another register has paid, refunded or changed the order since the split was loaded. */
export function assertSplitOrderUnchanged(loaded: SplitOrder, fresh: SplitOrder): void {
  if (!fresh.paid && !fresh.deleted && isSameOrder(loaded, fresh)) return;

  const [quoted, saved] = [plainCentsOf(loaded.totalAmount), plainCentsOf(fresh.totalAmount)];
  if (quoted !== saved) reportMobilePaymentMismatch(statedNumber(fresh.id), quoted, saved);
  throw new Error('The order or its payments changed. Reload the split before charging.');
}

/** No caller in the app. */
export function assertSavedSplitTotal(check: Pick<SplitCheck, 'id' | 'paid' | 'totalAmount'>, quoted: number): void {
  if (!check.paid && Number.isFinite(check.totalAmount) && plainCentsOf(check.totalAmount) === plainCentsOf(quoted))
    return;
  reportMobilePaymentMismatch(check.id, plainCentsOf(quoted), plainCentsOf(check.totalAmount));
  throw new Error('The saved check total changed. Review its items and modifiers before charging.');
}
