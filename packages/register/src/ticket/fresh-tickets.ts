import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import { checkoutFormFor } from './checkout-form';
import { newClientOrderKey } from './order-key';
import { resolveDefaultPaymentCapabilityId, resolveOrderTypeId } from './store-defaults';

export const DEFAULT_PAGE_SIZE = 25;
export const DEFAULT_TIP_PERCENT = 18;

type Snapshot = BootstrapSnapshot | null;

export function createEmptyTicket(): RestaurantPosTicket {
  return {
    clientOrderKey: newClientOrderKey(),
    serviceMode: 'dine_in',
    selectedTableId: null,
    selectedOrderTypeId: null,
    activeCategoryId: null,
    searchQuery: '',
    guestSearchQuery: '',
    pageIndex: 0,
    pageSize: DEFAULT_PAGE_SIZE,
    cart: [],
    selectedGuest: null,
    loyaltyRedemption: null,
    checkoutFields: [],
    checkoutFieldValues: {},
    selectedTipPercent: DEFAULT_TIP_PERCENT,
    taxExempt: false,
    selectedPaymentCapabilityId: null,
    checkoutStatus: 'idle',
    checkoutError: null,
    latestOrderId: null,
    latestPaymentIntentId: null,
    testMode: false,
    cannabisSaleMode: 'ADULT_USE',
    cannabisRoomType: 'retail',
  };
}

export function createTicketFromSnapshot(snapshot: Snapshot): RestaurantPosTicket {
  if (!snapshot?.storeContext) return createEmptyTicket();
  return {
    ...createEmptyTicket(),
    selectedOrderTypeId: resolveOrderTypeId(snapshot, 'dine_in'),
    activeCategoryId: snapshot.categories[0]?.id ?? null,
    selectedPaymentCapabilityId: resolveDefaultPaymentCapabilityId(snapshot),
  };
}

/** Keeps where and how the cashier is serving, with the form for it, and nothing of the guest or the sale. */
function ticketAfter(previous: RestaurantPosTicket, snapshot: Snapshot): RestaurantPosTicket {
  const { serviceMode } = previous;
  const fresh: RestaurantPosTicket = {
    ...createTicketFromSnapshot(snapshot),
    serviceMode,
    selectedTableId: serviceMode === 'dine_in' ? previous.selectedTableId : null,
    selectedOrderTypeId: previous.selectedOrderTypeId ?? resolveOrderTypeId(snapshot, serviceMode),
    activeCategoryId: previous.activeCategoryId,
    selectedPaymentCapabilityId: previous.selectedPaymentCapabilityId ?? resolveDefaultPaymentCapabilityId(snapshot),
    testMode: previous.testMode,
    cannabisRoomType: previous.cannabisRoomType,
  };
  return { ...fresh, ...checkoutFormFor(snapshot, fresh, previous.checkoutFields) };
}

/** Still names the finished order, so that it can be printed or sent to the kitchen, until the next change. */
export function createPostCheckoutTicket(
  previous: RestaurantPosTicket,
  snapshot: Snapshot,
  paymentCapabilityId: number | null | undefined,
  orderId: number | null,
  paymentIntentId: string | null = null,
): RestaurantPosTicket {
  return {
    ...ticketAfter(previous, snapshot),
    selectedPaymentCapabilityId: paymentCapabilityId ?? resolveDefaultPaymentCapabilityId(snapshot),
    selectedTipPercent: previous.customerTip?.percentBefore ?? previous.selectedTipPercent,
    checkoutStatus: 'completed',
    latestOrderId: orderId,
    latestPaymentIntentId: paymentIntentId,
  };
}

export function createPostClearCartTicket(previous: RestaurantPosTicket, snapshot: Snapshot): RestaurantPosTicket {
  return ticketAfter(previous, snapshot);
}

export function createPostSaveTicket(previous: RestaurantPosTicket, snapshot: Snapshot): RestaurantPosTicket {
  return { ...ticketAfter(previous, snapshot), checkoutStatus: 'review' };
}
