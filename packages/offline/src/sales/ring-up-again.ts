import { authStore } from '@brivel/core';
import { isPositiveId } from '@brivel/core/values';
import { isRestaurantBusiness } from '@brivel/sale-rules';
import type { OfflineSaleTicket } from './sale-ticket';

/**
 * Follows the refusal of a ticket that the kitchen has: how its guest can pay all the same. A payment that was tried may
 * have gone through. Nothing for a card that was begun offline, whose negative id stands in the order's place.
 */
export function ringUpAgain(ticket: Pick<OfflineSaleTicket, 'latestOrderId' | 'paymentTried'>): string {
  const { latestOrderId, paymentTried } = ticket;
  const isAtKitchen = isPositiveId(latestOrderId) && isRestaurantBusiness(authStore.getState().businessType);
  if (!isAtKitchen) return '';
  if (paymentTried) return ' Once back online, press Charge again, and keep any cash that was taken.';
  return ` If nobody has paid yet, remove all items, ring them up again, and tell the kitchen that they replace order #${latestOrderId}. When back online, have that order deleted under Orders.`;
}
