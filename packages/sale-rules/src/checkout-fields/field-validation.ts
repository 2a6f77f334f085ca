import { validatePhoneOrderMobile } from '../order-types/phone-orders';
import { storeDateTimeEpoch } from '../time/store-time';
import {
  checkoutFieldName,
  isCheckoutPhoneField,
  isCheckoutPreorderKitchenLeadField,
  PREORDER_KITCHEN_RELEASE_FIELD_NAME,
  type CheckoutFieldSource,
} from './field-kinds';
import type { OrderFormOptions } from './field-requirements';
import { buildCheckoutDataList, checkoutValueToText, enteredValue } from './field-values';
import { isKitchenLead, MAX_KITCHEN_LEAD_MINUTES, MINUTE_MS, resolveScheduledPickupAtFromRows } from './preorder-times';

export interface FieldValidationOptions extends OrderFormOptions {
  /** The store's IANA time zone; the device's when absent. */
  timezone?: string | null;
  now?: number;
}

type Values = Readonly<Record<string, unknown>>;

function fieldError(field: CheckoutFieldSource, values: Values, order: OrderFormOptions): string | null {
  const name = checkoutFieldName(field);
  if (!name) return null;
  const text = checkoutValueToText(enteredValue(values, name));
  if (!text) return field.required === true ? `${name} is required.` : null;

  // A phone number is typed with brackets and dashes, even into a numeric field.
  if (order.isPhonePickupOrder && isCheckoutPhoneField(field)) return validatePhoneOrderMobile(text).error;
  if (field.numOnly && !Number.isFinite(Number(text))) return `${name} must be numeric.`;
  if (order.isPreorderOrder && isCheckoutPreorderKitchenLeadField(field) && !isKitchenLead(Number(text))) {
    return 'Send to kitchen minutes must be a whole number from 0 to 1440.';
  }
  return null;
}

function preorderError(
  fields: readonly CheckoutFieldSource[],
  values: Values,
  { timezone, now = Date.now() }: FieldValidationOptions,
): string | null {
  const pickupAt = resolveScheduledPickupAtFromRows(buildCheckoutDataList(fields, values), timezone);
  if (pickupAt === null || pickupAt <= now) return 'Pickup date and time must be in the future.';

  const release = checkoutValueToText(values[PREORDER_KITCHEN_RELEASE_FIELD_NAME]);
  if (!release) return null;
  const releaseAt = storeDateTimeEpoch(release, timezone);
  if (!Number.isFinite(releaseAt) || releaseAt > pickupAt) return 'Kitchen release must be at or before pickup.';
  if (releaseAt < Math.floor(now / MINUTE_MS) * MINUTE_MS) return 'Kitchen release must be now or in the future.';
  if (pickupAt - releaseAt > MAX_KITCHEN_LEAD_MINUTES * MINUTE_MS) {
    return 'Kitchen release can be up to 24 hours before pickup.';
  }
  return null;
}

/** The first thing wrong with a filled form, in words for the cashier; null when nothing is. */
export function validateCheckoutFields(
  fields: readonly CheckoutFieldSource[],
  values: Values,
  options: FieldValidationOptions = {},
): string | null {
  for (const field of fields) {
    const error = fieldError(field, values, options);
    if (error) return error;
  }
  return options.isPreorderOrder ? preorderError(fields, values, options) : null;
}
