import type { GuestRecord } from '@brivel/records';
import { encoded, type Id, path, withQuery } from '../../paths';
import { type LookupOptions, operations, type ServiceCalls, whenNotFound, withDeadline } from '../support';

/** A guest is waiting at the counter with their ID in hand, so a lookup gives up early. */
export const SCAN_LOOKUP_TIMEOUT_MS = 7000;

export interface GuestIdentityQuery {
  readonly firstName: string;
  readonly lastName: string;
  readonly dateOfBirthMs: number;
  readonly storeId?: Id | null;
}

export function guestLookupOperations(api: ServiceCalls) {
  return operations({
    searchGuestByLicense: (licenseNumber: string, storeId?: Id | null, options?: LookupOptions) =>
      withDeadline(SCAN_LOOKUP_TIMEOUT_MS, options, (timed) =>
        api.get<GuestRecord | null | undefined>(oneGuestPath(licenseNumber, storeId), timed()),
      ),

    /** An older service knows only the lookup of one guest. */
    searchGuestsByLicense: (licenseNumber: string, storeId?: Id | null, options?: LookupOptions) =>
      withDeadline(SCAN_LOOKUP_TIMEOUT_MS, options, (timed) =>
        whenNotFound(api.get<GuestRecord[]>(guestListPath(licenseNumber, storeId), timed()), async () => {
          const lookup = api.get<GuestRecord | null | undefined>(oneGuestPath(licenseNumber, storeId), timed());
          const guest = await whenNotFound(lookup, () => null);
          return guest ? [guest] : [];
        }),
      ),

    searchGuestIdentityList: (query: GuestIdentityQuery, options?: LookupOptions) =>
      withDeadline(SCAN_LOOKUP_TIMEOUT_MS, options, (timed) => api.get<GuestRecord[]>(identityPath(query), timed())),
  });
}

function oneGuestPath(licenseNumber: string, storeId: Id | null | undefined): string {
  return withQuery(path`user/customer/search/license/${encoded(licenseNumber)}`, { storeId });
}

function guestListPath(licenseNumber: string, storeId: Id | null | undefined): string {
  return withQuery(path`user/customer/search/license/list/${encoded(licenseNumber)}`, { storeId });
}

function identityPath({ firstName, lastName, dateOfBirthMs, storeId }: GuestIdentityQuery): string {
  return (
    path`user/customer/search/identity/list?firstName=${encoded(firstName)}&lastName=${encoded(lastName)}` +
    `&dateOfBirth=${dateOfBirthMs}&dateOfBirthUnit=MILLIS` +
    (storeId == null ? '' : `&storeId=${encodeURIComponent(storeId)}`)
  );
}
