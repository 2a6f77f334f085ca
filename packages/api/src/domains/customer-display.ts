import type { ApiClient } from '../client';
import { encoded, type Id, path, withQuery } from '../paths';
import { operations, type RequestBody, serviceCalls } from './support';

/** The register's side of the customer display. The display itself has no session and sends its own requests. */
export function createCustomerDisplayDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'settings' });

  return operations({
    fetchDevices: (storeId: Id, stationId?: Id | null) =>
      api.get(withQuery('customer-display/devices', { storeId, stationId })),
    approvePairing: (pairingCode: string, approval: RequestBody) =>
      api.post(path`customer-display/pairing/${encoded(pairingCode)}/approve`, approval),
    rejectPairing: (pairingCode: string) => api.post(path`customer-display/pairing/${encoded(pairingCode)}/reject`, {}),
    updateDevice: (deviceId: Id, update: RequestBody) => api.patch(path`customer-display/devices/${deviceId}`, update),
    deleteDevice: (deviceId: Id) => api.delete(path`customer-display/devices/${deviceId}`),

    updateSession: (session: RequestBody) => api.post('customer-display/sessions', session),
    updateSessionStatus: (sessionId: Id, status: RequestBody) =>
      api.post(path`customer-display/sessions/${encoded(sessionId)}/status`, status),
    fetchActiveSession: (storeId: Id, stationId: Id) =>
      api.get(path`customer-display/sessions/active?storeId=${storeId}&stationId=${stationId}`),
    clearSession: (sessionId: Id) => api.post(path`customer-display/sessions/${encoded(sessionId)}/clear`, {}),
  });
}

export type CustomerDisplayDomain = ReturnType<typeof createCustomerDisplayDomain>;

export function customerDisplayDeviceEventsPath(deviceToken: string): string {
  return path`customer-display/device/events?deviceToken=${encoded(deviceToken)}`;
}

export function customerDisplayPosEventsPath(storeId: Id, stationId: Id): string {
  return path`customer-display/events?storeId=${storeId}&stationId=${stationId}`;
}
