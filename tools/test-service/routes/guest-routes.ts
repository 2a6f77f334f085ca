import { asList, trimmedText } from '@brivel/core/values';
import { route } from '@brivel/demo';
import type { GuestRecord } from '@brivel/records';
import { askDemo, type StaffRequest, type StaffRoute } from '../demo-bridge';

const isNamed = ({ firstName, lastName }: Partial<GuestRecord>) =>
  Boolean(trimmedText(firstName) && trimmedText(lastName));

/** The demo searches; which profiles are finished is the service's own matter. */
function guestPage(request: StaffRequest): unknown[] {
  const status = request.query.get('profileStatus') ?? 'all';
  const guests = request.state.guests.filter((guest) => status === 'all' || isNamed(guest) === (status === 'ready'));
  return asList(askDemo({ ...request, state: { ...request.state, guests } }));
}

export const guestRoutes: readonly StaffRoute[] = [route('GET', 'user/customer/{n}/{n}', guestPage)];
