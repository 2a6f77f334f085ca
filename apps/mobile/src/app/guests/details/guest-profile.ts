import { joinFilled, textOf } from '@brivel/core/values';
import { getGuestOtherInfo, guestCreationSourceLabel, utcMsToDateInput } from '@brivel/guests';
import type { GuestRecord } from '@brivel/records';
import { guestNameOf } from '../guest-book';

export type Detail = readonly [label: string, value: string | null | undefined];

export interface ProfileSection {
  readonly title: string;
  readonly details: readonly Detail[];
}

export function displayNameOf(guest: GuestRecord | null): string {
  return guest ? guestNameOf(guest) || `Guest ${guest.id}` : 'Guest';
}

/** A dispensary's. One that was stored empty stays empty. */
export function customerTypeOf(guest: GuestRecord | null): string {
  return getGuestOtherInfo(guest).customerType ?? 'Recreational';
}

export function onlineOrderingStatus(guest: GuestRecord | null): string {
  return guest?.onlineOrderingBanned
    ? joinFilled(['Banned', guest.onlineOrderingBannedReason], ' - ')
    : 'Customer may order through online ordering.';
}

function originDetails(guest: GuestRecord | null): Detail[] {
  const details: Detail[] = [
    ['Created through', guestCreationSourceLabel(guest?.creationSource)],
    ['Signup completed through', guestCreationSourceLabel(guest?.signupSource)],
  ];
  if (guest?.signupCompletedAt) details.push(['Signup completed', new Date(guest.signupCompletedAt).toLocaleString()]);
  return details;
}

function cannabisDetails(guest: GuestRecord | null): Detail[] {
  const other = getGuestOtherInfo(guest);
  const details: Detail[] = [
    ['Customer type', customerTypeOf(guest)],
    ['Address', joinFilled([other.street, other.city, other.state, other.postalCode], ', ')],
    ['Driver license', guest?.licenceNumber],
  ];
  if (other.customerType !== 'Medical') return details;
  return [
    ...details,
    ['MMJ State ID', other.mmjStateIDNumber],
    ['MMJ expiration', utcMsToDateInput(other.mmjStateIDExpDate)],
    ['Medical limit', textOf(other.card_limit)],
  ];
}

export function profileSections(guest: GuestRecord | null, isCannabis: boolean): ProfileSection[] {
  const sections: ProfileSection[] = [
    {
      title: 'Personal Information',
      details: [
        ['First name', guest?.firstName],
        ['Last name', guest?.lastName],
        ['Date of birth', utcMsToDateInput(guest?.dateOfBirth, guest?.dateOfBirthUnit)],
      ],
    },
    { title: 'Account origin', details: originDetails(guest) },
    {
      title: 'Contact',
      details: [
        ['Mobile', guest?.mobileNumber],
        ['Email', guest?.emailId],
        ['Alternate phone', getGuestOtherInfo(guest).phoneNumber],
      ],
    },
  ];
  return isCannabis ? [...sections, { title: 'Cannabis Profile', details: cannabisDetails(guest) }] : sections;
}
