import type { UnknownRecord } from '@brivel/core/values';
import type { ApiClient } from '../../client';
import { Endpoint } from '../../paths';
import { createdId, firstWithId, mutation, NO_CACHE, operations, serviceCalls } from '../support';
import type { DrawerRecord, StationRecord } from '../workspace/workspace.types';

interface Fixture<Fields> {
  readonly listPath: string;
  readonly createPath: string;
  readonly mutationName: string;
  readonly defaults: Fields;
  readonly missingIdMessage: string;
}

/** A register can't open before its store has a station and a cash drawer. */
export function createWorkspaceSetupDomain(client: ApiClient) {
  const workspace = serviceCalls(client, { domain: 'workspace' });

  async function firstOrCreated<Fields extends UnknownRecord>(
    fixture: Fixture<Fields>,
  ): Promise<Fields & { id: number }> {
    const api = workspace.forThisSignIn();
    // A failed read says nothing, and a store that has one would get another.
    const existing = firstWithId(await api.get<Fields[]>(fixture.listPath));
    if (existing) return existing;

    const id = createdId(await api.post(fixture.createPath, fixture.defaults, mutation(fixture.mutationName)));
    if (id !== null) return { ...fixture.defaults, id };

    const created = firstWithId(await api.get<Fields[]>(fixture.listPath, NO_CACHE));
    if (!created) throw new Error(fixture.missingIdMessage);
    return created;
  }

  return operations({
    ensureStationForStore: (storeId: number, stationName = 'station1'): Promise<StationRecord> =>
      firstOrCreated({
        listPath: Endpoint.STATION_BY_STORE(storeId),
        createPath: 'station',
        mutationName: 'createStation',
        defaults: { storeId, stationName },
        missingIdMessage: 'Station was created, but no station id was returned.',
      }),
    ensureDrawerForStore: (storeId: number): Promise<DrawerRecord> =>
      firstOrCreated({
        listPath: Endpoint.CASH_DRAWER_BY_STORE(storeId),
        createPath: Endpoint.CASH_DRAWER_UPSERT,
        mutationName: 'createDrawer',
        defaults: {
          storeId,
          name: 'Drawer 1',
          location: 'Main register',
          status: 'CLOSED',
          initialCash: 0,
          currentBalance: 0,
        },
        missingIdMessage: 'Cash drawer was created, but no drawer id was returned.',
      }),
  });
}
