import { cashierApi, hasHttpStatus, httpClient, readGuestOrders, type GuestOrderSummary } from '@brivel/api';
import { forgetGuest, listReply } from '@brivel/catalog';
import { askToConfirm, captureOfflineOwner } from '@brivel/core';
import { asRecord, joinFilled, trimmedText } from '@brivel/core/values';
import { createListeners, device } from '@brivel/device';
import type { GuestRecord } from '@brivel/records';

/** Tell the screens beneath a form or a profile what became of the guest there. Back in view, they don't load again. */
export const savedGuests = createListeners<GuestRecord>();
export const deletedGuests = createListeners<number>();

export const isGuest = (row: unknown): row is GuestRecord => asRecord(row).id != null;

/** An empty reply is a failure: taken for a guest, it would be saved over the real one. */
export async function fetchGuest(guestId: number): Promise<GuestRecord> {
  const guest = await cashierApi.guests.getById(guestId);
  if (!isGuest(guest)) throw new Error('Could not load guest details.');
  return guest;
}

export async function fetchGuestOrders(guestId: number): Promise<GuestOrderSummary[]> {
  const reply = await httpClient.get(`order/customer/${encodeURIComponent(guestId)}`);
  return readGuestOrders(listReply(reply, 'The orders could not be loaded.'));
}

/** Null when the settings name none or can't be read; no screen waits for them. */
export async function fetchBusinessType(): Promise<string | null> {
  const settings = await cashierApi.accountSettings.getBasicInfo().catch(() => null);
  return trimmedText(settings?.businessType) || null;
}

/** Empty for a guest without a name. */
export function guestNameOf(guest: GuestRecord | null): string {
  return joinFilled([guest?.firstName, guest?.lastName], ' ');
}

/** One whom the service no longer has is gone as well: the answer to an earlier try may have been lost. */
export async function deleteGuest(guestId: number): Promise<void> {
  const owner = captureOfflineOwner();
  await cashierApi.guestCrud.delete(guestId).catch((error: unknown) => {
    if (!hasHttpStatus(error, 404)) throw error;
  });
  deletedGuests.emit(guestId);
  // They are gone, whatever becomes of the device's copy.
  forgetGuest(guestId, owner).catch((error: unknown) => device.log.warn('A deleted guest is still kept here.', error));
}

export function confirmGuestDeletion(title: string): Promise<boolean> {
  return askToConfirm({
    title,
    message: 'Delete this guest profile?',
    confirm: 'Delete',
    destructive: true,
  });
}
