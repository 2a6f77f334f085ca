import type { Stop } from '@brivel/device';
import { authStore } from '../account/auth-store';
import { canDeleteOrRemoveOrders } from '../roles/staff-permissions';
import { nativeRegisterScope } from './access-lock';
import { getActiveCashierSession, subscribeActiveCashierSession } from './cashier-session';

/** The chosen cashier, else whoever is signed in. */
export function actingCashierId(): number | null {
  const { cashierId, profileId } = getActiveCashierSession();
  return cashierId ?? profileId;
}

/** The `nativeRegisterScope` of the account and store of this moment. */
export function currentRegisterScope(): string {
  const { tenantSlug, loginIdentity, token, storeId } = authStore.getState();
  return nativeRegisterScope(tenantSlug, loginIdentity ?? token, storeId);
}

/** To ask at the moment of acting. It goes by the session alone, in whose name the request goes. */
export function sessionMayDeleteOrders(): boolean {
  const { bearerToken, profileRole, cashierId, cashierRole } = getActiveCashierSession();
  return canDeleteOrRemoveOrders({
    profileRole: bearerToken ? profileRole : null,
    actingCashierId: cashierId,
    actingCashierRole: cashierRole,
  });
}

/** The listener is called when the account or the cashier's session changes. */
export function subscribeToAccountAndCashier(listener: () => void): Stop {
  const stops = [authStore.subscribe(listener), subscribeActiveCashierSession(listener)];
  return () => stops.forEach((stop) => stop());
}
