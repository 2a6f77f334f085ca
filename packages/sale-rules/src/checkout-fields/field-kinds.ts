import { trimmedText } from '@brivel/core/values';
import { compactName } from '../compact-name';

/** A `CheckoutField`, or the service's row that it is made from. */
export interface CheckoutFieldSource {
  id?: unknown;
  fieldName?: unknown;
  fieldType?: unknown;
  required?: unknown;
  numOnly?: unknown;
  /** The field's options or its default, possibly as JSON. */
  fieldValueObject?: unknown;
  defaultValue?: unknown;
}

type Field = CheckoutFieldSource | null | undefined;

export const PREORDER_KITCHEN_LEAD_FIELD_NAME = 'Send to Kitchen Before Pickup (minutes, default 15)';
export const PREORDER_KITCHEN_RELEASE_FIELD_NAME = 'Send to Kitchen At';
export const DELIVERY_ADDRESS_FIELD_NAMES = [
  'Delivery Street',
  'Delivery City',
  'Delivery State',
  'Delivery Postal Code',
];

// Stores name their fields freely, so a field's meaning is told from its compact name. Where several names of one
// list have a value, the earlier one counts.
export const CUSTOMER_NAME_FIELD_NAMES = ['customername', 'guestname', 'customer', 'name'];
export const PICKUP_DATE_FIELD_NAMES = ['pickupdate', 'pickupday', 'date'];
export const PICKUP_TIME_FIELD_NAMES = ['pickuptime', 'time'];
const TABLE_FIELD_NAMES = ['table', 'tableno', 'tablenumber'];
const KITCHEN_LEAD_FIELD_NAMES = [
  'sendtokitchenbeforepickupminutesdefault15',
  'sendtokitchenbeforepickupminutes',
  'kitchenleadminutes',
  'preorderkitchenleadminutes',
  'sendtokitchenminutes',
];

/** The field's label, and the key of its value. */
export function checkoutFieldName(field: Field): string {
  return trimmedText(field?.fieldName);
}

export function isCheckoutTableField(field: Field): boolean {
  return TABLE_FIELD_NAMES.includes(compactName(field?.fieldName));
}

export function isCheckoutNameField(field: Field): boolean {
  return CUSTOMER_NAME_FIELD_NAMES.includes(compactName(field?.fieldName));
}

export function isCheckoutPhoneField(field: Field): boolean {
  return /phone/i.test(checkoutFieldName(field));
}

export function isCheckoutPickupDateField(field: Field): boolean {
  return PICKUP_DATE_FIELD_NAMES.includes(compactName(field?.fieldName));
}

export function isCheckoutPickupTimeField(field: Field): boolean {
  return PICKUP_TIME_FIELD_NAMES.includes(compactName(field?.fieldName));
}

/** A pickup that is written otherwise can't be read, and the ticket neither saved nor charged. */
export function pickupFieldHint(field: Field): string | undefined {
  if (isCheckoutPickupDateField(field)) return 'YYYY-MM-DD, such as 2026-12-31.';
  return isCheckoutPickupTimeField(field) ? '24-hour time, such as 09:30 or 18:30.' : undefined;
}

export function isCheckoutPreorderKitchenLeadField(field: Field): boolean {
  return KITCHEN_LEAD_FIELD_NAMES.includes(compactName(field?.fieldName));
}

export function isCheckoutKitchenReleaseField(field: Field): boolean {
  return compactName(field?.fieldName) === 'sendtokitchenat';
}
