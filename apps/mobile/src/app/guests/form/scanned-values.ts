import type { GuestCrmForm } from '@brivel/guests';
import type { ScannedGuestParams } from '../../common';

/** What the scan doesn't carry stays as it is. */
export function applyScannerParams(form: GuestCrmForm, scan: ScannedGuestParams): GuestCrmForm {
  return {
    ...form,
    firstName: scan.parsedFirstName ?? form.firstName,
    lastName: scan.parsedLastName ?? form.lastName,
    dateOfBirth: scan.parsedDateOfBirth ?? form.dateOfBirth,
    driverLicenseNumber: scan.parsedLicenseNumber ?? form.driverLicenseNumber,
    driverLicenseExp: scan.parsedLicenseExpiration ?? form.driverLicenseExp,
    gender: scan.parsedGender ?? form.gender,
    street: scan.parsedStreet ?? form.street,
    street2: scan.parsedStreet2 ?? form.street2,
    city: scan.parsedCity ?? form.city,
    state: scan.parsedState ?? form.state,
    postalCode: scan.parsedPostalCode ?? form.postalCode,
    country: scan.parsedCountry ?? form.country,
  };
}
