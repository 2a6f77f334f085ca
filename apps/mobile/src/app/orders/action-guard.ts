import { apiRuntimeConfig, authStore, getActiveCashierSession } from '@brivel/core';

/** Who acts where on which order, as one text. The order is 0 for actions of the list. */
export function nativeSavedOrderActionIdentity(orderId: number): string {
  const account = authStore.getState();
  const session = getActiveCashierSession();
  return JSON.stringify([
    apiRuntimeConfig.baseUrl,
    account.tenantSlug,
    account.loginIdentity,
    account.profileId,
    account.profileRole,
    account.storeId,
    account.isAuthenticated,
    Boolean(account.token),
    session.cashierId,
    session.cashierRole,
    session.stationId,
    session.drawerId,
    orderId,
  ]);
}

/**
 * Take it before the first wait and ask it after each. It fails once the screen has closed, someone else acts, or the
 * cashier's session was written at all: a cashier who left and came back has not confirmed what was asked before.
 */
export function captureNativeSavedOrderAction(orderId: number, isActive: () => boolean): () => boolean {
  const identity = nativeSavedOrderActionIdentity(orderId);
  const session = getActiveCashierSession();
  return () =>
    isActive() && getActiveCashierSession() === session && nativeSavedOrderActionIdentity(orderId) === identity;
}
