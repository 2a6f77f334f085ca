import type { ApiClient } from '../client';
import { encoded, type Id, path, withQuery } from '../paths';
import { NO_CACHE, operations, type RequestBody, serviceCalls } from './support';

export interface GuidanceContextRequest {
  readonly storeId?: Id | null;
  readonly stationId?: Id | null;
  readonly runtime?: string | null;
  readonly channel?: string | null;
}

/** The service's side of guided help. */
export function createGuidanceDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'settings', ...NO_CACHE });
  return operations({
    getCatalog: (locale = 'en') => api.get(path`guidance/catalog?locale=${encoded(locale)}`),
    context: ({ storeId, stationId, runtime, channel }: GuidanceContextRequest = {}) =>
      api.get(withQuery('guidance/context', { storeId, stationId, runtime, channel })),
    diagnose: (body: RequestBody) => api.post('guidance/diagnose', body),
    listSessions: () => api.get('guidance/sessions'),
    getSession: (sessionId: Id) => api.get(path`guidance/sessions/${sessionId}`),
    createSession: (body: RequestBody) => api.post('guidance/sessions', body),
    updateSession: (sessionId: Id, body: RequestBody) => api.patch(path`guidance/sessions/${sessionId}`, body),
    issueDeviceAction: (sessionId: Id, body: RequestBody) =>
      api.post(path`guidance/sessions/${sessionId}/device-actions`, body),
    submitDeviceResult: (sessionId: Id, body: RequestBody) =>
      api.post(path`guidance/sessions/${sessionId}/device-results`, body),
  });
}

export type GuidanceDomain = ReturnType<typeof createGuidanceDomain>;
