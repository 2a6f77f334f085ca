import { apiRuntimeConfig } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { sharedRequestCoordinator } from '../client';
import { type Script, scriptedFetch } from './scripted-service';

/**
 * Puts a scripted service behind the app's own `brivelApi` and `cashierApi`, with nothing kept from an earlier test.
 * They retry a 5xx and a failed send after a wait, so refuse with a 4xx where the retries aren't the point.
 */
export function scriptAppService(script: Script = {}) {
  const service = scriptedFetch(script, apiRuntimeConfig.baseUrl);
  testDevice.fetch = service.fetch;
  sharedRequestCoordinator.invalidateAll();
  return service;
}
