import { authStore, canManageSavedOrders, getActiveCashierSession } from '@brivel/core';

/** Whether the screens offer to delete, restore and exclude orders. */
export function offersOrderManagement(): boolean {
  const { profileRole, tenantSlug: tenant } = authStore.getState();
  const { cashierId, cashierRole } = getActiveCashierSession();
  return canManageSavedOrders({
    profileRole,
    actingCashierId: cashierId,
    actingCashierRole: cashierRole,
    tenant,
  });
}
