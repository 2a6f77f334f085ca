// No caller in the app.
import { isOwnerOrAdminRole, normalizeRole } from '@brivel/core/rules';

type Role = string | null | undefined;

export const normalizeDashboardRole = (role: Role): string => normalizeRole(role);

/** Narrower than `isAdminRole`, which also lets a store manager pass. */
export const isDashboardAdminRole = (role: Role): boolean =>
  isOwnerOrAdminRole(role) || normalizeRole(role) === 'manager';

/** An acting cashier of lower rank doesn't take the profile's access away. */
export function canAccessDashboard(roles: { readonly profileRole?: Role; readonly actingCashierRole?: Role }): boolean {
  return isDashboardAdminRole(roles.profileRole) || isDashboardAdminRole(roles.actingCashierRole);
}
