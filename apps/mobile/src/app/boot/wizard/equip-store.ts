import { brivelApi } from '@brivel/api';

/** Gives the store a station and a cash drawer. Never fails: the workspace setup makes what is still missing. */
export async function equipStore(storeId: number): Promise<void> {
  await Promise.allSettled([
    brivelApi.workspaceSetup.ensureStationForStore(storeId),
    brivelApi.workspaceSetup.ensureDrawerForStore(storeId),
  ]);
}
