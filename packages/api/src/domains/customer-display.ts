/*
 * Gives the register its calls for pairing displays, managing paired devices and keeping a
 * station's session up to date. Requests go out through one service client, and the replies that
 * carry sessions or device lists pass through the record readers before callers see them.
 * Publishing and fetching a session share one path builder, which ties a write to the read it
 * affects. The two functions at the end only build event paths and send nothing.
 */
import type { ApiClient, ApiRequestOptions } from '../client';
import { encoded, type Id, path, withQuery } from '../paths';
import {
  type CustomerDisplayPublish,
  type DisplayPairingApproval,
  readCustomerDisplaySession,
  readPairedDisplays,
} from './customer-display-records';
import { operations, type RequestBody, serviceCalls, STAFF_WAITS } from './support';

/**
 * Both the fetch and the publish take their path from here. If the two strings differed, a publish
 * would name a read that nobody makes.
 */
const activeSession = (storeId: Id, stationId: Id) =>
  path`customer-display/sessions/active?storeId=${storeId}&stationId=${stationId}`;

/**
 * Callers may set just these two options on a session read.
 */
type ReadOptions = Pick<ApiRequestOptions, 'skipCache' | 'joinsRunning'>;

/** The register's side of the customer display. The display itself has no session and sends its own requests. */
export function createCustomerDisplayDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'settings' });

  return operations({
    fetchDevices: async (storeId: Id, stationId?: Id | null) =>
      readPairedDisplays(await api.get(withQuery('customer-display/devices', { storeId, stationId }))),
    approvePairing: (pairingCode: string, approval: DisplayPairingApproval) =>
      api.post(path`customer-display/pairing/${encoded(pairingCode)}/approve`, approval, STAFF_WAITS),
    rejectPairing: (pairingCode: string) =>
      api.post(path`customer-display/pairing/${encoded(pairingCode)}/reject`, {}, STAFF_WAITS),
    updateDevice: (deviceId: Id, update: { active: boolean }) =>
      api.patch(path`customer-display/devices/${deviceId}`, update, STAFF_WAITS),
    deleteDevice: (deviceId: Id) => api.delete(path`customer-display/devices/${deviceId}`, STAFF_WAITS),

    /** Once a newer one is due, `mayRetry` must refuse: sent again after that, this one would take its place. */
    updateSession: async (session: CustomerDisplayPublish, mayRetry: () => Promise<boolean>) => {
      // The write lists a single read as changed, the active session of the same store and
      // station.
      const options = { changesOnly: [activeSession(session.storeId, session.stationId)], mayRetry };
      return readCustomerDisplaySession(await api.post('customer-display/sessions', session, options));
    },
    // The reply is passed on as it comes, unlike those of the publish and the clear.
    updateSessionStatus: (sessionId: Id, status: RequestBody) =>
      api.post(path`customer-display/sessions/${encoded(sessionId)}/status`, status),
    fetchActiveSession: async (storeId: Id, stationId: Id, options?: ReadOptions) =>
      readCustomerDisplaySession(await api.get(activeSession(storeId, stationId), options)),
    // Resolves to null when the service answers with an empty object.
    clearSession: async (sessionId: Id) =>
      readCustomerDisplaySession(
        await api.post(path`customer-display/sessions/${encoded(sessionId)}/clear`, {}, STAFF_WAITS),
      ),
  });
}

/**
 * A display is identified by its token alone, so no store or station is needed here.
 */
export function customerDisplayDeviceEventsPath(deviceToken: string): string {
  return path`customer-display/device/events?deviceToken=${encoded(deviceToken)}`;
}

export function customerDisplayPosEventsPath(storeId: Id, stationId: Id): string {
  return path`customer-display/events?storeId=${storeId}&stationId=${stationId}`;
}
