import { trimmedText } from '@brivel/core/values';
import type { CheckoutRow } from '@brivel/records';
import {
  buildCheckoutInitialValues as initialValuesOfForm,
  checkoutValueToEditText,
  type CheckoutFieldSource,
  type SavedCheckoutRow,
} from '@brivel/sale-rules';

/** By field name. A checkbox field's text is its chosen options, joined by ",". */
export type CheckoutTexts = Readonly<Record<string, string>>;

export function buildCheckoutInitialValues(
  fields: readonly CheckoutFieldSource[],
  rows?: readonly SavedCheckoutRow[] | null,
): CheckoutTexts {
  const values = Object.entries(initialValuesOfForm(fields, rows));
  return Object.fromEntries(values.map(([name, value]) => [name, checkoutValueToEditText(value)]));
}

/** One trimmed row for each filled value. */
export function buildCheckoutDataList(values: Readonly<Record<string, unknown>>): CheckoutRow[] {
  return Object.entries(values)
    .map(([name, value]) => ({ fieldName: name.trim(), fieldValue: trimmedText(value) }))
    .filter((row) => row.fieldName && row.fieldValue);
}
