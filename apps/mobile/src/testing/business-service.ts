/*
 * Stands in for the service in tests by installing a scripted `fetch` on the test device, and
 * keeps the requests for inspection.
 */
import { scriptedFetch, type Script } from '@brivel/api/testing';
import { apiRuntimeConfig } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';

export const OWNER_STATUS = 'GET user/owner-setup';
export const PROFILE = 'GET user/profile';
export const ACTIVE_POLICY = 'GET legal/policies/active?locale=en-US';
export const ACCEPTANCE = 'GET legal/policies/acceptance-status?locale=en-US';

/** Puts a business that has passed every step behind the app's own client; `changes` take it back to one. */
export function serveBusiness(changes: Script = {}) {
  // `changes` come last, so an entry with the same key replaces the default. The profile has no
  // default, so a test that needs `PROFILE` must supply it.
  const script: Script = {
    'GET store': [{ id: 3, storeName: 'Plaza' }],
    'GET account-settings': { businessType: 'restaurant' },
    'GET tenant-access/status': { onboardingComplete: true },
    'GET tenant-access/status?storeId=3': { onboardingComplete: true },
    [OWNER_STATUS]: { required: false, userId: 12 },
    [ACTIVE_POLICY]: { bundleVersion: 'v2', sections: [] },
    [ACCEPTANCE]: { accepted: true, currentBundleVersion: 'v2' },
    ...changes,
  };
  const service = scriptedFetch(script, apiRuntimeConfig.baseUrl);
  testDevice.fetch = service.fetch;
  // `call` has the form of a script key, method and path with one space between, and must match
  // exactly, query included.
  const bodiesOf = (call: string) =>
    service.requests.filter(({ method, path }) => `${method} ${path}` === call).map(({ body }) => body);
  return { ...service, bodiesOf };
}
