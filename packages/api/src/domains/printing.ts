/*
 * Sends a station's printing calls to the settings domain through two callers, one for reads and
 * one for changes. Replies to the list, resolve, revision, test, activate, restore and asset calls
 * pass through readers that throw on what they cannot use; the others are handed on as received.
 * Order matters at the end: `acknowledgeTest` gives the test id that `activate` must name beside
 * the revision.
 */
import type { ApiClient } from '../client';
import { encoded, type Id, path } from '../paths';
import type { PrintPreferencesChange } from './print-preferences';
import {
  readPrintAsset,
  readPrintRevision,
  readPrintSelection,
  readPrintSetup,
  readPrintSetups,
  readPrintTest,
  type PrintActivationRequest,
  type PrintCaptureRequest,
  type PrintTemplateRequest,
  type PrintTestRequest,
} from './print-setups';
import {
  keyFrom,
  LONG_WORK,
  NO_CACHE,
  NO_RETRIES,
  operations,
  type RequestBody,
  serviceCalls,
  staffMutation,
} from './support';

/** A station's printing preferences, and a store's print setups with their templates, revisions and logos. */
export function createPrintingDomain(client: ApiClient) {
  // A change names the version last read, so an old stored reply would lead to an outdated
  // `expectedVersion`.
  const reads = serviceCalls(client, { domain: 'settings', ...NO_CACHE });
  // A change sent twice could meet the version that its first sending left behind, hence
  // `NO_RETRIES` for all writes.
  const writes = serviceCalls(client, { domain: 'settings', ...staffMutation('updateConfiguration'), ...NO_RETRIES });

  return operations({
    /** Read this reply and the next with `readPrintPreferences`. */
    getPreferences: (storeId: Id, stationId: Id) => reads.get(preferencesPath(storeId, stationId)),
    setPreferences: (storeId: Id, stationId: Id, preferences: PrintPreferencesChange) =>
      writes.put(preferencesPath(storeId, stationId), preferences),

    listSetups: async (storeId: Id) => readPrintSetups(await reads.get(path`printing/setups?storeId=${storeId}`)),
    // Handed on unread, unlike `listSetups` and `resolve`; `readPrintSetup` gives it the checked
    // shape.
    getSetup: (setupId: Id) => reads.get(path`printing/setups/${encoded(setupId)}`),
    /** The setup with its active revision. */
    resolve: async (setupId: Id) =>
      readPrintSelection(await reads.get(path`printing/setups/${encoded(setupId)}/resolve`)),
    duplicate: (setupId: Id, body: RequestBody) =>
      writes.post(path`printing/setups/${encoded(setupId)}/duplicate`, body),
    /** Keeps a station's present printer setup as the protected original. */
    capture: (body: PrintCaptureRequest) => writes.post('printing/capture', body, keyFrom(body, 'requestKey')),

    // The key is an argument of its own because the template request has no field for it, where
    // `capture` finds one in its body. Repeating the same attempt calls for the same key.
    createTemplate: (setupId: Id, template: PrintTemplateRequest, idempotencyKey: string) =>
      writes.post(path`printing/setups/${encoded(setupId)}/templates`, template, { idempotencyKey }),
    saveRevision: (setupId: Id, templateId: Id, revision: PrintTemplateRequest, idempotencyKey: string) =>
      writes.post(path`printing/setups/${encoded(setupId)}/templates/${encoded(templateId)}/revisions`, revision, {
        idempotencyKey,
      }),
    getRevision: async (setupId: Id, revisionId: Id) =>
      readPrintRevision(await reads.get(path`printing/setups/${encoded(setupId)}/revisions/${encoded(revisionId)}`)),
    acknowledgeTest: async (setupId: Id, test: PrintTestRequest) =>
      readPrintTest(await writes.post(path`printing/setups/${encoded(setupId)}/tests`, test)),
    // The setup that comes back carries the version to expect in the next change.
    activate: async (setupId: Id, activation: PrintActivationRequest) =>
      readPrintSetup(await writes.post(path`printing/setups/${encoded(setupId)}/activate`, activation)),
    // The body names no revision, only the version expected.
    restore: async (setupId: Id, body: { readonly expectedVersion: number }) =>
      readPrintSetup(await writes.post(path`printing/setups/${encoded(setupId)}/restore`, body)),
    // The expected version goes in the query, as this call passes no body.
    deleteTemplate: (setupId: Id, templateId: Id, expectedVersion: number) =>
      writes.delete(
        path`printing/setups/${encoded(setupId)}/templates/${encoded(templateId)}?expectedVersion=${expectedVersion}`,
      ),

    uploadAsset: async (storeId: Id, image: { readonly base64: string }) =>
      readPrintAsset(await writes.post(path`printing/assets?storeId=${storeId}`, image, LONG_WORK)),
    getAsset: async (assetId: Id) => readPrintAsset(await reads.get(path`printing/assets/${encoded(assetId)}`)),
  });
}

/**
 * Derived from the function, so a new operation appears here by itself.
 */
export type PrintingDomain = ReturnType<typeof createPrintingDomain>;

/**
 * Shared by the read and the write, so both address the same store and station.
 */
const preferencesPath = (storeId: Id, stationId: Id) =>
  path`printing/preferences?storeId=${storeId}&stationId=${stationId}`;
