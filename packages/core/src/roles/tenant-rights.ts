import { buildSettings } from '../build-settings';
import { bareTenantName } from '../tenant-name';
import { lowerCased } from '../values';
import { canUseAdminAccess, type StaffRoles } from './staff-permissions';

export interface TenantStaff extends StaffRoles {
  readonly tenantSlug?: string | null;
  readonly cashierId?: string | number | null;
}

const lettersAndDigits = (text: string): string => text.replace(/[^a-z0-9]/g, '');

/** An empty setting names no tenant, least of all the missing one. */
const isConfigured = (slug: string, setting: string): boolean => setting !== '' && slug === setting;

function worksForOperator(staff: TenantStaff): boolean {
  return isConfigured(lowerCased(staff.tenantSlug), buildSettings.OPERATOR_TENANT_SLUG);
}

export function canManagePaymentMethods(staff: TenantStaff): boolean {
  return canUseAdminAccess(staff) || worksForOperator(staff);
}

/** No caller in the app. */
export function canManageBrivelTenants(staff: TenantStaff): boolean {
  return worksForOperator(staff) && (canUseAdminAccess(staff) || lowerCased(staff.cashierId) === 'admin');
}

/** Whether this is the operator's tenant, however its name is punctuated. */
export function isRavevureVovedoTenant(tenant: unknown): boolean {
  return isConfigured(lettersAndDigits(lowerCased(tenant)), buildSettings.OPERATOR_TENANT_SLUG);
}

export function normalizeDoorDashTenantSlug(tenant: unknown): string {
  return lettersAndDigits(bareTenantName(tenant));
}

/** No caller in the app. */
export function isDoorDashPilotTenant(tenant: unknown): boolean {
  return isConfigured(normalizeDoorDashTenantSlug(tenant), buildSettings.DOORDASH_PILOT_TENANT);
}
