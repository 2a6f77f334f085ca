import { filledTexts, parseJson, textOf, trimmedText } from '@brivel/core/values';
import type { CheckoutRow } from '@brivel/records';
import { compactName } from '../compact-name';
import { deviceWallClock } from '../time/wall-clock';
import { checkoutFieldName, isCheckoutPickupDateField, type CheckoutFieldSource } from './field-kinds';

/** By field name: a text, or the ticked boxes of a "Checkbox" field. */
export type CheckoutValues = Record<string, string | string[]>;

/** A checkout row as an order may hold it. */
export interface SavedCheckoutRow {
  fieldName?: unknown;
  fieldValue?: unknown;
}

/** Stores choose the names, and a field called "constructor" must not count as filled. */
export function enteredValue(values: Readonly<Record<string, unknown>>, fieldName: string): unknown {
  return Object.hasOwn(values, fieldName) ? values[fieldName] : undefined;
}

function decodeStored(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  const text = value.trim();
  if (!text) return '';
  return /^[[{"]/.test(text) ? (parseJson(text) ?? value) : value;
}

function scalarText(value: unknown): string {
  return typeof value === 'object' ? '' : trimmedText(value);
}

export function checkoutFieldValueObject(field: CheckoutFieldSource): unknown {
  return decodeStored(field.fieldValueObject);
}

export function checkoutFieldOptions(field: CheckoutFieldSource): string[] {
  const stored = checkoutFieldValueObject(field);
  if (Array.isArray(stored)) return stored.map(textOf).filter((option) => option.trim() !== '');
  return typeof stored === 'string' ? filledTexts(stored.split(',')) : [];
}

export function checkoutFieldDefaultText(field: CheckoutFieldSource): string {
  return scalarText(checkoutFieldValueObject(field)) || scalarText(decodeStored(field.defaultValue));
}

/** Not trimmed, or nobody could type a blank between two words. */
export function checkoutValueToEditText(value: unknown): string {
  return Array.isArray(value) ? filledTexts(value).join(',') : textOf(value);
}

export function checkoutValueToText(value: unknown): string {
  return checkoutValueToEditText(value).trim();
}

/** The device's calendar date as YYYY-MM-DD. No caller in the app. */
export function formatCheckoutDateInputValue(date: Date): string {
  return deviceWallClock(date).date;
}

function initialValue(field: CheckoutFieldSource, saved: string | undefined, defaultPickupDate?: string) {
  if (field.fieldType === 'Checkbox') return filledTexts((saved ?? '').split(','));
  if (saved !== undefined) return saved;
  if (defaultPickupDate && isCheckoutPickupDateField(field)) return defaultPickupDate;
  return field.fieldType === 'Input Field' || field.fieldType === 'Textarea' ? checkoutFieldDefaultText(field) : '';
}

/** What a form starts with: the order's saved rows, else the fields' defaults. */
export function buildCheckoutInitialValues(
  fields: readonly CheckoutFieldSource[],
  savedRows?: readonly SavedCheckoutRow[] | null,
  options: { defaultPickupDate?: string } = {},
): CheckoutValues {
  const saved = new Map(savedRows?.map((row) => [checkoutFieldName(row), textOf(row.fieldValue)]));
  const entries = fields.filter(checkoutFieldName).map((field) => {
    const name = checkoutFieldName(field);
    return [name, initialValue(field, saved.get(name), options.defaultPickupDate)] as const;
  });
  return Object.fromEntries(entries);
}

/** The rows that the service keeps with the order: one for each filled field, then the table. */
export function buildCheckoutDataList(
  fields: readonly CheckoutFieldSource[],
  values: Readonly<Record<string, unknown>>,
  tableLabel?: string | null,
): CheckoutRow[] {
  const rows = fields.map(checkoutFieldName).map((fieldName) => ({
    fieldName,
    fieldValue: checkoutValueToText(enteredValue(values, fieldName)),
  }));
  return filledCheckoutRows([...rows, { fieldName: 'Table', fieldValue: tableLabel }]);
}

/** The rows that have both a name and a value, trimmed. */
export function filledCheckoutRows(rows: readonly SavedCheckoutRow[]): CheckoutRow[] {
  return rows
    .map((row) => ({ fieldName: checkoutFieldName(row), fieldValue: trimmedText(row.fieldValue) }))
    .filter((row) => row.fieldName && row.fieldValue);
}

/** The value under the first of these compact names that has one. Of two rows with one name the later counts. */
export function firstRowValue(rows: readonly SavedCheckoutRow[], compactNames: readonly string[]): string | undefined {
  const values = new Map(rows.map((row) => [compactName(row.fieldName), trimmedText(row.fieldValue)]));
  return compactNames.map((name) => values.get(name)).find(Boolean);
}
