import { textOf, type UnknownRecord } from '@brivel/core/values';
import { route } from '@brivel/demo';
import type { Business } from '../business';
import type { StaffRequest, StaffRoute } from '../demo-bridge';
import { Refusal } from '../refusal';

const numberIn = ({ query }: StaffRequest, name: string) => Number(new URLSearchParams(query).get(name));

function listDevices(request: StaffRequest) {
  const stationId = numberIn(request, 'stationId');
  return [...request.business.displays.devices.values()].filter(
    (device) => device.storeId === numberIn(request, 'storeId') && (!stationId || device.stationId === stationId),
  );
}

/** For a change that has nothing to answer. */
const change =
  (work: (displays: Business['displays'], name: string, body: UnknownRecord) => void) =>
  ({ business, body }: StaffRequest, name: string) => {
    work(business.displays, name, body);
    return null;
  };

/** What the register and the settings ask about displays. */
export const displayRoutes: readonly StaffRoute[] = [
  route('POST', 'customer-display/sessions', ({ business, body }) => business.displays.publish(body)),
  route(
    'GET',
    'customer-display/sessions/active',
    (request) => request.business.displays.sessions.get(numberIn(request, 'stationId')) ?? null,
  ),
  route(
    'POST',
    'customer-display/sessions/{text}/clear',
    change((displays, id) => displays.clear(id)),
  ),
  route(
    'POST',
    'customer-display/pairing/{text}/approve',
    change((displays, code, body) => displays.approve(code, body)),
  ),
  route(
    'POST',
    'customer-display/pairing/{text}/reject',
    change((displays, code) => displays.reject(code)),
  ),
  route('GET', 'customer-display/devices', listDevices),
  route(
    'PATCH',
    'customer-display/devices/{n}',
    change((displays, id, { active }) => displays.setActive(Number(id), active === true)),
  ),
  route(
    'DELETE',
    'customer-display/devices/{n}',
    change((displays, id) => displays.remove(Number(id))),
  ),
];

/** What a display asks, without a sign-in and without an envelope. Undefined for any other request. */
export function answerDisplay(businesses: readonly Business[], method: string, address: string, body: UnknownRecord) {
  const [path = '', query] = address.split('?');
  const asked = `${method} ${path}`;
  const token = textOf(body.deviceToken ?? new URLSearchParams(query).get('deviceToken'));
  const code = /^GET customer-display\/pairing\/(\w+)\/status$/.exec(asked)?.[1];
  function displaysWhere(matches: (business: Business) => boolean) {
    const business = businesses.find(matches);
    if (!business) throw new Refusal(404, 'No business knows this display.');
    return business.displays;
  }
  const paired = () => displaysWhere(({ displays }) => displays.devices.has(token));

  if (code) return displaysWhere(({ displays }) => displays.pairings.has(code)).pairings.get(code);
  if (asked === 'POST customer-display/pairing/start')
    return { code: displaysWhere(({ tenant }) => tenant === body.tenant).startPairing() };
  if (asked === 'GET customer-display/device/session') return paired().sessionSeenBy(token);
  return asked === 'POST customer-display/device/tip' ? paired().leaveTip(body) : undefined;
}
