import { authStore } from '../account/auth-store';
import { getActiveCashierSession } from './cashier-session';

/** Tenant, profile, store and station as one text: a scanner session belongs to exactly one such scope. */
export type PrinterSessionScope = string;

export function getPrinterSessionScope(): PrinterSessionScope | null {
  const account = authStore.getState();
  const tenant = account.tenantSlug?.trim();
  if (!account.isAuthenticated || !account.token || !tenant) return null;
  const cashier = getActiveCashierSession();
  return JSON.stringify([tenant, account.profileId ?? cashier.profileId, account.storeId, cashier.stationId]);
}
