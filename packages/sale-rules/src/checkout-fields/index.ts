export {
  checkoutFieldName,
  DELIVERY_ADDRESS_FIELD_NAMES,
  isCheckoutKitchenReleaseField,
  isCheckoutNameField,
  isCheckoutPhoneField,
  isCheckoutPickupDateField,
  isCheckoutPickupTimeField,
  isCheckoutPreorderKitchenLeadField,
  isCheckoutTableField,
  pickupFieldHint,
  PREORDER_KITCHEN_LEAD_FIELD_NAME,
  PREORDER_KITCHEN_RELEASE_FIELD_NAME,
  type CheckoutFieldSource,
} from './field-kinds';
export {
  applyOrderTypeCheckoutFieldRequirements,
  getEffectiveCheckoutFields,
  getPromptableCheckoutFieldCount,
  getPromptableCheckoutFields,
  type AddedCheckoutField,
  type FieldRequirementOptions,
  type OrderFormOptions,
} from './field-requirements';
export { validateCheckoutFields, type FieldValidationOptions } from './field-validation';
export {
  buildCheckoutDataList,
  buildCheckoutInitialValues,
  checkoutFieldDefaultText,
  checkoutFieldOptions,
  checkoutFieldValueObject,
  checkoutValueToEditText,
  checkoutValueToText,
  formatCheckoutDateInputValue,
  type CheckoutValues,
  type SavedCheckoutRow,
} from './field-values';
export { resolvePreorderKitchenLeadMinutesFromRows, resolveScheduledPickupAtFromRows } from './preorder-times';
