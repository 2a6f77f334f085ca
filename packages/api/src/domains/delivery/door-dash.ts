/*
 * Wraps the DoorDash integration endpoints for settings, orders and menus, all below one root
 * path. Reads and writes use separately configured callers, so each method only adds its path and
 * body. A pure price helper stands beside them and isn't used by the calls.
 */
import { asRecord } from '@brivel/core/values';
import type { ApiClient } from '../../client';
import { encoded, type Id, path } from '../../paths';
import { NO_CACHE, operations, type RequestBody, serviceCalls } from '../support';

const ROOT = 'admin/integrations/doordash';

/** An item's marketplace price in cents. A negative markup counts as none. No caller in the app. */
export function applyDoorDashMarkup(amountCents: number, markupBasisPoints: number): number {
  // NaN and infinite input give a price of 0 rather than spreading into later sums.
  if (!Number.isFinite(amountCents) || !Number.isFinite(markupBasisPoints)) return 0;
  // 10,000 basis points are the full price, so 1000 cents with a markup of 1500 become 1000 *
  // 11,500 / 10,000 = 1150.
  return Math.round((amountCents * (10_000 + Math.max(0, markupBasisPoints))) / 10_000);
}

export function createDoorDashDomain(client: ApiClient) {
  // The reads share the no-cache options and the writes share one mutation name. A new method gets
  // the right set by using the matching caller.
  const { get } = serviceCalls(client, { domain: 'settings', ...NO_CACHE });
  const { post, put } = serviceCalls(client, { domain: 'settings', mutationName: 'updateSettings' });

  return operations({
    configuration: () => get(ROOT),
    save: (configuration: RequestBody) => put(ROOT, configuration),
    availability: () => get(`${ROOT}/availability`),
    testConnection: () => post(`${ROOT}/test`, {}),
    rotateWebhookToken: () => post(`${ROOT}/rotate-webhook-token`, {}),
    enable: () => post(`${ROOT}/enable`, {}),
    disable: () => post(`${ROOT}/disable`, {}),
    storeStatus: (request: RequestBody) => post(`${ROOT}/store-status`, request),
    syncAvailability: (entityType: string, payload: unknown) =>
      post(`${ROOT}/availability/sync`, { entityType, payload }),

    // Takes the list out of its wrapper without checking the entries.
    orders: async () => asRecord(await get(`${ROOT}/orders`)).orders,
    // ROOT contains slashes and is joined outside the `path` template, where only the id is a
    // value.
    retryConfirmation: (orderId: Id) => post(ROOT + path`/orders/${orderId}/retry-confirmation`, {}),
    denyOrder: (orderId: Id, reason: string, details?: string) =>
      post(ROOT + path`/orders/${orderId}/deny`, { reason, details }),
    cancelOrder: (orderId: Id, reason: string, details?: string) =>
      post(ROOT + path`/orders/${orderId}/cancel`, { reason, details }),

    // Null, undefined and an empty id all leave the query off.
    pullMenu: (menuId?: string | null) =>
      post(ROOT + (menuId ? path`/menu/pull?menuId=${encoded(menuId)}` : '/menu/pull'), {}),
    previewMenu: () => post(`${ROOT}/menu/preview`, {}),
    publishMenu: (request: RequestBody) => post(`${ROOT}/menu/publish`, request),
    mappings: () => get(`${ROOT}/menu/reconciliation`),
    createMapping: (mapping: RequestBody) => post(`${ROOT}/menu/mappings`, mapping),
    updateMapping: (id: Id, mapping: RequestBody) => put(ROOT + path`/menu/mappings/${id}`, mapping),
  });
}
