/*
 * Reads facts about the store out of a snapshot, which may still be null.
 */
import { isCannabisBusinessType } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import type { BootstrapSnapshot } from '@brivel/records';
import { isDineInOrderType, orderTypeReference } from '@brivel/sale-rules';

type Snapshot = BootstrapSnapshot | null;

export const storeIdOf = (snapshot: Snapshot): number | null => snapshot?.storeContext?.id ?? null;
export const menuIdOf = (snapshot: Snapshot): number | null => snapshot?.storeContext?.menuId ?? null;
/**
 * With `||`, a time zone that trims to nothing falls back too.
 */
export const timeZoneOf = (snapshot: Snapshot): string => trimmedText(snapshot?.timezone) || 'America/Denver';

/** What decides, beside the time, whether a product may go on a ticket of this order type. */
export function offerTermsOf(snapshot: Snapshot, orderTypeId: number | null) {
  // An id that the store doesn't list finds nothing, so the terms carry an undefined
  // `orderTypeId`, not the id that was asked for.
  const orderType = snapshot?.storeContext?.orderTypes.find(({ id }) => id === orderTypeId);
  const dineIn = isDineInOrderType(orderTypeReference(orderType));
  return { orderTypeId: orderType?.id, dineIn, timeZone: timeZoneOf(snapshot) };
}

export type OfferTerms = ReturnType<typeof offerTermsOf>;

export function isCannabisStore(snapshot: Snapshot): boolean {
  // The store context's type wins; the snapshot's own counts only where that is null or undefined.
  return isCannabisBusinessType(snapshot?.storeContext?.businessType ?? snapshot?.businessType);
}
