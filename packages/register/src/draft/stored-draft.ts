import { sessionStorageKey } from '@brivel/core';
import { asRecord, isFiniteNumber, isRecord, numberOr, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { RestaurantPosTicket } from '@brivel/records';
import { areSame } from '../state/remember';
import { newClientOrderKey } from '../ticket/order-key';

/** What of a ticket survives a restart. No authorisation, quote or reward does: those are obtained afresh. */
export function draftFieldsOf(ticket: RestaurantPosTicket) {
  return {
    cart: ticket.cart,
    cartDiscount: ticket.cartDiscount,
    taxExempt: ticket.taxExempt === true,
    latestOrderId: ticket.latestOrderId,
    paymentTried: ticket.paymentTried === true,
    // A kill during a payment leaves nobody who knows whether the regulator has the sale.
    rldCheckoutLockedOrderId:
      ticket.checkoutStatus === 'submitting' ? ticket.latestOrderId : (ticket.rldCheckoutLockedOrderId ?? null),
    appliedPromoOrderId: ticket.appliedPromoOrderId,
    appliedPromo: ticket.appliedPromo,
    clientOrderKey: ticket.clientOrderKey,
    activeCategoryId: ticket.activeCategoryId,
    searchQuery: ticket.searchQuery,
    guestSearchQuery: ticket.guestSearchQuery,
    selectedTipPercent: ticket.selectedTipPercent,
    customerTip: ticket.customerTip,
    serviceMode: ticket.serviceMode,
    selectedTableId: ticket.selectedTableId,
    selectedOrderTypeId: ticket.selectedOrderTypeId,
    pageIndex: ticket.pageIndex,
    selectedGuest: ticket.selectedGuest,
    anonymousGuest: ticket.anonymousGuest === true,
    checkoutFieldValues: ticket.checkoutFieldValues,
    selectedPaymentCapabilityId: ticket.selectedPaymentCapabilityId,
    cannabisSaleMode: ticket.cannabisSaleMode ?? 'ADULT_USE',
    cannabisRoomType: ticket.cannabisRoomType ?? 'retail',
  } satisfies Partial<RestaurantPosTicket>;
}

export function haveSameDraft(one: RestaurantPosTicket, other: RestaurantPosTicket): boolean {
  return one === other || areSame(Object.values(draftFieldsOf(one)), Object.values(draftFieldsOf(other)));
}

export type RestaurantPosDraftFields = Pick<RestaurantPosTicket, keyof ReturnType<typeof draftFieldsOf>>;

export type RestaurantPosDraft = { version: 1; tenantSlug: string; storeId: number } & RestaurantPosDraftFields;

// Tenant and store keep businesses apart. Demos share theirs, so each gets a key of its own.
const draftKey = (tenantSlug: string, storeId: number) =>
  sessionStorageKey(`brivel_restaurant_pos_draft:v1:${tenantSlug}:${storeId}`);

const markerKey = (tenantSlug: string, storeId: number) =>
  sessionStorageKey(`brivel_restaurant_pos_active_cart:v1:${tenantSlug}:${storeId}`);

/** Says that a cart is open without the draft having to be read. */
export interface RestaurantPosActiveCart {
  version: 1;
  /** The number of lines. */
  itemCount: number;
  orderId: number | null;
}

export async function saveRestaurantPosActiveCart(
  tenantSlug: string,
  storeId: number,
  itemCount: number,
  orderId?: number | null,
): Promise<void> {
  const key = markerKey(tenantSlug, storeId);
  const marker: RestaurantPosActiveCart = { version: 1, itemCount, orderId: orderId ?? null };
  await (itemCount > 0 ? device.storage.setItem(key, JSON.stringify(marker)) : device.storage.removeItem(key));
}

/** No caller in the app. */
export async function hasRestaurantPosActiveCart(tenantSlug: string, storeId: number): Promise<boolean> {
  try {
    const text = await device.storage.getItem(markerKey(tenantSlug, storeId));
    if (text === null) return false;
    const marker = asRecord(JSON.parse(text));
    return marker.version === 1 && numberOr(marker.itemCount, 0) > 0;
  } catch {
    // Whoever asks is about to do something that would lose a cart, so doubt counts as one.
    return true;
  }
}

export function canPersistDraft(tenantSlug: string | null | undefined, storeId: number | null | undefined): boolean {
  return Boolean(tenantSlug) && isFiniteNumber(storeId);
}

function isDraftOf(value: unknown, tenantSlug: string, storeId: number): value is RestaurantPosDraft {
  if (!isRecord(value) || value.version !== 1) return false;
  return value.tenantSlug === tenantSlug && value.storeId === storeId && Array.isArray(value.cart);
}

/** Fails when storage does: for whoever is about to write over the draft. */
export async function readRestaurantPosDraft(tenantSlug: string, storeId: number): Promise<RestaurantPosDraft | null> {
  const stored = parseJson(await device.storage.getItem(draftKey(tenantSlug, storeId)));
  return isDraftOf(stored, tenantSlug, storeId) ? stored : null;
}

/** Null too for a draft that can't be read: it must not keep the register from opening. */
export function loadRestaurantPosDraft(tenantSlug: string, storeId: number): Promise<RestaurantPosDraft | null> {
  const read = () => readRestaurantPosDraft(tenantSlug, storeId);
  // Taken for none at once, the ticket would be lost: the empty one soon takes its place.
  return read()
    .catch(read)
    .catch(() => null);
}

export async function saveRestaurantPosDraft(
  tenantSlug: string,
  storeId: number,
  fields: RestaurantPosDraftFields,
): Promise<void> {
  const draft: RestaurantPosDraft = { version: 1, tenantSlug, storeId, ...fields };
  await device.storage.setItem(draftKey(tenantSlug, storeId), JSON.stringify(draft));
}

export async function clearRestaurantPosDraft(tenantSlug: string, storeId: number): Promise<void> {
  await device.storage.removeItem(draftKey(tenantSlug, storeId));
}

/** For a local demo, whose orders and guests end with the app: the cart stays, as a ticket of its own. */
export async function detachDraft(tenantSlug: string, storeId: number): Promise<void> {
  const draft = await loadRestaurantPosDraft(tenantSlug, storeId);
  if (!draft) return;
  await saveRestaurantPosDraft(tenantSlug, storeId, {
    ...draft,
    selectedGuest: null,
    latestOrderId: null,
    rldCheckoutLockedOrderId: null,
    appliedPromoOrderId: null,
    appliedPromo: null,
    clientOrderKey: newClientOrderKey(),
  });
}
