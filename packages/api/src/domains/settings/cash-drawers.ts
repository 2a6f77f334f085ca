import { encoded, Endpoint, type Id, path } from '../../paths';
import { mutation, NO_CACHE, operations, type RequestBody, type ServiceCalls, staffMutation } from '../support';

export function cashDrawerOperations(api: ServiceCalls) {
  return operations({
    fetchCashDrawer: (drawerId: Id) => api.get(path`cash-drawer/${encoded(drawerId)}`, NO_CACHE),
    /** Not repeated once staff no longer wait: another station may have opened the till by then. */
    openCashDrawer: (drawerId: Id, count: RequestBody, idempotencyKey?: string) =>
      api.post(Endpoint.CASH_DRAWER_OPEN(drawerId), count, staffMutation('openCashDrawer', idempotencyKey)),
    closeCashDrawer: (drawerId: Id, count: RequestBody) =>
      api.post(Endpoint.CASH_DRAWER_CLOSE(drawerId), count, mutation('closeCashDrawer')),
    midShiftCount: (drawerId: Id, count: RequestBody) => api.post(Endpoint.CASH_DRAWER_MID_SHIFT(drawerId), count),
    fetchDrawerHistory: (drawerId: Id) => api.get(Endpoint.CASH_DRAWER_HISTORY(drawerId)),
    recordDrawerEvent: (drawerId: Id, event: RequestBody) =>
      api.post(Endpoint.CASH_DRAWER_EVENT(drawerId), event, mutation('recordDrawerEvent')),
  });
}
