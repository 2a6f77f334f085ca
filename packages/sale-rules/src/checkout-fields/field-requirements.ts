/*
 * Decides which fields a checkout asks for and which of them are required. One path adapts the
 * store's configured fields to an order type, the other prepares a field list for display. Both
 * drop the table field, recognise the rest by kind rather than exact name, and append what is
 * missing from the templates below. They work on new lists, so the caller's list and its fields
 * stay as they were.
 */
import {
  isPosPhoneOrderType,
  isPreorderOrderType,
  requiresCustomerNameForOrderType,
  requiresCustomerPhoneForOrderType,
  type OrderTypeReference,
} from '../order-types/order-type-kinds';
import {
  isCheckoutKitchenReleaseField,
  isCheckoutNameField,
  isCheckoutPhoneField,
  isCheckoutPickupDateField,
  isCheckoutPickupTimeField,
  isCheckoutPreorderKitchenLeadField,
  isCheckoutTableField,
  PREORDER_KITCHEN_LEAD_FIELD_NAME,
  PREORDER_KITCHEN_RELEASE_FIELD_NAME,
  type CheckoutFieldSource,
} from './field-kinds';

/** A field that an order type needs and the store didn't configure. Negative ids can't clash with the service's. */
export interface AddedCheckoutField {
  id?: number;
  fieldName: string;
  fieldType: string;
  required: boolean;
  numOnly?: boolean;
}

export interface FieldRequirementOptions {
  /** Go by what the store configured, and add nothing but the phone of a phone order. */
  respectExplicitConfig?: boolean;
  /** True unless given. */
  requireCustomerName?: boolean;
}

export interface OrderFormOptions {
  isPreorderOrder?: boolean;
  isPhonePickupOrder?: boolean;
}

function requiredField(id: number, fieldName: string, fieldType: string): AddedCheckoutField {
  return { id, fieldName, fieldType, required: true, numOnly: false };
}

const NAME_FIELD = requiredField(-1001, 'Name', 'Input Field');
const PHONE_FIELD = requiredField(-1002, 'Phone', 'Input Field');
const PICKUP_DATE_FIELD = requiredField(-1003, 'Pickup Date', 'date');
const PICKUP_TIME_FIELD = requiredField(-1004, 'Pickup Time', 'time');
/**
 * Optional, unlike the four above: a preorder may leave the lead time blank.
 */
const KITCHEN_LEAD_FIELD: AddedCheckoutField = {
  id: -1005,
  fieldName: PREORDER_KITCHEN_LEAD_FIELD_NAME,
  fieldType: 'Input Field',
  required: false,
  numOnly: true,
};
const KITCHEN_RELEASE_FIELD: AddedCheckoutField = {
  fieldName: PREORDER_KITCHEN_RELEASE_FIELD_NAME,
  fieldType: 'datetime-local',
  required: false,
};

/** The table is chosen on the floor plan, never typed. */
export function getPromptableCheckoutFields<Field extends CheckoutFieldSource>(fields: readonly Field[]): Field[] {
  return fields.filter((field) => !isCheckoutTableField(field));
}

/** No caller in the app. */
export function getPromptableCheckoutFieldCount(fields: readonly CheckoutFieldSource[]): number {
  return getPromptableCheckoutFields(fields).length;
}

function ensureField<Field extends CheckoutFieldSource>(
  form: (Field | AddedCheckoutField)[],
  isOfKind: (field: CheckoutFieldSource) => boolean,
  added: AddedCheckoutField,
): void {
  // The copy keeps the shared template from being changed through a form. A field of the right
  // kind is left as it is, even when it is optional.
  if (!form.some(isOfKind)) form.push({ ...added });
}

function requirePhone<Field extends CheckoutFieldSource>(form: (Field | AddedCheckoutField)[]): void {
  // Only the first phone field is made required. With none, the index is -1, the lookup gives
  // undefined, and the template is added instead. A missing field type is filled in, while a
  // configured one is kept.
  const index = form.findIndex(isCheckoutPhoneField);
  const phone = form[index];
  if (phone) form[index] = { ...phone, required: true, ...(!phone.fieldType && { fieldType: 'Input Field' }) };
  else form.push({ ...PHONE_FIELD });
}

/** The fields that an order of this type asks for. Only a phone order overrides what the store made optional. */
export function applyOrderTypeCheckoutFieldRequirements<Field extends CheckoutFieldSource>(
  orderType: OrderTypeReference | null | undefined,
  fields: readonly Field[],
  { respectExplicitConfig = false, requireCustomerName = true }: FieldRequirementOptions = {},
): (Field | AddedCheckoutField)[] {
  const needsName = requiresCustomerNameForOrderType(orderType);
  // When the name isn't required, a configured name field goes if the order type would have
  // demanded it, or if the configuration is explicit. Otherwise it stays as an optional question:
  // RETAIL keeps its name field where DINE_IN loses it.
  const dropsName = !requireCustomerName && (respectExplicitConfig || needsName);
  const form: (Field | AddedCheckoutField)[] = getPromptableCheckoutFields(fields)
    .filter((field) => !(dropsName && isCheckoutNameField(field)))
    .map((field) => ({ ...field }));

  // Returning here keeps the additions below out of an explicitly configured form, so a preorder
  // with no fields stays empty.
  if (respectExplicitConfig) {
    if (isPosPhoneOrderType(orderType)) requirePhone(form);
    return form;
  }

  if (needsName && requireCustomerName) ensureField(form, isCheckoutNameField, NAME_FIELD);
  if (requiresCustomerPhoneForOrderType(orderType)) ensureField(form, isCheckoutPhoneField, PHONE_FIELD);
  // The step before only makes sure that a phone field exists; this one also turns a configured
  // optional phone into a required one.
  if (isPosPhoneOrderType(orderType)) requirePhone(form);
  // Missing fields are appended in this order, so an empty preorder form ends with date, time and
  // kitchen lead.
  if (isPreorderOrderType(orderType)) {
    ensureField(form, isCheckoutPickupDateField, PICKUP_DATE_FIELD);
    ensureField(form, isCheckoutPickupTimeField, PICKUP_TIME_FIELD);
    ensureField(form, isCheckoutPreorderKitchenLeadField, KITCHEN_LEAD_FIELD);
  }
  return form;
}

/** The fields that a form shows. */
export function getEffectiveCheckoutFields<Field extends CheckoutFieldSource>(
  fields: readonly Field[],
  { isPreorderOrder = false, isPhonePickupOrder = false }: OrderFormOptions = {},
): ((Field | AddedCheckoutField) & { required: boolean })[] {
  // Filtering gives a new array, so the release field can be pushed without growing the caller's
  // list.
  const form: (Field | AddedCheckoutField)[] = getPromptableCheckoutFields(fields);
  if (isPreorderOrder) ensureField(form, isCheckoutKitchenReleaseField, KITCHEN_RELEASE_FIELD);
  // Only a literal true counts as required, so a 1 or a missing value becomes false. For a phone
  // pickup every phone field is required, not just the first.
  return form.map((field) => ({
    ...field,
    required: field.required === true || (isPhonePickupOrder && isCheckoutPhoneField(field)),
  }));
}
