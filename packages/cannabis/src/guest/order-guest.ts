import {
  asRecord,
  isRecord,
  parseJson,
  positiveIdOf,
  textOf,
  trimmedText,
  withoutAbsent,
  type UnknownRecord,
} from '@brivel/core/values';
import type { OrderCustomer } from '@brivel/records';
import { medicalCardExpiry } from './dates';

/** The guest fields of an order that is sent to the service. */
export type OrderGuestPayload = {
  customerId: number | null;
  customer: OrderCustomer;
  customerName?: string;
  emailId?: string | null;
  mobileNumber?: string | null;
};

export interface RestoredOrderGuest {
  /** A guest record as the order kept it; an old one may lack even its id. */
  selectedGuest: UnknownRecord | null;
  anonymousGuest: boolean;
  medical: boolean;
  label: string | null;
}

function fullName(guest: UnknownRecord): string {
  return [guest.firstName, guest.lastName].map(textOf).filter(Boolean).join(' ').trim();
}

function contactText(value: unknown): string | null | undefined {
  return value == null ? value : textOf(value);
}

export function orderGuestPayload(guest?: UnknownRecord | null, anonymous = false): OrderGuestPayload {
  if (anonymous) return { customerId: null, customer: { guestSelection: 'ANONYMOUS' } };
  if (!guest) return { customerId: null, customer: { guestSelection: 'NONE' } };

  return withoutAbsent<OrderGuestPayload>({
    customerId: positiveIdOf(guest.id),
    customer: { ...guest, guestSelection: guest.id ? 'SELECTED' : 'NONE' },
    customerName: fullName(guest) || undefined,
    emailId: contactText(guest.emailId ?? guest.email),
    mobileNumber: contactText(guest.mobileNumber ?? guest.phoneNumber),
  });
}

/** Why this guest can't be sold to as a patient; null when they can, or when the sale is not medical. */
export function medicalGuestIssue(
  guest: UnknownRecord | null | undefined,
  medical: boolean,
  now = Date.now(),
): string | null {
  if (!medical) return null;
  if (!guest) return 'Select a validated medical patient before checkout.';

  const { mmjStateIDNumber, mmjStateIDExpDate } = asRecord(guest.userOtherInfoModel);
  if (!trimmedText(mmjStateIDNumber)) return 'Medical State ID is required for medical customers.';

  const expired = medicalCardExpiry(mmjStateIDExpDate) < now;
  return expired ? 'Medical license is expired. Update the guest before checkout.' : null;
}

/** The guest of a saved order. Old orders keep theirs only in the sale context of the former state system. */
export function restoreOrderGuest(savedOrder: unknown): RestoredOrderGuest {
  const order = asRecord(savedOrder);
  const keptContext = order.biotrackSaleContext;
  const context = asRecord(typeof keptContext === 'string' ? parseJson(keptContext) : keptContext);
  const stored = [order.customer, order.guestModel, context.customer, context.customerModel].find(isRecord);

  if (order.anonymousGuest === true || stored?.guestSelection === 'ANONYMOUS') {
    return { selectedGuest: null, anonymousGuest: true, medical: false, label: 'Anonymous Guest' };
  }
  if (stored?.guestSelection === 'NONE') {
    return { selectedGuest: null, anonymousGuest: false, medical: false, label: null };
  }

  const customerId = positiveIdOf(order.customerId ?? stored?.id);
  const storedId = positiveIdOf(stored?.id);
  // What the order kept of another person, their medical card above all, must not pass to this one.
  const someoneElse = customerId !== null && storedId !== null && customerId !== storedId;
  const guest = someoneElse ? { id: customerId } : guestOf(stored, customerId, order.customerName);

  const medical = isMedicalOrder(order, context, guest);
  if (!guest) return { selectedGuest: null, anonymousGuest: false, medical, label: null };

  const contextCardId = someoneElse ? null : (context.mmjStateIDNumber ?? context.cardId);
  return {
    selectedGuest: medical ? asPatient(guest, contextCardId) : guest,
    anonymousGuest: false,
    medical,
    label: fullName(guest) || `Guest ${textOf(guest.id)}`.trim(),
  };
}

function guestOf(stored: UnknownRecord | undefined, id: number | null, customerName: unknown): UnknownRecord | null {
  if (stored) return id === null ? { ...stored } : { ...stored, id };
  return id === null ? null : { id, firstName: textOf(customerName) };
}

function isMedicalOrder(order: UnknownRecord, context: UnknownRecord, guest: UnknownRecord | null): boolean {
  const saleMode = trimmedText(order.cannabisSaleMode ?? context.cannabisSaleMode).toUpperCase();
  if (saleMode === 'MEDICAL' || saleMode === 'ADULT_USE') return saleMode === 'MEDICAL';

  const marked = order.medicalGuest ?? context.medicalGuest;
  if (typeof marked === 'boolean') return marked;

  const customerType = asRecord(guest?.userOtherInfoModel).customerType ?? context.customerType;
  return trimmedText(customerType).toLowerCase() === 'medical';
}

function asPatient(guest: UnknownRecord, contextCardId: unknown): UnknownRecord {
  const otherInfo = asRecord(guest.userOtherInfoModel);
  const mmjStateIDNumber = otherInfo.mmjStateIDNumber ?? contextCardId ?? '';
  return { ...guest, userOtherInfoModel: { ...otherInfo, customerType: 'Medical', mmjStateIDNumber } };
}
