import { trimmedText } from '@brivel/core/values';
import type { CheckoutRow, DeliveryContact } from '@brivel/records';
import type { SavedCheckoutRow } from '@brivel/sale-rules';

export interface DeliveryContactField {
  /** Also the name of the checkout field. */
  readonly label: string;
  readonly key: keyof DeliveryContact;
  readonly required: boolean;
}

/** A field's id follows from its place here. */
export const POS_DELIVERY_CONTACT_FIELDS: readonly DeliveryContactField[] = [
  { label: 'Customer Name', key: 'customerName', required: true },
  { label: 'Phone', key: 'mobileNumber', required: true },
  { label: 'Delivery Street', key: 'line1', required: true },
  { label: 'Delivery Unit', key: 'line2', required: false },
  { label: 'Delivery City', key: 'city', required: true },
  { label: 'Delivery State', key: 'state', required: true },
  { label: 'Delivery Postal Code', key: 'postalCode', required: true },
  { label: 'Delivery Latitude', key: 'latitude', required: true },
  { label: 'Delivery Longitude', key: 'longitude', required: true },
  { label: 'Delivery Instructions', key: 'instructions', required: false },
];

/** Without the address search nothing fills the coordinates in, and the delivery can't be saved without them. */
export const deliveryFieldHint = (name: string): string | undefined =>
  name === 'Delivery Latitude' ? 'The address search fills in both coordinates. Else copy them from a map.' : undefined;

export interface DeliveryContactPayload {
  deliveryContact: DeliveryContact;
  customerName: string;
  /** "1" and the ten digits of a US number. */
  mobileNumber: string;
  deliveryAddress: string;
}

const LENGTH_LIMITS = [
  ['customerName', 'Customer name', 120],
  ['mobileNumber', 'Phone number', 20],
  ['line1', 'Delivery street', 250],
  ['line2', 'Delivery unit', 120],
  ['city', 'Delivery city', 120],
  ['instructions', 'Delivery instructions', 500],
] as const;

export function isFieldNamed(field: SavedCheckoutRow, label: string): boolean {
  return trimmedText(field.fieldName).toLowerCase() === label.toLowerCase();
}

function contactOf(valueOf: (key: keyof DeliveryContact) => unknown): DeliveryContact {
  const text = (key: keyof DeliveryContact) => trimmedText(valueOf(key));
  // An empty field would read as 0, which is a place too.
  const coordinate = (key: keyof DeliveryContact) => (text(key) ? Number(text(key)) : Number.NaN);
  return {
    customerName: text('customerName'),
    mobileNumber: text('mobileNumber'),
    line1: text('line1'),
    line2: text('line2'),
    city: text('city'),
    state: text('state'),
    postalCode: text('postalCode'),
    instructions: text('instructions'),
    latitude: coordinate('latitude'),
    longitude: coordinate('longitude'),
  };
}

export function deliveryContactFromRows(rows: readonly SavedCheckoutRow[]): DeliveryContact {
  return contactOf((key) => {
    const field = POS_DELIVERY_CONTACT_FIELDS.find((candidate) => candidate.key === key);
    return field && rows.find((row) => isFieldNamed(row, field.label))?.fieldValue;
  });
}

/** No caller in the app. */
export function deliveryContactRows(contact: Partial<DeliveryContact>): CheckoutRow[] {
  return POS_DELIVERY_CONTACT_FIELDS.map(({ label, key }) => ({
    fieldName: label,
    fieldValue: Number.isNaN(contact[key]) ? '' : trimmedText(contact[key]),
  }));
}

/** Empty when it is no US number. */
function usPhoneNumber(typed: string): string {
  const digits = typed.replace(/[\s()+.-]/g, '');
  if (/^\d{10}$/.test(digits)) return `1${digits}`;
  return /^1\d{10}$/.test(digits) ? digits : '';
}

function oneLineAddress({ line1, line2, city, state, postalCode }: DeliveryContact): string {
  return [line1, line2, `${city}, ${state} ${postalCode}`].filter(Boolean).join(', ');
}

function isLocated({ latitude, longitude }: DeliveryContact): boolean {
  return Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180 && (latitude !== 0 || longitude !== 0);
}

/** The first thing wrong with the contact, in words for the cashier; null when nothing is. */
export function validatePosDeliveryContact(typed: Partial<DeliveryContact>): string | null {
  const contact = contactOf((key) => typed[key]);
  for (const [key, name, limit] of LENGTH_LIMITS) {
    if (contact[key].length > limit) return `${name} must contain no more than ${limit} characters.`;
  }
  if (!contact.customerName) return 'Enter the delivery customer’s name.';
  if (!usPhoneNumber(contact.mobileNumber)) return 'Enter a valid US delivery phone number.';
  if (!contact.line1) return 'Enter the delivery street address.';
  if (!contact.city) return 'Enter the delivery city.';
  if (!/^[A-Za-z]{2}$/.test(contact.state)) return 'Enter the two-letter delivery state.';
  if (!/^\d{5}(-\d{4})?$/.test(contact.postalCode)) return 'Enter a valid delivery ZIP code.';
  if (oneLineAddress(contact).length > 255) {
    return 'The complete delivery address must contain no more than 255 characters.';
  }
  return isLocated(contact) ? null : 'Enter valid delivery coordinates for the customer’s address.';
}

/** The contact's part of a delivery order. Throws what is wrong with it. */
export function deliveryContactPayload(typed: Partial<DeliveryContact>): DeliveryContactPayload {
  const issue = validatePosDeliveryContact(typed);
  if (issue) throw new Error(issue);

  const trimmed = contactOf((key) => typed[key]);
  const contact = { ...trimmed, mobileNumber: usPhoneNumber(trimmed.mobileNumber), state: trimmed.state.toUpperCase() };
  return {
    deliveryContact: contact,
    customerName: contact.customerName,
    mobileNumber: contact.mobileNumber,
    deliveryAddress: oneLineAddress(contact),
  };
}
