import { authStore } from '../account/auth-store';
import { nativeRegisterScope } from './access-lock';
import { getActiveCashierSession } from './cashier-session';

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
