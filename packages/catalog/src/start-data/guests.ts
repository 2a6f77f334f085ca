import { withoutAbsent } from '@brivel/core/values';
import type { GuestRecord, PosGuest } from '@brivel/records';

export function mapGuest(guest?: GuestRecord | null): PosGuest | null {
  if (!guest) return null;
  return withoutAbsent({
    id: Number(guest.id),
    displayName: `${guest.firstName ?? ''} ${guest.lastName ?? ''}`.trim() || `Guest ${guest.id}`,
    phoneNumber: guest.mobileNumber,
    email: guest.emailId,
    loyaltyPoints: guest.loyaltyPoints ?? null,
    rawGuest: guest,
  });
}

export function mapGuests(guests?: readonly (GuestRecord | null | undefined)[] | null): PosGuest[] {
  return (guests ?? []).flatMap((guest) => mapGuest(guest) ?? []);
}
