import type { RosterUserPayload, UserRecord } from '@brivel/api';
import { employeeRoleLabel, getEmployeeRoleOptions, isCannabisBusinessType } from '@brivel/core/rules';
import { digitsOf, trimmedText } from '@brivel/core/values';

export type RosterUser = UserRecord;

/** As the account has it: in any case, with blanks, or absent. */
export type StoredBusinessType = string | null | undefined;

/** A dispensary keeps employee users, every other store cashier users. */
export const usesEmployeeUserEndpoint = (type: StoredBusinessType): boolean => isCannabisBusinessType(type);

export const normalizeRosterBusinessType = (type: StoredBusinessType) =>
  usesEmployeeUserEndpoint(type) ? 'cannabis' : 'restaurant';

export const selectRosterEndpoint = (type: StoredBusinessType) =>
  usesEmployeeUserEndpoint(type) ? 'employee' : 'cashier';

export const defaultRoleForBusiness = (type: StoredBusinessType): string =>
  usesEmployeeUserEndpoint(type) ? 'Employee' : 'Cashier';

export const getRolesForBusiness = (type: StoredBusinessType): string[] =>
  getEmployeeRoleOptions(normalizeRosterBusinessType(type));

/** For telling whether two texts name the same thing. */
export const comparable = (text: string | null | undefined): string =>
  trimmedText(text).replace(/\s+/g, ' ').toLowerCase();

export const userRoleLabel = ({ userRole, role }: RosterUser): string =>
  employeeRoleLabel(typeof userRole === 'string' ? userRole : (userRole?.userRole ?? role));

/** No caller in the app. */
export const filterAccountants = (users: readonly RosterUser[]): RosterUser[] =>
  users.filter((user) => userRoleLabel(user) !== 'Accountant');

export function displayName({ employeeName, firstName, lastName }: RosterUser, type: StoredBusinessType): string {
  const whole = usesEmployeeUserEndpoint(type) ? trimmedText(employeeName) : '';
  return whole || `${firstName ?? ''} ${lastName ?? ''}`.trim();
}

export const shownName = (user: RosterUser, type: StoredBusinessType): string =>
  displayName(user, type) || `User #${user.id}`;

export function initialsFor(user: RosterUser, type: StoredBusinessType): string {
  const words = displayName(user, type).split(/\s+/).slice(0, 2);
  return words
    .flatMap((word) => Array.from(word).slice(0, 1))
    .join('')
    .toUpperCase();
}

export function contactHintText({ emailId, mobileNumber }: RosterUser): string | null {
  const digits = digitsOf(mobileNumber);
  if (trimmedText(emailId)) return trimmedText(emailId);
  if (digits.length >= 10) return `(${digits.slice(0, 3)}) ${digits.slice(3, 6)}-${digits.slice(6)}`;
  return digits.length >= 4 ? digits : null;
}

const agreeOrMissing = (one: string, other: string) => !one || !other || one === other;

/** The service doesn't answer a creation with the user, so the new one is looked for in the roster. */
export function rosterContainsSubmittedUser(
  users: readonly RosterUser[],
  payload: RosterUserPayload,
  type: StoredBusinessType,
): boolean {
  const first = comparable(payload.firstName);
  const last = comparable(payload.lastName);
  const role = payload.userRole ? comparable(employeeRoleLabel(payload.userRole)) : '';
  const hasName = (user: RosterUser) =>
    (usesEmployeeUserEndpoint(type) && comparable(user.employeeName) === comparable(`${first} ${last}`)) ||
    (comparable(user.firstName) === first && (!last || comparable(user.lastName) === last));

  return users.some(
    (user) =>
      (!role || comparable(userRoleLabel(user)) === role) &&
      agreeOrMissing(comparable(user.emailId), comparable(payload.emailId)) &&
      agreeOrMissing(digitsOf(user.mobileNumber), digitsOf(payload.mobileNumber)) &&
      hasName(user),
  );
}
