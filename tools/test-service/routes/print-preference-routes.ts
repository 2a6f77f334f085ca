/*
 * Keeps, for each station, whether printing is enabled, along with a version number that a change
 * must match.
 */
import { route } from '@brivel/demo';
import type { StaffRequest, StaffRoute } from '../demo-bridge';
import { Refusal } from '../refusal';

const stationOf = ({ query }: StaffRequest) => Number(query.get('stationId'));

function preferencesOf(request: StaffRequest) {
  return request.business.printPreferences.get(stationOf(request)) ?? { enabled: false, version: 0 };
}

function changePreferences(request: StaffRequest) {
  const { business, body } = request;
  const { version } = preferencesOf(request);
  // A station with nothing stored reads as version 0, so its first change must send 0 and is kept
  // as version 1. Another change that still sends 0 gets the 409.
  if (body.expectedVersion !== version)
    throw new Refusal(409, 'The printing mode was changed elsewhere. Reopen this page.');
  const changed = { enabled: body.enabled === true, version: version + 1 };
  business.printPreferences.set(stationOf(request), changed);
  return changed;
}

export const printPreferenceRoutes: readonly StaffRoute[] = [
  route('GET', 'printing/preferences', preferencesOf),
  route('PUT', 'printing/preferences', changePreferences),
];
