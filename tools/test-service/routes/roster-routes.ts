import { SHARED_PIN_RECOVERY_POLICY } from '@brivel/api';
import { isAdminRole, isValidAdminPin, normalizeRole } from '@brivel/core/rules';
import { textOf, trimmedText, type UnknownRecord } from '@brivel/core/values';
import { route } from '@brivel/demo';
import type { Business, StaffMember } from '../business';
import type { StaffRequest, StaffRoute } from '../demo-bridge';
import { confirmedPin, findMember, userRecord } from './staff-routes';

const STAFF_PERMISSIONS = ['REPORTING_VIEW', 'SAVED_ORDER_ITEM_REMOVE'];

function requireMember(business: Business, id: unknown): StaffMember {
  const member = findMember(business, id);
  if (!member) throw new Error('There is no such user.');
  return member;
}

const holdersOf = ({ staff }: Business, pin: unknown) =>
  staff.filter((member) => member.pin !== null && member.pin === pin);

function freePin(business: Business, pin: unknown, holder?: StaffMember): string {
  if (typeof pin !== 'string' || !isValidAdminPin(pin)) throw new Error('The PIN must have six digits.');
  if (holdersOf(business, pin).some((member) => member !== holder)) throw new Error('This PIN is already in use.');
  return pin;
}

function detailsOf(body: UnknownRecord) {
  const firstName = trimmedText(body.firstName);
  const role = normalizeRole(body.userRole).toUpperCase();
  if (!firstName || !role) throw new Error('A first name and a role are required.');
  const mobileNumber = trimmedText(body.mobileNumber) || null;
  return { role, firstName, lastName: trimmedText(body.lastName), emailId: trimmedText(body.emailId), mobileNumber };
}

function createMember({ business, body, state }: StaffRequest) {
  const password = textOf(body.password);
  if (!password) throw new Error('A password is required.');
  // Guests are users too, so the id comes from the counter that they share.
  const member = { ...detailsOf(body), password, pin: freePin(business, body.pin), id: state.nextId++ };
  business.staff.push(member);
  return userRecord(business, member);
}

function updateMember({ business, body }: StaffRequest) {
  const member = requireMember(business, body.id);
  const pin = body.pin === undefined ? member.pin : freePin(business, body.pin, member);
  return userRecord(business, Object.assign(member, detailsOf(body), { pin }));
}

function deleteMember({ business }: StaffRequest, _kind: string, id: string) {
  const member = requireMember(business, id);
  if (member === business.owner) throw new Error('The owner cannot be deleted.');
  business.staff.splice(business.staff.indexOf(member), 1);
  return null;
}

function mergeSales({ business, body, state }: StaffRequest) {
  const source = requireMember(business, body.sourceUserId);
  const target = requireMember(business, body.targetUserId);
  const admin = requireMember(business, body.adminUserId);
  if (!isAdminRole(admin.role) || admin.pin !== body.adminPin) throw new Error('The admin PIN is not right.');
  const cashierName = `${target.firstName} ${target.lastName}`.trim();
  for (const order of state.orders) {
    if (order.cashierId === source.id) Object.assign(order, { cashierId: target.id, cashierName });
  }
  return null;
}

/** To share a PIN, give it to a second member of `business.staff`: no route does. */
function identifyPin({ business, body }: StaffRequest) {
  const holders = holdersOf(business, body.pin);
  const isShared = holders.length > 1;
  if (isShared && body.userId == null) {
    throw Object.assign(new Error('More than one employee has this PIN.'), { code: 'PIN_NOT_UNIQUE' });
  }
  const member = holders.find(({ id }) => body.userId == null || id === body.userId);
  if (!member) throw new Error('This PIN is not right.');
  const mustChange = {
    requiresPinChange: true,
    pinChangeAuthorizationRequired: true,
    sharedPinRecoveryPolicy: SHARED_PIN_RECOVERY_POLICY,
  };
  return { ...userRecord(business, member), ...(isShared && mustChange) };
}

function changeSharedPin({ business, body }: StaffRequest) {
  const member = requireMember(business, body.userId);
  const manager = requireMember(business, body.managerUserId);
  if (member.pin !== body.oldPin) throw new Error('This PIN is not right.');
  if (manager === member || !isAdminRole(manager.role)) throw new Error('Another owner or manager must approve this.');
  const [holder, other] = holdersOf(business, body.managerPin);
  const isProven = (holder === manager && !other) || manager.password === body.managerPassword;
  if (!isProven) throw new Error('The manager could not be verified.');
  member.pin = freePin(business, confirmedPin(body));
  return null;
}

const permissionOf = ({ deniedPermissions }: StaffMember, permission: string) => ({
  permission,
  allowed: !deniedPermissions?.includes(permission),
});

function setPermission({ business, body }: StaffRequest, id: string, permission: string) {
  const member = requireMember(business, id);
  const others = member.deniedPermissions?.filter((denied) => denied !== permission) ?? [];
  member.deniedPermissions = body.allowed === false ? [...others, permission] : others;
  return permissionOf(member, permission);
}

/** Changes of the staff, their PINs and their permissions. */
export const rosterRoutes: readonly StaffRoute[] = [
  route('POST', 'user/create/(cashier|employee)', createMember),
  route('PUT', 'user/update/(cashier|employee)', updateMember),
  route('DELETE', 'user/(cashier|employee)/{n}', deleteMember),
  route('POST', 'user/cashier/merge', mergeSales),
  route('POST', 'workforce/time-clock/identify-pin', identifyPin),
  route('POST', 'workforce/time-clock/change-shared-pin-authorized', changeSharedPin),

  route('GET', 'staff-permissions/me', ({ user }) => ({
    permissions: Object.fromEntries(STAFF_PERMISSIONS.map((name) => [name, permissionOf(user, name).allowed])),
  })),
  route('GET', 'staff-permissions/{n}', ({ business }, id) =>
    STAFF_PERMISSIONS.map((name) => permissionOf(requireMember(business, id), name)),
  ),
  route('PATCH', `staff-permissions/{n}/(${STAFF_PERMISSIONS.join('|')})`, setPermission),
];
