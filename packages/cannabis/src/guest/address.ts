import { trimmedText } from '@brivel/core/values';
import type { GuestRecord, LicenseData } from '@brivel/records';

function joinPresent(parts: readonly unknown[], separator: string): string {
  return parts.map(trimmedText).filter(Boolean).join(separator);
}

export function formatScannedAddress(scanned: Partial<LicenseData>): string {
  const region = joinPresent([scanned.state, scanned.postalCode], ' ');
  const foreignCountry = scanned.country === 'USA' ? null : scanned.country;
  return joinPresent([scanned.street, scanned.street2, scanned.city, region, foreignCountry], ', ');
}

export function guestHasStoredAddress(guest: Partial<GuestRecord> | null | undefined): boolean {
  const info = guest?.userOtherInfoModel;
  return [info?.street, info?.street2, info?.city, info?.state, info?.postalCode].some((part) => trimmedText(part));
}
