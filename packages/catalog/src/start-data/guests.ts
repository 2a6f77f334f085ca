import { statedNumber, withoutAbsent } from '@brivel/core/values';
import type { GuestRecord, PosGuest } from '@brivel/records';

/** Null also for a reply without an id, such as `{ message: 'No guest found' }`. */
export function mapGuest(guest?: GuestRecord | null): PosGuest | null {
  const id = statedNumber(guest?.id);
  if (!guest || id === null) return null;
  return withoutAbsent({
    id,
    displayName: `${guest.firstName ?? ''} ${guest.lastName ?? ''}`.trim() || `Guest ${guest.id}`,
    phoneNumber: guest.mobileNumber,
    email: guest.emailId,
    loyaltyPoints: guest.loyaltyPoints ?? null,
    rawGuest: guest,
  });
}

export function mapGuests(guests?: readonly (GuestRecord | null | undefined)[] | null): PosGuest[] {
  if (guests != null && !Array.isArray(guests)) throw new Error('The guests could not be loaded.');
  return (guests ?? []).flatMap((guest) => mapGuest(guest) ?? []);
}
