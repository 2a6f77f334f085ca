import { LOYALTY_GIFT_CHECKOUT_FIELD } from '@brivel/sale-rules';
import { compactText } from '../text/plain-text';
import type { AdminOrderPayload } from './admin-order';

export interface CheckoutDetailLine {
  readonly label: string;
  readonly value: string;
}

export interface CheckoutDetailOptions {
  readonly hiddenFieldNames?: readonly string[];
  /** Print the replacement preference as it is stored instead of in words, as print templates do. */
  readonly rawReplacementPreference?: boolean;
}

/** These have lines of their own on receipts and tickets, but for the last, which is the register's own note. */
const ALWAYS_HIDDEN = ['cashier', 'employee', 'server', 'table', 'table number', LOYALTY_GIFT_CHECKOUT_FIELD];
const REPLACEMENT_FIELD = 'circleSubstitutionPreferenceV1';
const REPLACEMENT_WORDS = new Map([
  ['ALLOW', 'Allowed, same or lower cost'],
  ['DENY', 'Not allowed'],
]);

/** What the store asked at checkout, as rows to print: cleaned, without hidden, empty and repeated ones. */
export function receiptCheckoutDetailLines(
  order: AdminOrderPayload,
  options: CheckoutDetailOptions = {},
): CheckoutDetailLine[] {
  const hidden = [...ALWAYS_HIDDEN, ...(options.hiddenFieldNames ?? [])].map((name) => name.trim().toLowerCase());
  const rows = new Map<string, CheckoutDetailLine>();
  for (const field of order.orderCheckoutDataList ?? []) {
    let label = compactText(field.fieldName);
    let value = compactText(field.fieldValue);
    if (label === REPLACEMENT_FIELD && !options.rawReplacementPreference) {
      label = 'Replacements';
      value = REPLACEMENT_WORDS.get(value) ?? '';
    }
    if (!label || !value || hidden.includes(label.toLowerCase())) continue;
    // Paid by card since, it would have the driver collect again.
    if (order.paid === true && value === 'CASH_ON_DELIVERY') continue;
    const key = `${label}\n${value}`.toLowerCase();
    if (!rows.has(key)) rows.set(key, { label, value });
  }
  return [...rows.values()];
}
