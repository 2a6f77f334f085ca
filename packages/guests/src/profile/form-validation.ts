/*
 * Decides whether a guest form may be saved and, if not, gives the one message to show. Checks for
 * every guest come first, then those of a dispensary or an ordinary shop. Each check returns its
 * first issue or null, so the order of the lines decides which message the user sees first.
 */
import { evaluateCannabisId } from '@brivel/cannabis';
import { numberOr } from '@brivel/core/values';
import { dateInputToUtcMs } from './guest-dates';
import type { GuestCrmForm } from './guest-form';

/**
 * The optional undefined message lets callers read message without checking ok first.
 */
export type GuestFormValidation = { ok: true; message?: undefined } | { ok: false; message: string };

export interface GuestFormToValidate {
  readonly form: GuestCrmForm;
  readonly isCannabis: boolean;
  readonly storeId: number | null | undefined;
  /** The guest goes straight to a sale, so age and licence must allow one. */
  readonly requireOrderEligibility?: boolean;
}

/**
 * Counts characters, not digits: 7 to 20 after an optional plus, with spaces, brackets and hyphens
 * included.
 */
const PHONE_NUMBER = /^\+?[\d\s()-]{7,20}$/;
const EMAIL_ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/**
 * An empty field is not mistyped; whether it is required is checked elsewhere.
 */
function isMistyped(typed: string, pattern: RegExp): boolean {
  return typed.trim() !== '' && !pattern.test(typed.trim());
}

function personIssue({ form, storeId }: GuestFormToValidate): string | null {
  if (!form.firstName.trim() || !form.lastName.trim()) return 'First and last name are required.';
  if (!storeId) return 'No store selected.';
  if (isMistyped(form.mobileNumber, PHONE_NUMBER)) return 'Enter a valid mobile number.';
  if (isMistyped(form.alternatePhone, PHONE_NUMBER)) return 'Enter a valid alternate phone number.';
  if (isMistyped(form.emailId, EMAIL_ADDRESS)) return 'Enter a valid email address.';
  if (!form.dateOfBirth.trim()) return 'Date of birth is required.';
  // Compares with null because 0 is a valid result, the first day of 1970.
  return dateInputToUtcMs(form.dateOfBirth) === null ? 'Enter a valid date of birth.' : null;
}

function dispensaryIssue({ form, requireOrderEligibility }: GuestFormToValidate): string | null {
  if (form.customerType === 'Medical' && !form.mmjStateIDNumber.trim()) {
    return 'Medical State ID is required for medical customers.';
  }
  // Runs only when a sale follows at once; otherwise a guest can be saved without passing the age
  // and licence check.
  if (requireOrderEligibility) {
    const check = evaluateCannabisId(
      { licenseNumber: form.driverLicenseNumber, dateOfBirth: form.dateOfBirth, expirationDate: form.driverLicenseExp },
      { userOtherInfoModel: { customerType: form.customerType } },
    );
    if (!check.eligible) return check.reason;
  }
  // The fallback of -1 makes an unreadable limit fail like a negative one, while 0 passes.
  return numberOr(form.cardLimit, -1) < 0 ? 'Medical purchase limit must be a valid number.' : null;
}

/**
 * Only the shop demands a mobile number; in a dispensary it may stay empty.
 */
function shopIssue({ form }: GuestFormToValidate): string | null {
  return form.mobileNumber.trim() ? null : 'Mobile number is required.';
}

export function validateGuestCrmForm(input: GuestFormToValidate): GuestFormValidation {
  // The second group runs only when the first found nothing, as ?? moves on at null.
  const message = personIssue(input) ?? (input.isCannabis ? dispensaryIssue(input) : shopIssue(input));
  return message === null ? { ok: true } : { ok: false, message };
}
