/*
 * Offers the calls for finding, paging, saving and deleting guests. Every create and update passes
 * its body through the same name normaliser first, so names arrive in one form whichever method a
 * caller picks. All calls, reads included, share the staff-wait options. A second set of save and
 * delete methods does the same work by other paths.
 */
import type { GuestRecord } from '@brivel/records';
import type { ApiClient } from '../../client';
import { andParameter, encoded, Endpoint, path, withQuery, type Id } from '../../paths';
import { operations, serviceCalls, STAFF_WAITS } from '../support';
import { normalizePersonNameFields } from './person-name';

export interface GuestPageQuery {
  readonly pageSize: number;
  /** 0 for the first page. */
  readonly pageIndex: number;
  readonly search?: string | null;
  readonly storeId?: Id | null;
  /** "needs-details", "ready" or "all". */
  readonly profileStatus?: string | null;
}

export function createGuestsDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'guests', ...STAFF_WAITS });
  // Defined outside the table because it is offered under two names there.
  const fetchGuestById = (guestId: Id, storeId?: Id | null) =>
    api.get<GuestRecord>(withQuery(Endpoint.USER_CUSTOMER_BY_ID(guestId), { storeId }));

  return operations({
    fetchGuestsByPage: (query: GuestPageQuery) => api.get<GuestRecord[]>(guestPagePath(query)),
    fetchGuestById,
    fetchCustomerById: fetchGuestById,
    fetchGuestByMobileNumber: (mobile: string, storeId?: Id | null) =>
      api.get<GuestRecord>(withQuery(Endpoint.USER_CUSTOMER_BY_MOBILE(mobile), { storeId })),
    createGuest: (guest: Partial<GuestRecord>) =>
      api.post<GuestRecord>(Endpoint.USER_CUSTOMER_CREATE, normalizePersonNameFields(guest)),
    // The id goes in the path here, while `updateGuestWebCompat` relies on the one inside the
    // record.
    updateGuest: (guestId: Id, guest: Partial<GuestRecord>) =>
      api.put(Endpoint.USER_CUSTOMER_UPDATE(guestId), normalizePersonNameFields(guest)),
    deleteGuest: (guestId: Id) => api.delete(Endpoint.USER_CUSTOMER_DELETE(guestId)),

    // The same three by the paths that the web app uses.
    createGuestWebCompat: (guest: Partial<GuestRecord>, idempotencyKey?: string) =>
      api.post<GuestRecord>('user/create', normalizePersonNameFields(guest), { idempotencyKey }),
    updateGuestWebCompat: (guest: GuestRecord) => api.put('user/update', normalizePersonNameFields(guest)),
    deleteGuestWebCompat: (guestId: Id) => api.delete(path`user/${guestId}`),
  });
}

/**
 * The search parameter is present even when empty, and the order is fixed. The store goes through
 * `andParameter`, since a plain truth test would lose store 0; the status uses just such a test,
 * so an empty one is dropped.
 */
function guestPagePath({ pageSize, pageIndex, search, storeId, profileStatus }: GuestPageQuery): string {
  return (
    Endpoint.USER_CUSTOMER_PAGE(pageSize, pageIndex) +
    path`?search=${encoded(search ?? '')}&orderBy=firstName&order=asc` +
    andParameter('storeId', storeId) +
    (profileStatus ? `&profileStatus=${encodeURIComponent(profileStatus)}` : '')
  );
}
