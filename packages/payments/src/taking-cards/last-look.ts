import { WAIT_MS, waitAtMost, wasRefused } from '@brivel/api';
import { connectivityStore } from '@brivel/core';
import { plainCents } from '@brivel/sale-rules';
import { getOrderPaymentSummary } from '../balance';
import { LookAgainError, type OrderComparison, readAsShown } from '../orders/shown-order';
import type { ReaderCharge } from './reader-payment.types';

type Charged = Pick<ReaderCharge, 'orderId' | 'totalCents' | 'chargesOwnAmount'>;

/**
 * To be called right before the card is charged. The customer may have taken a minute to find or type it, in which another
 * station has paid or changed the order, and the service would refuse the payment.
 */
export async function refuseIfOrderChanged({ orderId, totalCents, chargesOwnAmount }: Charged): Promise<void> {
  if (!orderId || orderId < 0 || !connectivityStore.isConnected()) return;
  const owesThis: OrderComparison<{ id: number }> = (_, order) =>
    chargesOwnAmount === true || plainCents(getOrderPaymentSummary(order).remainingAmount) === totalCents;
  try {
    await waitAtMost(WAIT_MS.optional, readAsShown({ id: orderId }, owesThis));
  } catch (error) {
    // Without an answer the card is charged, as it is without a connection.
    if (error instanceof LookAgainError || wasRefused(error)) throw error;
  }
}
