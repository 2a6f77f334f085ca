import { isFiniteNumber } from '@brivel/core/values';
import { route } from '@brivel/demo';
import { addFixture, addStore, type Business, type Fixture } from '../business';
import type { StaffRequest, StaffRoute } from '../demo-bridge';

const TILL_EVENT_TYPES: Readonly<Record<string, string>> = {
  open: 'OPEN',
  close: 'CLOSE',
  'mid-shift': 'MID_SHIFT_COUNT',
};

function fixture(business: Business, list: 'stores' | 'stations' | 'drawers', id: unknown): Fixture {
  const found = business[list].find((candidate) => candidate.id === Number(id));
  if (!found) throw new Error(`None of the ${list} has the id ${Number(id)}.`);
  return found;
}

const ofStore = (list: readonly Fixture[], id: string) => list.filter(({ storeId }) => storeId === Number(id));

function stationRecord({ drawers }: Business, station: Fixture) {
  const drawer = drawers.find(({ id }) => id === station.drawerId);
  return {
    ...station,
    drawerId: drawer?.id ?? null,
    drawerName: drawer?.name ?? null,
    drawerStatus: drawer?.status ?? null,
  };
}

function changeStation(business: Business, id: unknown, changes: object) {
  return stationRecord(business, Object.assign(fixture(business, 'stations', id), changes));
}

function recordTillEvent({ business, user, body }: StaffRequest, drawerId: string, action: string): Fixture {
  const drawer = fixture(business, 'drawers', drawerId);
  const isCount = action !== 'events';
  const amount = body.amount ?? body.totalAmount;
  if (isCount && !(isFiniteNumber(amount) && amount >= 0)) throw new Error('Enter the counted amount.');

  const event = {
    id: business.tillEvents.length + 1,
    drawerId: drawer.id,
    storeId: drawer.storeId,
    eventType: TILL_EVENT_TYPES[action] ?? body.eventType,
    amount,
    cashierId: user.id,
    cashierName: `${user.firstName} ${user.lastName}`,
    createdAt: Date.now(),
    notes: body.notes,
  };
  business.tillEvents.unshift(event);
  if (!isCount) return event;

  drawer.currentBalance = amount;
  if (action === 'open')
    Object.assign(drawer, { status: 'OPEN', lastOpenedBy: user.id, lastOpenedAt: event.createdAt });
  if (action === 'close') drawer.status = 'CLOSED';
  return drawer;
}

/** Stores, stations and drawers. The demo has one of each and keeps few of their changes. */
export const storeRoutes: readonly StaffRoute[] = [
  route('GET', 'store', ({ business }) => business.stores),
  route('POST', 'store', ({ business, body }) => addStore(business, body)),
  route('GET', 'store/{n}', ({ business }, id) => fixture(business, 'stores', id)),
  route('PUT', 'store/{n}', ({ business, body }, id) => Object.assign(fixture(business, 'stores', id), body)),

  route('GET', 'station', ({ business }) => business.stations.map((station) => stationRecord(business, station))),
  route('GET', 'station/store/{n}', ({ business }, id) =>
    ofStore(business.stations, id).map((station) => stationRecord(business, station)),
  ),
  route('GET', 'station/{n}(/device/{text})?', ({ business }, id) =>
    stationRecord(business, fixture(business, 'stations', id)),
  ),
  route('POST', 'station', ({ business, body }) => stationRecord(business, addFixture(business.stations, body))),
  route('PUT', 'station', ({ business, body }) => changeStation(business, body.id, body)),
  route('PATCH', 'station/{n}/drawer/{n}', ({ business }, id, drawerId) =>
    changeStation(business, id, { drawerId: fixture(business, 'drawers', drawerId).id }),
  ),
  route('DELETE', 'station/{n}/drawer', ({ business }, id) => changeStation(business, id, { drawerId: null })),

  route('GET', 'cash-drawer', ({ business }) => business.drawers),
  route('GET', 'cash-drawer/store/{n}', ({ business }, id) => ofStore(business.drawers, id)),
  route('GET', 'cash-drawer/{n}', ({ business }, id) => fixture(business, 'drawers', id)),
  route('POST', 'cash-drawer', ({ business, body }) => addFixture(business.drawers, body)),
  route('PUT', 'cash-drawer', ({ business, body }) => Object.assign(fixture(business, 'drawers', body.id), body)),
  route('POST', 'cash-drawer/{n}/(open|close|mid-shift|events)', recordTillEvent),
  route('GET', 'cash-drawer/{n}/history', ({ business }, id) =>
    business.tillEvents.filter(({ drawerId }) => drawerId === Number(id)),
  ),
];
