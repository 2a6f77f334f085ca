/*
 * Builds the calls for the ordering website's search settings, its domains and the recommendations
 * for them. Fetching and saving both normalize the settings in the reply, so callers get one
 * complete shape from either; the other replies are handed on unread.
 */
import { asRecord, type UnknownRecord } from '@brivel/core/values';
import type { ApiClient } from '../../client';
import { encoded, type Id, path } from '../../paths';
import { NO_CACHE, operations, type RequestBody, serviceCalls } from '../support';
import { normalizeStorefrontSeoSettings, type StorefrontSeoSettings } from './seo-settings';

/** The ordering website's search settings and custom domains. */
export function createStorefrontSeoDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'settings' });

  return operations({
    // Skips the cache, so an editor opens on what the service holds now.
    fetch: () => api.get('storefront-seo', NO_CACHE).then(withNormalizedSettings),
    save: (request: RequestBody) => api.put('storefront-seo', request).then(withNormalizedSettings),
    fetchDomains: () => api.get('storefront-seo/domains', NO_CACHE),
    addDomain: (host: string) => api.post('storefront-seo/domains', { host }),
    verifyDomain: (id: Id) => api.post(path`storefront-seo/domains/${encoded(id)}/verify`, {}),
    makeDomainPrimary: (id: Id) => api.put(path`storefront-seo/domains/${encoded(id)}/primary`, {}),
    recommend: (request: RequestBody) => api.post('assistant/seo-recommendations', request),
  });
}

function withNormalizedSettings(reply: unknown): UnknownRecord & { readonly settings: StorefrontSeoSettings } {
  const record = asRecord(reply);
  // The normalized settings come after the spread to replace the raw ones. A reply without
  // settings gets the full defaults.
  return { ...record, settings: normalizeStorefrontSeoSettings(record.settings) };
}
