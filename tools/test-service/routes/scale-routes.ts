import { isPositiveId, trimmedText } from '@brivel/core/values';
import { route } from '@brivel/demo';
import type { Business } from '../business';
import type { StaffRequest, StaffRoute } from '../demo-bridge';

function stationOf({ stations }: Business, id: string) {
  const station = stations.find((candidate) => candidate.id === Number(id));
  if (!station) throw new Error(`None of the stations has the id ${id}.`);
  return station;
}

function scaleRecord({ business }: StaffRequest, id: string) {
  const { id: stationId, storeId } = stationOf(business, id);
  const scale = business.scales.get(stationId);
  return { ...scale, configured: scale !== undefined, storeId, stationId };
}

function saveScale(request: StaffRequest, id: string) {
  const { name, host, port, model, lockMode } = request.body;
  if (!trimmedText(host) || !isPositiveId(port)) throw new Error('A scale needs a host and a port.');
  request.business.scales.set(stationOf(request.business, id).id, { name, host, port, model, lockMode });
  return scaleRecord(request, id);
}

/** Each register's network scale. The demo keeps none. */
export const scaleRoutes: readonly StaffRoute[] = [
  route('GET', 'scale/station/{n}', scaleRecord),
  route('PUT', 'scale/station/{n}', saveScale),
  route('DELETE', 'scale/station/{n}', ({ business }, id) => {
    business.scales.delete(stationOf(business, id).id);
    return null;
  }),
];
