import { normalizeUsPhone } from './us-phone';
import type { GuestCrmForm } from './guest-form';

function identityOf(form: GuestCrmForm): string[] {
  const name = `${form.firstName} ${form.lastName}`.replace(/\s+/g, ' ');
  const phone = normalizeUsPhone(form.mobileNumber) ?? form.mobileNumber;
  return [name, form.dateOfBirth, phone, form.driverLicenseNumber].map((detail) => detail.trim().toLowerCase());
}

/**
 * Whether so many of name, birthday, phone and licence agree, and more of them than don't. A relative shares one or two;
 * asking for all would take a person whose name was mistyped for another.
 */
export function isSamePerson(one: GuestCrmForm, other: GuestCrmForm, agreeing = 2): boolean {
  const others = identityOf(other);
  const inBoth = identityOf(one).filter((detail, index) => detail !== '' && others[index] !== '');
  const agreed = inBoth.filter((detail) => others.includes(detail)).length;
  return agreed >= agreeing && agreed > inBoth.length - agreed;
}
