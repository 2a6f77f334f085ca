import { numberOr, recordsIn, textOf, type UnknownRecord, withoutAbsent } from '@brivel/core/values';
import type { CheckoutField, PosOrderType, PosTable } from '@brivel/records';
import { checkoutFieldDefaultText, checkoutFieldOptions } from '@brivel/sale-rules';
import { keptNumber, keptNumberOrText, keptText } from './members';

export function mapTables(tables?: unknown): PosTable[] {
  return recordsIn(tables).map((table) =>
    withoutAbsent({
      id: numberOr(table.id, textOf(table.id)),
      label: textOf(table.tableNumber),
      seats: numberOr(table.maxCovers || table.minCovers, 0),
      shape: keptText(table.shape),
      size: keptNumberOrText(table.size),
      x: keptNumber(table.x),
      y: keptNumber(table.y),
      rotation: keptNumber(table.rotation),
      width: keptNumber(table.width),
      height: keptNumber(table.height),
      roomId: numberOr(table.roomId, 0),
    }),
  );
}

/** The active order types. */
export function mapOrderTypes(orderTypes?: unknown): PosOrderType[] {
  return recordsIn(orderTypes)
    .filter((orderType) => orderType.active !== false)
    .map(({ id, orderTypeId, type, orderTypeName, kind }) =>
      withoutAbsent({
        id: Number(orderTypeId ?? id),
        rawType: textOf(type || orderTypeName),
        kind: keptText(kind),
        label: textOf(orderTypeName || type) || `Order Type ${textOf(id ?? orderTypeId)}`,
        active: true,
      }),
    );
}

/** Options that come as a text would all pass for the answer. A single one is, where nothing else can be picked. */
function defaultTextOf(field: UnknownRecord): string {
  const type = textOf(field.fieldType);
  const isOpen = type === 'Checkbox' || (/^(Dropdown|Radio)$/.test(type) && checkoutFieldOptions(field).length > 1);
  return checkoutFieldDefaultText(isOpen ? { defaultValue: field.defaultValue } : field);
}

export function mapCheckoutFields(fields?: unknown): CheckoutField[] {
  return recordsIn(fields).map((field) => ({
    id: Number(field.id),
    fieldName: textOf(field.fieldName),
    fieldType: textOf(field.fieldType),
    required: Boolean(field.required),
    numOnly: Boolean(field.numOnly),
    defaultValue: defaultTextOf(field),
    options: checkoutFieldOptions(field),
  }));
}

/** The first active store, else the first. */
export function pickSelectedStore<Store extends { readonly active?: unknown }>(
  stores?: readonly Store[] | null,
): Store | null {
  return stores?.find((store) => store.active !== false) ?? stores?.[0] ?? null;
}
