import { trimmedText } from '../values';
import { isAdminOrManagerRole, isOwnerOrAdminRole, normalizeRole } from './roles';

/** Who is asking: the signed-in profile and the cashier who acts at the register. */
export interface StaffRoles {
  readonly profileRole?: unknown;
  readonly actingCashierRole?: unknown;
}

export interface ActingStaff extends StaffRoles {
  readonly actingCashierId?: string | number | null;
}

export function canUseAdminAccess(staff: StaffRoles): boolean {
  return isAdminOrManagerRole(staff.profileRole) || isAdminOrManagerRole(staff.actingCashierRole);
}

/** Not used in the app. */
export const canUseAdminAiTools = canUseAdminAccess;
/** Not used in the app. */
export const canManageWorkforceSchedule = canUseAdminAccess;

const setsOrderingHours = (role: unknown): boolean => isOwnerOrAdminRole(role) || normalizeRole(role) === 'manager';

export type OrderingHoursScope = 'tenant' | 'active-store' | 'none';

export function orderingHoursScope(staff: StaffRoles): OrderingHoursScope {
  if (setsOrderingHours(staff.profileRole)) return 'tenant';
  return setsOrderingHours(staff.actingCashierRole) ? 'active-store' : 'none';
}

/** No caller in the app. */
export function canManageOrderingHours(staff: StaffRoles): boolean {
  return orderingHoursScope(staff) !== 'none';
}

/** Once a cashier acts, only that cashier's role counts: an owner's sign-in lends no rights to whoever stands there. */
export function canDeleteOrRemoveOrders(staff: ActingStaff): boolean {
  const cashierId = trimmedText(staff.actingCashierId);
  if (!cashierId) return isAdminOrManagerRole(staff.profileRole);
  if (cashierId.toLowerCase() === 'admin') return true;
  const isEmployeeId = /^\d+$/.test(cashierId) && Number.isSafeInteger(Number(cashierId)) && Number(cashierId) > 0;
  return isEmployeeId && isAdminOrManagerRole(staff.actingCashierRole);
}

export function assertCanDeleteOrRemoveOrders(staff: ActingStaff): void {
  if (!canDeleteOrRemoveOrders(staff)) {
    throw new Error('Only an active manager, owner, or admin can delete or remove orders.');
  }
}

export function canManageSavedOrders(staff: ActingStaff & { readonly tenant?: string | null }): boolean {
  return canDeleteOrRemoveOrders(staff);
}

/** No caller in the app. */
export function canMergeOrders(staff: ActingStaff): boolean {
  return trimmedText(staff.actingCashierId) !== '';
}
