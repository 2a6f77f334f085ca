import type { OrderTypeRecord, TableRecord } from '@brivel/api';
import { numberOr, textOf } from '@brivel/core/values';
import {
  deliveryContactFromRows,
  POS_DELIVERY_CONTACT_FIELDS,
  POS_DELIVERY_PAYMENT_FIELD,
  validatePosDeliveryContact,
} from '@brivel/payments';
import type { CheckoutRow } from '@brivel/records';
import {
  applyOrderTypeCheckoutFieldRequirements,
  checkoutFieldName,
  getEffectiveCheckoutFields,
  isCheckoutTableField,
  isPhonePickupOrderType,
  isPreorderOrderType,
  LOYALTY_GIFT_CHECKOUT_FIELD,
  validateCheckoutFields,
  type CheckoutFieldSource,
  type SavedCheckoutRow,
} from '@brivel/sale-rules';
import { buildCheckoutDataList, type CheckoutTexts } from './checkout-texts';

const DELIVERY_FIELDS: readonly CheckoutFieldSource[] = POS_DELIVERY_CONTACT_FIELDS.map((field, position) => ({
  id: -1000 - position,
  fieldName: field.label,
  fieldType: field.key === 'instructions' ? 'Textarea' : 'Text',
  required: field.required,
  numOnly: false,
}));

/** Rows that belong to the order whatever its type. */
const KEPT_ACROSS_TYPES = [LOYALTY_GIFT_CHECKOUT_FIELD.toLowerCase(), 'store timezone'];

/** Stays when one kind of delivery becomes another. */
const PAYMENT_MODE = POS_DELIVERY_PAYMENT_FIELD.toLowerCase();

const nameKey = (field: CheckoutFieldSource) => checkoutFieldName(field).toLowerCase();

export const orderTypeIdOf = (type: OrderTypeRecord): number => numberOr(type.orderTypeId ?? type.id, 0);

export const orderTypeLabelOf = (type: OrderTypeRecord): string =>
  type.orderTypeName || type.type || `Order Type ${type.id}`;

export const tableValueOf = (table: TableRecord): string => textOf(table.tableNumber ?? table.id);

export const hasAddress = (fields: readonly CheckoutFieldSource[]): boolean =>
  fields.some((field) => checkoutFieldName(field) === 'Delivery Street');

/** The form of an order type. `loaded` is null when the service's fields could not be read. */
export function formFieldsOf(
  loaded: readonly CheckoutFieldSource[] | null,
  orderType: OrderTypeRecord | undefined,
  isDelivery: boolean,
): readonly CheckoutFieldSource[] {
  const contact = isDelivery ? DELIVERY_FIELDS : [];
  if (!loaded) return contact;
  const own = loaded.filter((field) => !contact.some((other) => nameKey(other) === nameKey(field)));
  const required = applyOrderTypeCheckoutFieldRequirements(orderType, [...own, ...contact], {
    respectExplicitConfig: true,
  });
  return getEffectiveCheckoutFields(required, { isPhonePickupOrder: isPhonePickupOrderType(orderType) });
}

export function formIssueOf(
  fields: readonly CheckoutFieldSource[],
  values: CheckoutTexts,
  orderType: OrderTypeRecord | undefined,
): string | null {
  const issue = validateCheckoutFields(fields, values, {
    isPhonePickupOrder: isPhonePickupOrderType(orderType),
    isPreorderOrder: isPreorderOrderType(orderType),
  });
  if (issue || !hasAddress(fields)) return issue;
  return validatePosDeliveryContact(deliveryContactFromRows(buildCheckoutDataList(values)));
}

interface SavedForm {
  readonly existingRows: readonly SavedCheckoutRow[];
  readonly fields: readonly CheckoutFieldSource[];
  readonly values: CheckoutTexts;
  /** Another order type was chosen, and its form is known: what the old one asked for no longer applies. */
  readonly replacesForm: boolean;
  readonly changesTable: boolean;
}

/**
 * The list replaces all of the order's rows, so those that the form doesn't show go along. Without "Payment Mode" a
 * cash-on-delivery order would turn prepaid, and the driver collect nothing.
 */
export function rowsToSave({ existingRows, fields, values, replacesForm, changesTable }: SavedForm): CheckoutRow[] {
  const shown = new Set(fields.map(nameKey));
  const keptAcross = hasAddress(fields) ? [...KEPT_ACROSS_TYPES, PAYMENT_MODE] : KEPT_ACROSS_TYPES;
  const kept = existingRows
    .filter((row) => checkoutFieldName(row) && !shown.has(nameKey(row)))
    .filter((row) => !replacesForm || keptAcross.includes(nameKey(row)))
    .filter((row) => !changesTable || !isCheckoutTableField(row))
    .map((row) => ({ fieldName: textOf(row.fieldName), fieldValue: textOf(row.fieldValue) }));
  return [...kept, ...buildCheckoutDataList(values)];
}
