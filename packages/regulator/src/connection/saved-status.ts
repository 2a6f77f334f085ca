import { brivelApi } from '@brivel/api';
import type { RldTransitionStatus } from '@brivel/records';
import { RLD_PRODUCTION_CONNECTION_COPY as COPY } from '@brivel/sale-rules';

/** An empty answer fails: taken for a status, it would show a connected store as one that has to connect. */
export async function fetchSavedStatus(storeId: number): Promise<RldTransitionStatus> {
  const status: RldTransitionStatus | undefined = await brivelApi.cannabisCompliance.transitionStatus(storeId);
  if (!status) throw new Error(COPY.connectionStatusError);
  return status;
}
