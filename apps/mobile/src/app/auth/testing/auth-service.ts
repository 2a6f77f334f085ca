import { sharedRequestCoordinator } from '@brivel/api';
import { scriptedFetch, TEST_BASE_URL, type Script } from '@brivel/api/testing';
import { resetCoreState } from '@brivel/core/testing';
import { subscribeToDemoSessionActivations } from '@brivel/demo';
import { testDevice } from '@brivel/device/testing';
import { onTestFinished } from 'vitest';

export const ANA = 'ana@sol.test';
export const ANA_PROFILE = { id: 7, firstName: 'Ana', lastName: 'Ruiz', role: 'MANAGER', storeId: 3 };

export const lookupOf = (account: string) => `GET tenant/username/${encodeURIComponent(account)}?countryName=USA`;
export const codeFor = (account: string) => `GET user/generateOTP/username/${encodeURIComponent(account)}`;
export const SIGN_IN = 'POST authenticate';
export const PROFILE = 'GET user/profile';
export const VERIFY_SIGNUP = 'POST tenant/verifyOTP';
export const SIGNUP_STATUS = 'POST tenant/signup/status';

/** A signed-out device in front of a service at which Ana works for the tenant "sol". */
export function serveAuth(script: Script = {}) {
  resetCoreState();
  sharedRequestCoordinator.invalidateAll();
  const service = scriptedFetch({
    [lookupOf(ANA)]: 'sol',
    [SIGN_IN]: { token: 'bearer-1' },
    [PROFILE]: ANA_PROFILE,
    ...script,
  });
  testDevice.buildConfig.SERVICE_URL = TEST_BASE_URL;
  testDevice.fetch = service.fetch;
  const requestsTo = (call: string) => service.requests.filter(({ method, path }) => `${method} ${path}` === call);
  return { ...service, requestsTo };
}

/** The kinds of the demos that the root is asked to switch to. */
export function watchDemoActivations(): string[] {
  const kinds: string[] = [];
  onTestFinished(subscribeToDemoSessionActivations((session) => kinds.push(session.businessType)));
  return kinds;
}
