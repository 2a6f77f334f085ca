import { cashierApi, httpClient, readGuestOrders, type GuestOrderSummary } from '@brivel/api';
import { isRecord, trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { GuestRecord } from '@brivel/records';

/** An empty reply is a failure: taken for a guest, it would be saved over the real one. */
export async function fetchGuest(guestId: number): Promise<GuestRecord> {
  const guest = await cashierApi.guests.getById(guestId);
  if (!isRecord(guest) || guest.id == null) throw new Error('Could not load guest details.');
  return guest;
}

export async function fetchGuestOrders(guestId: number): Promise<GuestOrderSummary[]> {
  return readGuestOrders(await httpClient.get(`order/customer/${encodeURIComponent(guestId)}`));
}

/** Null when the settings name none or can't be read; no screen waits for them. */
export async function fetchBusinessType(): Promise<string | null> {
  const settings = await cashierApi.accountSettings.getBasicInfo().catch(() => null);
  return settings?.businessType || null;
}

export const isCannabisType = (businessType: string | null | undefined) => businessType?.toLowerCase() === 'cannabis';

export function joinFilled(parts: readonly unknown[], separator: string): string {
  return parts.map(trimmedText).filter(Boolean).join(separator);
}

/** Empty for a guest without a name. */
export function guestNameOf(guest: GuestRecord | null): string {
  return joinFilled([guest?.firstName, guest?.lastName], ' ');
}

export async function confirmGuestDeletion(title: string): Promise<boolean> {
  const answer = await device.dialogs.show({
    title,
    message: 'Delete this guest profile?',
    buttons: [
      { text: 'Cancel', answer: 'keep', style: 'cancel' },
      { text: 'Delete', answer: 'delete', style: 'destructive' },
    ],
    dismissAnswer: 'keep',
  });
  return answer === 'delete';
}
