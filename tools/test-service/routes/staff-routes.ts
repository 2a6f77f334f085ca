import { isValidAdminPin } from '@brivel/core/rules';
import { trimmedText, type UnknownRecord } from '@brivel/core/values';
import { route } from '@brivel/demo';
import type { Business, StaffMember } from '../business';
import type { StaffRequest, StaffRoute } from '../demo-bridge';

export function userRecord({ stores }: Business, member: StaffMember) {
  const { id, role, firstName, lastName, emailId, mobileNumber, pin } = member;
  return {
    id,
    firstName,
    lastName,
    userName: emailId,
    emailId,
    mobileNumber,
    role,
    userRole: { userRole: role },
    // With several stores it is the device that chooses.
    storeId: stores.length === 1 ? stores[0]?.id : null,
    active: true,
    hasPin: pin !== null,
  };
}

export const findMember = ({ staff }: Business, id: unknown) => staff.find((member) => member.id === Number(id));

function ownerSetupStatus({ business: { owner }, user }: StaffRequest) {
  const { id: userId, firstName, lastName, emailId, pin } = owner;
  const required = pin === null;
  return { required, canComplete: required && user === owner, userId, firstName, lastName, emailId };
}

export function confirmedPin({ pin, confirmPin }: UnknownRecord): string {
  if (typeof pin !== 'string' || !isValidAdminPin(pin)) throw new Error('The PIN must have six digits.');
  if (pin !== confirmPin) throw new Error('The PINs do not match.');
  return pin;
}

function completeOwnerSetup(request: StaffRequest) {
  const { user, body } = request;
  if (!ownerSetupStatus(request).canComplete) throw new Error('There is no owner setup for you to complete.');
  const name = { firstName: trimmedText(body.firstName), lastName: trimmedText(body.lastName) };
  if (!name.firstName || !name.lastName) throw new Error('A first and a last name are required.');
  Object.assign(user, name, { pin: confirmedPin(body) });
  return ownerSetupStatus(request);
}

const ownDetail = (word: string, field: 'firstName' | 'lastName' | 'emailId' | 'mobileNumber'): StaffRoute =>
  route('PATCH', `user/${word}/{text}`, ({ business, user }, value) => {
    user[field] = decodeURIComponent(value);
    return userRecord(business, user);
  });

/** The people of the business. The demo's own two have fixed names and PINs, so it is not asked about these. */
export const staffRoutes: readonly StaffRoute[] = [
  route('GET', 'user/profile', ({ business, user }) => userRecord(business, user)),
  route('GET', 'user/(cashier|employee)', ({ business }) =>
    business.staff.map((member) => userRecord(business, member)),
  ),
  route('GET', 'user/owner-setup', ownerSetupStatus),
  route('PUT', 'user/owner-setup', completeOwnerSetup),
  route('POST', 'user/{n}/verify-pin', ({ business, body }, id) => {
    const pin = findMember(business, id)?.pin ?? null;
    return { valid: pin !== null && pin === body.pin, hasPin: pin !== null };
  }),
  // Any other id is a guest's.
  route('GET', 'user/{n}', ({ business }, id) => {
    const member = findMember(business, id);
    return member && userRecord(business, member);
  }),
  ownDetail('firstName', 'firstName'),
  ownDetail('lastName', 'lastName'),
  ownDetail('email', 'emailId'),
  ownDetail('mobile-number', 'mobileNumber'),
];
