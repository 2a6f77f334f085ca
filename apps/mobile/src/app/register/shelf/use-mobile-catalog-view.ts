import { brivelApi } from '@brivel/api';
import { useCannabisCatalogView, type CannabisCatalogView } from '@brivel/catalog';
import { useCashierSession } from '../use-cashier-session';

/** How the acting cashier likes products listed. Nothing is read unless it is enabled. */
export function useMobileCatalogView(enabled = true): CannabisCatalogView {
  const tenantName = useCashierSession((session) => session.tenantName);
  const cashierId = useCashierSession((session) => session.cashierId);
  return useCannabisCatalogView(brivelApi.settings, tenantName, cashierId, enabled);
}
