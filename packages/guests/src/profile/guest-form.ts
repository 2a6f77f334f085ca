import { isRecord, textOf } from '@brivel/core/values';
import type { GuestOtherInfo, GuestRecord } from '@brivel/records';
import { utcMsToDateInput } from './guest-dates';

export type GuestCustomerType = 'Medical' | 'Recreational';

/** A guest as it is typed. Dates are "YYYY-MM-DD". */
export interface GuestCrmForm {
  firstName: string;
  lastName: string;
  mobileNumber: string;
  emailId: string;
  gender: string;
  dateOfBirth: string;
  customerType: GuestCustomerType;
  alternatePhone: string;
  street: string;
  street2: string;
  city: string;
  state: string;
  postalCode: string;
  country: string;
  driverLicenseNumber: string;
  driverLicenseExp: string;
  mmjStateIDNumber: string;
  mmjStateIDExp: string;
  cardLimit: string;
  /** Sent back with an edit, so that the service changes the same other-info block. */
  otherInfoId: number | null;
}

type Guest = Partial<GuestRecord> | null | undefined;

export function getGuestOtherInfo(guest: Guest): GuestOtherInfo {
  const otherInfo = guest?.userOtherInfoModel;
  return isRecord(otherInfo) ? otherInfo : {};
}

export function formFromGuest(guest?: Guest): GuestCrmForm {
  const other = getGuestOtherInfo(guest);
  return {
    firstName: textOf(guest?.firstName),
    lastName: textOf(guest?.lastName),
    mobileNumber: textOf(guest?.mobileNumber),
    emailId: textOf(guest?.emailId),
    gender: textOf(guest?.gender),
    dateOfBirth: utcMsToDateInput(guest?.dateOfBirth, guest?.dateOfBirthUnit),
    customerType: other.customerType === 'Medical' ? 'Medical' : 'Recreational',
    alternatePhone: textOf(other.phoneNumber),
    street: textOf(other.street),
    street2: textOf(other.street2),
    city: textOf(other.city),
    state: textOf(other.state),
    postalCode: textOf(other.postalCode),
    country: textOf(other.country),
    driverLicenseNumber: textOf(guest?.licenceNumber) || textOf(other.driverLicenseNumber),
    driverLicenseExp: utcMsToDateInput(guest?.licenceExpiryDate) || utcMsToDateInput(other.driverLicenseExpDate),
    mmjStateIDNumber: textOf(other.mmjStateIDNumber),
    mmjStateIDExp: utcMsToDateInput(other.mmjStateIDExpDate),
    cardLimit: textOf(other.card_limit),
    otherInfoId: typeof other.id === 'number' ? other.id : null,
  };
}

export function emptyGuestCrmForm(): GuestCrmForm {
  return formFromGuest();
}
