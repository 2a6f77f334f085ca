import { numberOr, textOf, trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { GuestRecord } from '@brivel/records';
import { findGuest } from '../commerce/state';
import { append, route, type Route, type RouteRequest } from '../routes';
import { nextSettingsId, settingsOf } from './settings-record';

const lowerCased = (value: unknown) => textOf(value).toLowerCase();
const lastSegment = (path: string) => path.slice(path.lastIndexOf('/') + 1);

function guestPage({ state, query }: RouteRequest, pageSize: string, pageIndex: string): GuestRecord[] {
  const search = lowerCased(query.get('search'));
  const start = Number(pageIndex) * Number(pageSize);
  return state.guests
    .filter(({ firstName, lastName, mobileNumber, emailId }) =>
      [firstName, lastName, mobileNumber, emailId].map(lowerCased).join(' ').includes(search),
    )
    .slice(start, start + Number(pageSize));
}

/** By licence number or by name; all that match, or the first. */
function searchGuests({ state, path, query }: RouteRequest): GuestRecord[] | GuestRecord | null {
  const hasLicence = (guest: GuestRecord) => guest.licenceNumber === lastSegment(path);
  const hasName = (guest: GuestRecord) =>
    lowerCased(guest.firstName) === lowerCased(query.get('firstName')) &&
    lowerCased(guest.lastName) === lowerCased(query.get('lastName'));
  const found = state.guests.filter(path.includes('/license') ? hasLicence : hasName);
  return path.includes('/list') ? found : (found[0] ?? null);
}

function createGuest({ state, body }: RouteRequest): GuestRecord {
  const now = device.clock.now();
  return append(state.guests, {
    ...body,
    id: nextSettingsId(state),
    storeId: 1,
    userRole: 'CUSTOMER',
    createdDate: now,
    modifiedDate: now,
    loyaltyPoints: 0,
    hasPassword: false,
    hasPin: false,
  });
}

function oneGuest({ state, method, body }: RouteRequest, guestId: unknown): GuestRecord | null {
  const guest = findGuest(state, guestId);
  if (!guest) return null;
  if (method === 'DELETE') {
    state.guests = state.guests.filter((other) => other !== guest);
    return null;
  }
  // The id stays: one sent as text or null would make the guest impossible to find again.
  if (method === 'PUT' || method === 'PATCH') {
    Object.assign(guest, body, { id: guest.id, modifiedDate: device.clock.now() });
  }
  return guest;
}

function setOnlineOrderingBan({ state, body }: RouteRequest): GuestRecord {
  const guest = findGuest(state, body.customerUserId);
  if (!guest) throw new Error('There is no such guest.');
  return Object.assign(guest, {
    onlineOrderingBanned: body.ban === true,
    onlineOrderingBannedReason: trimmedText(body.reason) || null,
  });
}

function checkIn({ state, body }: RouteRequest) {
  const now = device.clock.now();
  const userId = numberOr(body.userId ?? body.id, 0);
  return append(settingsOf(state).checkIns, {
    ...body,
    id: nextSettingsId(state),
    userId,
    userModel: findGuest(state, userId),
    storeId: 1,
    checkInTime: now,
    createdDate: now,
  });
}

/** `rest` is "out/" and a guest's id, or a check-in's id with its new table, if any, after it. */
function changeCheckIn({ state, method }: RouteRequest, rest: string) {
  const settings = settingsOf(state);
  const [first, second] = rest.split('/');
  if (first === 'out') {
    settings.checkIns = settings.checkIns.filter(({ userId }) => userId !== numberOr(second, 0));
    return null;
  }
  const found = settings.checkIns.find(({ id }) => id === Number(first));
  if (method === 'DELETE') {
    settings.checkIns = settings.checkIns.filter((other) => other !== found);
    return null;
  }
  return found ? Object.assign(found, { tableNumber: second ?? null }) : null;
}

export const guestRoutes: readonly Route[] = [
  route('ANY', 'user/customer/count', ({ state }) => state.guests.length),
  route('GET', 'user/customer/{n}/{n}', guestPage),
  route(
    'ANY',
    'user/mobileNumber/*',
    ({ state, path }) => state.guests.find((guest) => textOf(guest.mobileNumber) === lastSegment(path)) ?? null,
  ),
  route('ANY', 'user/customer/search/*', searchGuests),
  route('POST', 'user/(customer|create)', createGuest),
  route('POST', 'user/customer/online-ordering-ban', setOnlineOrderingBan),
  route('ANY', 'user(/customer)?/{n}', (request, _area, id) => oneGuest(request, id)),
  route('ANY', 'user/update', (request) => oneGuest(request, request.body.id)),

  route('ANY', 'user/check-in/count', ({ state }) => settingsOf(state).checkIns.length),
  route('GET', 'user/check-in', ({ state }) => settingsOf(state).checkIns),
  route('ANY', 'user/check-in', checkIn),
  route('ANY', 'user/check-in/*', changeCheckIn),
];
