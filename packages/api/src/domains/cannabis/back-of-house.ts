import type { ApiClient } from '../../client';
import { encoded, encodedId, path, withQuery, type Id } from '../../paths';
import { NO_CACHE, NO_KEY, NO_RETRIES, operations, serviceCalls, type RequestBody } from '../support';

const HISTORY_PAGE_SIZE = 50;

/** Back-of-house work in the state system: snapshots of inventory and plants, and operations on an item. */
export function createCannabisOperationsDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'catalog', ...NO_CACHE });
  const store = (storeId: Id) => path`cannabis-operations/stores/${encodedId(storeId)}`;
  const lookup = (identifier: string, barcode: boolean) =>
    path`?identifier=${encoded(identifier.trim())}&barcode=${barcode}`;

  return operations({
    capabilities: (storeId: Id) => api.get(`${store(storeId)}/capabilities`),
    checkConnection: (storeId: Id) => api.post(`${store(storeId)}/connection-check`, {}, NO_KEY),
    inventory: (storeId: Id, signal?: AbortSignal) => api.get(`${store(storeId)}/snapshots/inventory`, { signal }),
    plants: (storeId: Id) => api.get(`${store(storeId)}/snapshots/plants`),
    refreshInventory: (storeId: Id) => api.post(`${store(storeId)}/snapshots/inventory/refresh`, {}, NO_KEY),
    refreshPlants: (storeId: Id) => api.post(`${store(storeId)}/snapshots/plants/refresh`, {}, NO_KEY),
    lookupInventory: (storeId: Id, identifier: string, barcode = true) =>
      api.get(`${store(storeId)}/lookup/inventory${lookup(identifier, barcode)}`),
    lookupPlant: (storeId: Id, identifier: string, barcode = true) =>
      api.get(`${store(storeId)}/lookup/plants${lookup(identifier, barcode)}`),
    history: (storeId: Id, page = 0) =>
      api.get(withQuery(`${store(storeId)}/operations`, { page, size: HISTORY_PAGE_SIZE })),
    submit: (storeId: Id, inventoryId: Id, body: RequestBody) =>
      api.post(store(storeId) + path`/inventory/${encodedId(inventoryId)}/operations`, body, {
        ...NO_KEY,
        ...NO_RETRIES,
      }),
    retry: (storeId: Id, operationId: Id) =>
      api.post(store(storeId) + path`/operations/${encodedId(operationId)}/retry`, {}, NO_KEY),
  });
}
