// No caller in the app.
import { joinFilled, trimmedText } from '@brivel/core/values';
import type { GuestRecord, LicenseData } from '@brivel/records';

export function formatScannedAddress(scanned: Partial<LicenseData>): string {
  const region = joinFilled([scanned.state, scanned.postalCode], ' ');
  const foreignCountry = scanned.country === 'USA' ? null : scanned.country;
  return joinFilled([scanned.street, scanned.street2, scanned.city, region, foreignCountry], ', ');
}

export function guestHasStoredAddress(guest: Partial<GuestRecord> | null | undefined): boolean {
  const info = guest?.userOtherInfoModel;
  return [info?.street, info?.street2, info?.city, info?.state, info?.postalCode].some((part) => trimmedText(part));
}
