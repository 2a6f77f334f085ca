/*
 * Builds the calls that ask whether a store is ready to open and that set up or test its
 * equipment. The one read skips the cache, so it asks the service afresh, and each write adds its
 * own mutation name to the shared domain default.
 */
import type { ApiClient } from '../client';
import { type Id, withQuery } from '../paths';
import { mutation, NO_CACHE, operations, type RequestBody, serviceCalls } from './support';

export function createStoreLaunchDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'settings' });

  return operations({
    fetchReadiness(storeId?: Id | null, stationId?: Id | null, channel?: string | null, deviceId?: string | null) {
      // Empty text and undefined both become null for the channel and the device, while the two
      // ids go on just as the caller gave them.
      const parameters = { storeId, stationId, channel: channel || null, deviceId: deviceId || null };
      return api.get(withQuery('store-launch/readiness', parameters), NO_CACHE);
    },
    ensureDefaults: (request: RequestBody) =>
      api.post('store-launch/defaults', request, mutation('storeLaunchDefaults')),
    registerCardReader: (request: RequestBody) =>
      api.post('store-launch/card-reader', request, mutation('storeLaunchCardReader')),
    testReceiptPrinter: (request: RequestBody) =>
      api.post('store-launch/receipt-printer/test', request, mutation('storeLaunchReceiptPrinterTest')),
    testCashDrawer: (request: RequestBody) =>
      api.post('store-launch/cash-drawer/test', request, mutation('storeLaunchCashDrawerTest')),
  });
}
