import { brivelApi } from '@brivel/api';
import { authStore, getActiveCashierSession, signInKey } from '@brivel/core';
import { asRecord, positiveIdOf } from '@brivel/core/values';
import {
  isDeliveryReceiptOrder,
  parseDeliveryReceiptView,
  withDeliveryReceiptBreakdown,
  type DeliveryReceiptBreakdown,
} from '@brivel/receipts';

const UNCONFIRMED: DeliveryReceiptBreakdown = { state: 'UNCONFIRMED' };

/** Null unless one person is signed in, at the order's store. */
function identityFor(order: unknown): string | null {
  const storeId = positiveIdOf(asRecord(order).storeId);
  const session = getActiveCashierSession();
  const account = authStore.getState();
  const profileId = session.profileId ?? account.profileId;
  if (storeId === null || !account.tenantSlug || profileId === null || !account.token) return null;
  if ((account.storeId ?? storeId) !== storeId || (account.profileId ?? profileId) !== profileId) return null;
  return JSON.stringify([signInKey(account), storeId, profileId, session.cashierId]);
}

/** How a delivery's payment splits. Nothing for any other order, and for one whose split the service never froze. */
export async function loadMobileDeliveryReceipt(order: unknown): Promise<DeliveryReceiptBreakdown | undefined> {
  if (!isDeliveryReceiptOrder(order)) return undefined;
  const { id, totalAmount } = asRecord(order);
  const orderId = positiveIdOf(id);
  const identity = identityFor(order);
  if (identity === null || orderId === null) return UNCONFIRMED;
  try {
    const path = `delivery/admin/orders/${orderId}/compensation`;
    const reply = await brivelApi.client.get(path, { domain: 'orders', skipCache: true });
    if (identityFor(order) !== identity) return UNCONFIRMED;
    const receipt = parseDeliveryReceiptView(reply, orderId);
    if (!receipt) return undefined;
    return Math.round(Number(totalAmount) * 100) === receipt.totalCents ? { state: 'CONFIRMED', receipt } : UNCONFIRMED;
  } catch {
    // The receipt says that the split is unconfirmed, which is all that a failure means here.
    return UNCONFIRMED;
  }
}

export async function mobileOrderWithDeliveryReceipt<Order extends object>(order: Order) {
  return withDeliveryReceiptBreakdown(order, await loadMobileDeliveryReceipt(order));
}

/** Take it when the order is loaded. The check throws once a delivery's receipt would print under someone else. */
export function mobileDeliveryReceiptOwnerGuard(order: unknown): () => void {
  if (!isDeliveryReceiptOrder(order)) return () => {};
  const identity = identityFor(order);
  return () => {
    if (identity === null || identityFor(order) !== identity) {
      throw new Error('Workspace changed while preparing the delivery receipt. Reopen the order and print again.');
    }
  };
}
