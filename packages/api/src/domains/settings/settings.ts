import type { ApiClient } from '../../client';
import { serviceCalls } from '../support';
import { cashDrawerOperations } from './cash-drawers';
import { configurationOperations } from './configuration';
import { frontDeskOperations } from './front-desk';
import { fulfilmentOperations } from './fulfilment';
import { guestLookupOperations } from './guest-lookup';
import { stationHardwareOperations } from './station-hardware';

/** The store's and the station's settings, and the register's lookups that are kept for as long as they are. */
export function createSettingsDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'settings' });
  return {
    ...configurationOperations(api),
    ...cashDrawerOperations(api),
    ...fulfilmentOperations(api),
    ...stationHardwareOperations(api),
    ...frontDeskOperations(api),
    ...guestLookupOperations(api),
  };
}

export type SettingsDomain = ReturnType<typeof createSettingsDomain>;
