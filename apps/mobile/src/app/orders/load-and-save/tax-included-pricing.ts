// No caller in the app.
import { isAdminRole } from '@brivel/core';
import { isCannabisBusiness } from '@brivel/sale-rules';

type Role = string | null | undefined;

/**
 * Answers the new setting once the save has resolved. A failed save rejects, so the caller can
 * keep the old value.
 */
export async function saveTaxIncludedPricing(
  storeId: number,
  enabled: boolean,
  save: (setting: { name: 'taxIncluded'; value: '1' | '0'; storeId: number }) => Promise<unknown>,
): Promise<boolean> {
  await save({ name: 'taxIncluded', value: enabled ? '1' : '0', storeId });
  return enabled;
}

/**
 * Either role is enough, so an admin cashier can manage this under a profile that isn't admin.
 */
export function canManageTaxIncludedPricing(profileRole: Role, actingCashierRole: Role): boolean {
  return isAdminRole(profileRole) || isAdminRole(actingCashierRole);
}

export function shouldShowTaxIncludedPricing(at: {
  readonly storeId?: number | null;
  readonly businessType?: string | null;
  readonly profileRole?: Role;
  readonly actingCashierRole?: Role;
}): boolean {
  // Null and undefined both count as no store.
  const isDispensary = at.storeId != null && isCannabisBusiness(at.businessType);
  return isDispensary && canManageTaxIncludedPricing(at.profileRole, at.actingCashierRole);
}
