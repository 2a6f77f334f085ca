import { statedNumber } from '@brivel/core/values';
import type { GuestOtherInfo } from '@brivel/records';
import { dateInputToUtcMs } from './guest-dates';
import type { GuestCrmForm } from './guest-form';

/** What creates or updates a guest. Dates are milliseconds; a null clears what was stored. */
export type GuestCrmPayload = {
  id?: number;
  storeId: number;
  firstName: string;
  lastName: string;
  mobileNumber: string | null;
  emailId: string | null;
  gender: string | null;
  dateOfBirth: number | null;
  dateOfBirthUnit: 'MILLIS';
  licenceNumber: string | null;
  licenceExpiryDate: number | null;
  userOtherInfoModel: GuestOtherInfo;
};

export interface GuestFormToSave {
  readonly form: GuestCrmForm;
  readonly isCannabis: boolean;
  readonly storeId: number;
  /** None creates a guest. */
  readonly guestId?: number | null;
}

const filled = (typed: string) => typed.trim() || null;

export function buildGuestCrmPayload({ form, isCannabis, storeId, guestId }: GuestFormToSave): GuestCrmPayload {
  const licenceExpiryDate = dateInputToUtcMs(form.driverLicenseExp);
  return {
    ...(guestId != null && { id: guestId }),
    storeId,
    firstName: form.firstName.trim(),
    lastName: form.lastName.trim(),
    mobileNumber: filled(form.mobileNumber),
    emailId: filled(form.emailId),
    gender: filled(form.gender),
    dateOfBirth: dateInputToUtcMs(form.dateOfBirth),
    dateOfBirthUnit: 'MILLIS',
    // A masked number goes back as it came: leaving it out might erase it.
    licenceNumber: filled(form.driverLicenseNumber),
    licenceExpiryDate,
    userOtherInfoModel: {
      customerType: isCannabis ? form.customerType : 'Recreational',
      phoneNumber: filled(form.alternatePhone),
      street: filled(form.street),
      street2: filled(form.street2),
      city: filled(form.city),
      state: filled(form.state),
      postalCode: filled(form.postalCode),
      country: filled(form.country),
      mmjStateIDNumber: filled(form.mmjStateIDNumber),
      mmjStateIDExpDate: dateInputToUtcMs(form.mmjStateIDExp),
      driverLicenseExpDate: licenceExpiryDate,
      card_limit: statedNumber(form.cardLimit),
      ...(guestId != null && form.otherInfoId !== null && { id: form.otherInfoId }),
    },
  };
}
