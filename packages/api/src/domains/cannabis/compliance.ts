import type { ApiClient } from '../../client';
import { serviceCalls } from '../support';
import { inventoryOperations } from './inventory';
import { saleOperations } from './sales';
import { storeSetupOperations } from './store-setup';

/** The service's way to the state regulator. */
export function createCannabisComplianceDomain(client: ApiClient) {
  // No option is common to all calls: each names its whole set.
  const api = serviceCalls(client, {});
  return { ...storeSetupOperations(api), ...inventoryOperations(api), ...saleOperations(api) };
}

export type CannabisComplianceDomain = ReturnType<typeof createCannabisComplianceDomain>;
