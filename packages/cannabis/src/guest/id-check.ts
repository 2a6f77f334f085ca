import { trimmedText } from '@brivel/core/values';
import type { GuestRecord, LicenseData } from '@brivel/records';
import { ageOnDate, dateOnlyFromEpoch, localDateText } from './dates';

/** An empty record stands for no scan. */
type Scan = Partial<LicenseData>;
type Guest = Partial<GuestRecord> | null | undefined;

export type CannabisIdCheck = { eligible: true; reason?: undefined } | { eligible: false; reason: string };

export interface CannabisIdOptions {
  /** False checks the age alone. */
  validateLicense?: boolean;
  /** False lets a guest without a licence pass; one who has a licence must still have a current one. */
  requireLicense?: boolean;
}

export const ADULT_USE_MINIMUM_AGE = 21;
export const MEDICAL_MINIMUM_AGE = 18;

function refused(reason: string): CannabisIdCheck {
  return { eligible: false, reason };
}

function storedLicenseNumber(guest: Guest): string {
  return trimmedText(guest?.licenceNumber ?? guest?.userOtherInfoModel?.driverLicenseNumber);
}

function storedDateOfBirth(guest: Guest): string | null {
  return dateOnlyFromEpoch(guest?.dateOfBirth, guest?.dateOfBirthUnit);
}

function storedLicenseExpiry(guest: Guest): string | null {
  return (
    dateOnlyFromEpoch(guest?.licenceExpiryDate) ?? dateOnlyFromEpoch(guest?.userOtherInfoModel?.driverLicenseExpDate)
  );
}

/** Whether cannabis may be sold to this person. What was just scanned goes before what is on file. */
export function evaluateCannabisId(
  scanned: Scan,
  guest?: Guest,
  now: Date | number = Date.now(),
  { validateLicense = true, requireLicense = true }: CannabisIdOptions = {},
): CannabisIdCheck {
  const hasLicense = (scanned.licenseNumber || storedLicenseNumber(guest)).trim() !== '';
  if (validateLicense && requireLicense && !hasLicense) return refused('A driver license number is required.');

  const dateOfBirth = scanned.dateOfBirth || storedDateOfBirth(guest);
  if (!dateOfBirth) return refused('Date of birth is required for cannabis sales.');

  const age = ageOnDate(dateOfBirth, now);
  if (age < 0) return refused('Date of birth could not be verified. Review the date on the ID and try again.');
  const minimumAge =
    guest?.userOtherInfoModel?.customerType === 'Medical' ? MEDICAL_MINIMUM_AGE : ADULT_USE_MINIMUM_AGE;
  if (age < minimumAge) return refused(`Customer must be at least ${minimumAge} years old.`);

  if (!validateLicense || !hasLicense) return { eligible: true };

  const expiry = scanned.expirationDate || storedLicenseExpiry(guest);
  if (!expiry) return refused('Driver license expiration date is required.');
  return expiry < localDateText(now) ? refused('Driver license is expired.') : { eligible: true };
}

export function evaluateCannabisGuestId(
  guest: Guest,
  now: Date | number = Date.now(),
  options?: CannabisIdOptions,
): CannabisIdCheck {
  return evaluateCannabisId({}, guest, now, options);
}

function comparable(text: unknown): string {
  return trimmedText(text).toUpperCase().replace(/\s+/g, ' ');
}

/** What the scan doesn't hold can't contradict the record. */
function contradicts(scanned: string | undefined, stored: unknown): boolean {
  return comparable(scanned) !== '' && comparable(scanned) !== comparable(stored);
}

/** Why the guest that a scan found must be looked over before an order starts; null when all agrees. */
export function scannedGuestReviewReason(
  scanned: Scan,
  guest: Guest,
  matchedBy: 'license' | 'identity',
): string | null {
  if (contradicts(scanned.firstName, guest?.firstName)) {
    return 'Scanned first name is missing from or differs from the guest record. Review before starting the order.';
  }
  if (contradicts(scanned.lastName, guest?.lastName)) {
    return 'Scanned last name is missing from or differs from the guest record. Review before starting the order.';
  }
  if (contradicts(scanned.dateOfBirth, storedDateOfBirth(guest))) {
    return 'Scanned date of birth is missing from or differs from the guest record. Review before starting the order.';
  }

  const onFile = storedLicenseNumber(guest);
  const masked = onFile.includes('*');
  if (matchedBy === 'identity' && !masked && contradicts(scanned.licenseNumber, onFile)) {
    return 'Save the scanned driver license to the matched guest before starting the order.';
  }
  return null;
}
