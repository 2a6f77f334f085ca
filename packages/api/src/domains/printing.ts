import type { ApiClient } from '../client';
import { encoded, type Id, path } from '../paths';
import { keyFrom, mutation, NO_CACHE, NO_RETRIES, operations, type RequestBody, serviceCalls } from './support';

/** A station's printing preferences, and a store's print setups with their templates, revisions and logos. */
export function createPrintingDomain(client: ApiClient) {
  const reads = serviceCalls(client, { domain: 'settings', ...NO_CACHE });
  const writes = serviceCalls(client, { domain: 'settings', ...mutation('updateConfiguration'), ...NO_RETRIES });

  return operations({
    getPreferences: (storeId: Id, stationId: Id) => reads.get(preferencesPath(storeId, stationId)),
    setPreferences: (storeId: Id, stationId: Id, preferences: RequestBody) =>
      writes.put(preferencesPath(storeId, stationId), preferences),

    listSetups: (storeId: Id) => reads.get(path`printing/setups?storeId=${storeId}`),
    getSetup: (setupId: Id) => reads.get(path`printing/setups/${encoded(setupId)}`),
    /** The setup with its active revision. */
    resolve: (setupId: Id) => reads.get(path`printing/setups/${encoded(setupId)}/resolve`),
    duplicate: (setupId: Id, body: RequestBody) =>
      writes.post(path`printing/setups/${encoded(setupId)}/duplicate`, body),
    /** Keeps a station's present printer setup as the protected original. */
    capture: (body: RequestBody) => writes.post('printing/capture', body, keyFrom(body, 'requestKey')),

    createTemplate: (setupId: Id, template: RequestBody) =>
      writes.post(path`printing/setups/${encoded(setupId)}/templates`, template),
    saveRevision: (setupId: Id, templateId: Id, revision: RequestBody) =>
      writes.post(path`printing/setups/${encoded(setupId)}/templates/${encoded(templateId)}/revisions`, revision),
    getRevision: (setupId: Id, revisionId: Id) =>
      reads.get(path`printing/setups/${encoded(setupId)}/revisions/${encoded(revisionId)}`),
    acknowledgeTest: (setupId: Id, test: RequestBody) =>
      writes.post(path`printing/setups/${encoded(setupId)}/tests`, test),
    activate: (setupId: Id, activation: RequestBody) =>
      writes.post(path`printing/setups/${encoded(setupId)}/activate`, activation),
    restore: (setupId: Id, body: { readonly expectedVersion: number }) =>
      writes.post(path`printing/setups/${encoded(setupId)}/restore`, body),
    deleteTemplate: (setupId: Id, templateId: Id, expectedVersion: number) =>
      writes.delete(
        path`printing/setups/${encoded(setupId)}/templates/${encoded(templateId)}?expectedVersion=${expectedVersion}`,
      ),

    uploadAsset: (storeId: Id, image: { readonly base64: string }) =>
      writes.post(path`printing/assets?storeId=${storeId}`, image),
    getAsset: (assetId: Id) => reads.get(path`printing/assets/${encoded(assetId)}`),
  });
}

export type PrintingDomain = ReturnType<typeof createPrintingDomain>;

const preferencesPath = (storeId: Id, stationId: Id) =>
  path`printing/preferences?storeId=${storeId}&stationId=${stationId}`;
