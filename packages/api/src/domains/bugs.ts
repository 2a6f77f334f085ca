import type { ApiClient } from '../client';
import { Endpoint, type Id, type PathValue, withQuery } from '../paths';
import { mutation, NO_CACHE, operations, type RequestBody, serviceCalls } from './support';

/** Kovra, the service's own bug tracker. */
export function createBugsDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'bugs', ...NO_CACHE });

  return operations({
    fetchSummary: () => api.get(Endpoint.BUGS_SUMMARY),
    fetchOpenBugs: () => api.get(Endpoint.BUGS_OPEN),
    searchBugs(filters: Readonly<Record<string, PathValue | null | undefined>> = {}) {
      const given = Object.entries(filters).filter(([, value]) => value !== '');
      return api.get(withQuery(Endpoint.BUGS, Object.fromEntries(given)));
    },
    fetchBug: (id: Id) => api.get(Endpoint.BUG_BY_ID(id)),
    createBug: (record: RequestBody) => api.post(Endpoint.BUGS, record, mutation('createBug')),
    logBug: (record: RequestBody) => api.post(Endpoint.BUGS_LOG, record, mutation('logBug')),
    updateBug: (id: Id, changes: RequestBody) => api.put(Endpoint.BUG_BY_ID(id), changes, mutation('updateBug')),
    deleteBug: (id: Id) => api.delete(Endpoint.BUG_BY_ID(id), mutation('deleteBug')),
    fetchActiveFeatures: () => api.get(Endpoint.ACTIVE_FEATURES),
    fetchAllActiveFeatures: () => api.get(Endpoint.ACTIVE_FEATURES_ALL),
    upsertActiveFeature: (feature: RequestBody) =>
      api.post(Endpoint.ACTIVE_FEATURES, feature, mutation('upsertActiveFeature')),
  });
}
