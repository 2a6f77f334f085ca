import {
  authStore,
  getActiveCashierSession,
  getActiveOfflineRuntimeScope,
  getNativeRegisterAccess,
} from '@brivel/core';

function checkoutIdentity(): string {
  const { tenantSlug, token, storeId } = authStore.getState();
  const { cashierId, stationId, drawerId } = getActiveCashierSession();
  const { key } = getActiveOfflineRuntimeScope();
  const { revision } = getNativeRegisterAccess();
  return JSON.stringify([key, tenantSlug, token, storeId, cashierId, stationId, drawerId, revision]);
}

/** The answer turns false with a sign-out, a lock, or another store, cashier, station or drawer. */
export function captureCheckoutIdentity(): () => boolean {
  const captured = checkoutIdentity();
  return () => checkoutIdentity() === captured;
}
