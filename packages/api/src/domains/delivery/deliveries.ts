/*
 * Offers the calls behind a store's delivery board: uncached reads of its overview, drivers and
 * tips, and a write that assigns an order under its own mutation name.
 */
import type { ApiClient } from '../../client';
import { Endpoint, type Id } from '../../paths';
import { mutation, NO_CACHE, operations, type RequestBody, serviceCalls } from '../support';

/** The board of the store's own deliveries. */
export function createDeliveriesDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'orders' });
  return operations({
    overview: (storeId: Id) => api.get(Endpoint.DELIVERY_ADMIN_OVERVIEW(storeId), NO_CACHE),
    // Lists offline drivers too unless the caller asks otherwise.
    drivers: (storeId: Id, onlineOnly = false) =>
      api.get(Endpoint.DELIVERY_ADMIN_DRIVERS(storeId, onlineOnly), NO_CACHE),
    assign: (orderId: Id, assignment: RequestBody) =>
      api.put(Endpoint.DELIVERY_ADMIN_ASSIGNMENT(orderId), assignment, mutation('updateDeliveryAssignment')),
    tips: (storeId: Id) => api.get(Endpoint.DELIVERY_ADMIN_TIPS(storeId), NO_CACHE),
  });
}
