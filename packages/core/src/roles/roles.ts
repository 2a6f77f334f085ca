import { isCannabisBusinessType } from '../business-type';
import { asRecord } from '../values';

const OWNER_OR_ADMIN_ROLES = new Set(['admin', 'administrator', 'owner', 'owner_role', 'super_admin', 'superadmin']);
const MANAGER_ROLES = new Set(['manager', 'store_manager']);
const BACK_OFFICE_ROLES = new Set(['tenant_manager', 'finance_admin', 'finance']);
const SALESMAN_ROLES = new Set(['salesman', 'sales', 'sales_rep', 'salesperson']);
const CASHIER_ROLES = new Set(['cashier', 'budtender', 'pos', 'pos_user']);

function roleText(value: unknown): string {
  if (typeof value === 'string') return value;
  const { role, userRole } = asRecord(value);
  if (typeof role === 'string') return role;
  return typeof userRole === 'string' ? userRole : '';
}

/** "ROLE_Store-Manager" becomes "store_manager". Takes a text, or a record with `role` or `userRole`. */
export function normalizeRole(role: unknown): string {
  return roleText(role)
    .trim()
    .toLowerCase()
    .replace(/^role[_-]?/, '')
    .replace(/[\s-]+/g, '_');
}

export function isOwnerOrAdminRole(role: unknown): boolean {
  const name = normalizeRole(role);
  return OWNER_OR_ADMIN_ROLES.has(name) || name.endsWith('_owner');
}

export function isAdminOrManagerRole(role: unknown): boolean {
  return isOwnerOrAdminRole(role) || MANAGER_ROLES.has(normalizeRole(role));
}

/** Managers count as admins here. */
export const isAdminRole = isAdminOrManagerRole;
/** Not used in the app. */
export const canUseAiStoreManager = isAdminOrManagerRole;
export const canUseGuidedAi = isAdminOrManagerRole;
/** Not used in the app. */
export const canConfigureStoreStructure = isAdminOrManagerRole;

/** Not used in the app. */
export const isOrderingHoursAdminRole = isOwnerOrAdminRole;
/** Not used in the app. */
export const normalizeOrderingHoursRole = normalizeRole;

export function isSalesmanRole(role: unknown): boolean {
  return SALESMAN_ROLES.has(normalizeRole(role));
}

/** No caller in the app. */
export function isCashierRole(role: unknown): boolean {
  return CASHIER_ROLES.has(normalizeRole(role));
}

/** No caller in the app. */
export function canAccessSalesmanPortal(role: unknown): boolean {
  return isAdminOrManagerRole(role) || BACK_OFFICE_ROLES.has(normalizeRole(role)) || isSalesmanRole(role);
}

const ROLE_LABELS = new Map([
  ['admin', 'Admin'],
  ['accountant', 'Accountant'],
  ['shift_leader', 'Shift Leader'],
  ['employee', 'Employee'],
  ['manager', 'Manager'],
  ['cashier', 'Cashier'],
  ['owner', 'Owner'],
  ['budtender', 'Budtender'],
]);

export function employeeRoleLabel(role?: string | null): string {
  return ROLE_LABELS.get(normalizeRole(role)) ?? role ?? 'Cashier';
}

export function getEmployeeRoleOptions(businessType?: string | null): string[] {
  const floorRole = isCannabisBusinessType(businessType) ? 'Employee' : 'Cashier';
  return ['Owner', 'Admin', 'Accountant', 'Shift Leader', floorRole, 'Manager'];
}
