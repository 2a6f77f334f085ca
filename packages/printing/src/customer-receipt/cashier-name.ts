import { authStore, workspaceStore } from '@brivel/core';
import { trimmedText, withoutAbsent } from '@brivel/core/values';
import type { AdminOrderPayload } from '@brivel/receipts';
import { getWebShellPrintQueueScope } from '../queue/web-shell-scope';

/** A dispensary's receipt must name who served, and not every order says so. */
export function orderWithActiveCashierFallback(order: AdminOrderPayload): AdminOrderPayload {
  const cashier = order.cashierModel;
  if ([cashier?.firstName, cashier?.lastName, cashier?.employeeName].some(trimmedText)) return order;

  const { selectedCashierId, cashiers } = workspaceStore.getState();
  const { profileId, profileName } = authStore.getState();
  // Behind the hosted page, the device's own cashier is whoever last opened its register.
  const page = getWebShellPrintQueueScope()?.owner;
  const id = cashier?.id ?? (page ? page.cashierId : selectedCashierId) ?? profileId ?? undefined;
  const employeeName =
    trimmedText(cashiers.find((choice) => choice.id === id)?.label) ||
    (page && id !== profileId ? '' : trimmedText(profileName)) ||
    (id === undefined ? '' : `Cashier #${id}`);
  return employeeName ? { ...order, cashierModel: withoutAbsent({ ...cashier, id, employeeName }) } : order;
}
