import type { RosterUserPayload } from '@brivel/api';
import { digitsOf, withoutAbsent } from '@brivel/core/values';
import { normalizeRosterBusinessType, type RosterUser, type StoredBusinessType, userRoleLabel } from './roster-rules';

/** As typed. */
export interface RosterForm {
  readonly firstName: string;
  readonly lastName: string;
  readonly mobileNumber: string;
  readonly emailId: string;
  readonly pin: string;
  /** A role's label. */
  readonly role: string;
}

export type RosterFormMode = 'create' | 'edit';

export type RosterFormResult =
  | { readonly ok: true; readonly payload: RosterUserPayload }
  | { readonly ok: false; readonly message: string };

const BASIC_FIELDS = ['pin', 'mobileNumber', 'firstName', 'lastName'];
const DATED_FIELDS = [
  'pin',
  'mobileNumber',
  'birthMonth',
  'birthDate',
  'birthYear',
  'hireMonth',
  'hireDate',
  'hireYear',
  'firstName',
  'lastName',
];

export const ROSTER_FIELD_CONFIGS = [
  { businessType: 'cannabis', roles: ['Admin', 'Shift Leader', 'Employee', 'Manager'], fields: DATED_FIELDS },
  { businessType: 'cannabis', roles: ['Accountant'], fields: BASIC_FIELDS },
  {
    businessType: 'restaurant',
    roles: ['Admin', 'Accountant', 'Shift Leader', 'Cashier', 'Manager'],
    fields: BASIC_FIELDS,
  },
];

/** No caller in the app. */
export function getCreateFormFields(type: StoredBusinessType, role: string): readonly string[] {
  const ofBusiness = ROSTER_FIELD_CONFIGS.filter(
    ({ businessType }) => businessType === normalizeRosterBusinessType(type),
  );
  return ofBusiness.find(({ roles }) => roles.includes(role))?.fields ?? [];
}

export const sanitizePin = (text: string): string => digitsOf(text).slice(0, 6);

export const emptyRosterForm = (role: string): RosterForm => ({
  firstName: '',
  lastName: '',
  mobileNumber: '',
  emailId: '',
  pin: '',
  role,
});

export const formFromRosterUser = (user: RosterUser, defaultRole: string): RosterForm => ({
  firstName: user.firstName ?? '',
  lastName: user.lastName ?? '',
  mobileNumber: user.mobileNumber ?? '',
  emailId: user.emailId ?? '',
  pin: '',
  role: userRoleLabel(user) || defaultRole,
});

function problemOf({ userRole, firstName, pin, mobileNumber, emailId }: RosterUserPayload, mode: RosterFormMode) {
  if (!userRole) return 'Choose a role.';
  if (!firstName) return 'First name is required.';
  if (!pin && mode === 'create') return 'PIN is required.';
  if (pin && pin.length !== 6) return 'PIN must be a 6-digit number.';
  if (mobileNumber && mobileNumber.length < 10) return 'Please enter a valid 10-digit mobile number.';
  if (emailId && !/^\S+@\S+\.\S+$/.test(emailId)) return 'Please enter a valid email address.';
  return null;
}

export function validateRosterForm(form: RosterForm, mode: RosterFormMode): RosterFormResult {
  const payload = withoutAbsent<RosterUserPayload>({
    firstName: form.firstName.trim(),
    lastName: form.lastName.trim() || undefined,
    mobileNumber: digitsOf(form.mobileNumber) || undefined,
    emailId: form.emailId.trim() || undefined,
    pin: sanitizePin(form.pin) || undefined,
    userRole: form.role.trim(),
  });
  const message = problemOf(payload, mode);
  return message ? { ok: false, message } : { ok: true, payload };
}
