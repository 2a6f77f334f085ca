import { authStore, workspaceStore } from '@brivel/core';
import { trimmedText, withoutAbsent } from '@brivel/core/values';
import type { AdminOrderPayload } from '@brivel/receipts';

/** A dispensary's receipt must name who served, and not every order says so. */
export function orderWithActiveCashierFallback(order: AdminOrderPayload): AdminOrderPayload {
  const cashier = order.cashierModel;
  if ([cashier?.firstName, cashier?.lastName, cashier?.employeeName].some(trimmedText)) return order;

  const { selectedCashierId, cashiers } = workspaceStore.getState();
  const { profileId, profileName } = authStore.getState();
  const id = cashier?.id ?? selectedCashierId ?? profileId ?? undefined;
  const employeeName =
    trimmedText(cashiers.find((choice) => choice.id === id)?.label) ||
    trimmedText(profileName) ||
    (id === undefined ? '' : `Cashier #${id}`);
  return employeeName ? { ...order, cashierModel: withoutAbsent({ ...cashier, id, employeeName }) } : order;
}
