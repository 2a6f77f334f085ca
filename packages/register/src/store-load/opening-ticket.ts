import { orderContextRepository } from '@brivel/catalog';
import { authStore } from '@brivel/core';
import { isPositiveId } from '@brivel/core/values';
import { offlineOrderQueue, offlinePaymentOf } from '@brivel/offline';
import type { BootstrapSnapshot, PosCategory, RestaurantPosTicket } from '@brivel/records';
import { draftFieldsOf, loadRestaurantPosDraft, type RestaurantPosDraftFields } from '../draft/stored-draft';
import { isCannabisStore, storeIdOf } from '../state/store-facts';
import { checkoutFormFor, createTicketFromSnapshot, type TicketPatch } from '../ticket';

async function withCheckoutForm(snapshot: BootstrapSnapshot, ticket: RestaurantPosTicket) {
  const orderTypeId = ticket.selectedOrderTypeId;
  // The register opens without them; choosing the order type again reads them anew.
  const fields =
    orderTypeId === null ? [] : await orderContextRepository.getCheckoutFields(orderTypeId).catch(() => []);
  return { ...ticket, ...checkoutFormFor(snapshot, ticket, fields) };
}

export function freshTicketFor(snapshot: BootstrapSnapshot): Promise<RestaurantPosTicket> {
  return withCheckoutForm(snapshot, createTicketFromSnapshot(snapshot));
}

/** The app may have been killed between taking the money, or saving the ticket offline, and removing the draft. */
async function hasEndedOnDevice(clientOrderKey: string): Promise<boolean> {
  try {
    return (await offlinePaymentOf(clientOrderKey)) === 'taken' || (await offlineOrderQueue.hasTicket(clientOrderKey));
  } catch {
    // An open ticket must not be lost over storage that can't be read. An ended one keeps its key, and so its order.
    return false;
  }
}

async function unlessEnded(draft: RestaurantPosDraftFields | null): Promise<RestaurantPosDraftFields | null> {
  return draft && !(await hasEndedOnDevice(draft.clientOrderKey)) ? draft : null;
}

/** For a reload. The stored draft is a moment behind the ticket, or far behind where storage fails. */
export function openDraftOf(ticket: RestaurantPosTicket): Promise<RestaurantPosDraftFields | null> {
  // Guest, table and form are often chosen before the first item. A finished sale's order is not the next one's.
  const isFinished = ticket.checkoutStatus === 'completed';
  return unlessEnded({ ...draftFieldsOf(ticket), ...(isFinished && { latestOrderId: null }) });
}

/**
 * The reward and the discount's approval, which no stored draft holds. A reload changes neither guest nor cart, and
 * comes by itself at midnight: without them the guest would pay more than was agreed.
 */
export function grantsOn(ticket: RestaurantPosTicket): TicketPatch {
  return {
    loyaltyRedemption: ticket.loyaltyRedemption,
    rewardedCart: ticket.rewardedCart,
    discountType: ticket.discountType,
    discountRateBps: ticket.discountRateBps,
    discountFingerprint: ticket.discountFingerprint,
    discountSubtotalCents: ticket.discountSubtotalCents,
    discountAuthorizationId: ticket.discountAuthorizationId,
    discountAuthorizationToken: ticket.discountAuthorizationToken,
    discountAuthorizationExpiresAt: ticket.discountAuthorizationExpiresAt,
    managerOverrideId: ticket.managerOverrideId,
    managerOverrideToken: ticket.managerOverrideToken,
    // Of a coupon or reward that was lost. Any other error ends with the reload.
    checkoutError: ticket.checkoutStatus === 'idle' ? ticket.checkoutError : null,
  };
}

export async function readOpenDraft(snapshot: BootstrapSnapshot): Promise<RestaurantPosDraftFields | null> {
  const { tenantSlug } = authStore.getState();
  const storeId = storeIdOf(snapshot);
  return unlessEnded(tenantSlug && storeId !== null ? await loadRestaurantPosDraft(tenantSlug, storeId) : null);
}

/** On a category that has no tab any more, the shelf would be empty. Otherwise the very same record comes back. */
export function onKnownTab<Page extends Pick<RestaurantPosTicket, 'activeCategoryId' | 'pageIndex'>>(
  categories: readonly PosCategory[],
  page: Page,
): Page {
  const { activeCategoryId } = page;
  const isGone = isPositiveId(activeCategoryId) && !categories.some(({ id }) => id === activeCategoryId);
  return isGone ? { ...page, activeCategoryId: categories[0]?.id ?? null, pageIndex: 0 } : page;
}

export async function restoreDraft(
  snapshot: BootstrapSnapshot,
  fresh: RestaurantPosTicket,
  draft: RestaurantPosDraftFields,
): Promise<RestaurantPosTicket> {
  const { activeCategoryId, pageIndex } = onKnownTab(snapshot.categories, draft);
  const restored: RestaurantPosTicket = {
    ...fresh,
    cart: draft.cart,
    cartDiscount: draft.cartDiscount ?? null,
    appliedPromoOrderId: draft.appliedPromoOrderId ?? null,
    appliedPromo: draft.appliedPromo ?? null,
    taxExempt: draft.taxExempt === true,
    latestOrderId: isPositiveId(draft.latestOrderId) ? draft.latestOrderId : null,
    paymentTried: draft.paymentTried === true,
    rldCheckoutLockedOrderId: isCannabisStore(snapshot) ? draft.rldCheckoutLockedOrderId : null,
    clientOrderKey: draft.clientOrderKey || fresh.clientOrderKey,
    activeCategoryId,
    pageIndex,
    searchQuery: draft.searchQuery,
    guestSearchQuery: draft.guestSearchQuery,
    selectedTipPercent: draft.selectedTipPercent,
    customerTip: draft.customerTip ?? null,
    serviceMode: draft.serviceMode,
    selectedTableId: draft.selectedTableId,
    selectedGuest: draft.selectedGuest,
    anonymousGuest: draft.anonymousGuest === true,
    cannabisSaleMode: draft.cannabisSaleMode ?? 'ADULT_USE',
    cannabisRoomType: draft.cannabisRoomType ?? 'retail',
    selectedPaymentCapabilityId: draft.selectedPaymentCapabilityId ?? fresh.selectedPaymentCapabilityId,
    selectedOrderTypeId: draft.selectedOrderTypeId ?? fresh.selectedOrderTypeId,
    checkoutFieldValues: { ...fresh.checkoutFieldValues, ...draft.checkoutFieldValues },
  };
  return restored.selectedOrderTypeId === fresh.selectedOrderTypeId ? restored : withCheckoutForm(snapshot, restored);
}
