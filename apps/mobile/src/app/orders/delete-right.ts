import { authStore, canDeleteOrRemoveOrders, canManageSavedOrders, getActiveCashierSession } from '@brivel/core';

/** Whether the screens offer to delete, restore and exclude orders. */
export function offersOrderManagement(): boolean {
  const { profileRole, tenantSlug } = authStore.getState();
  const { cashierId, cashierRole, tenantName } = getActiveCashierSession();
  return canManageSavedOrders({
    profileRole,
    actingCashierId: cashierId,
    actingCashierRole: cashierRole,
    tenant: tenantName ?? tenantSlug,
  });
}

/** Asked again at the moment of acting, and of the session alone: it is the one in whose name the request goes. */
export function sessionMayDeleteOrders(): boolean {
  const { bearerToken, profileRole, cashierId, cashierRole } = getActiveCashierSession();
  return canDeleteOrRemoveOrders({
    profileRole: bearerToken ? profileRole : null,
    actingCashierId: cashierId,
    actingCashierRole: cashierRole,
  });
}
