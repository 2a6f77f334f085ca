import { waitAtMost, WAIT_MS } from '@brivel/api';
import { apiRuntimeConfig, DEMO_BUSINESS_NAMES, isCannabisBusinessType, type DemoBusinessType } from '@brivel/core';
import { device, type Fetch } from '@brivel/device';

/** Relative to the demo service's base address. */
export const DEMO_API_PATHS = {
  startAccess: 'public/demo/access/start',
  verifyAccess: 'public/demo/access/verify',
  verifyLocalAccess: 'public/demo/access/verify-local',
  resendAccess: 'public/demo/access/resend',
  accessStatus: 'public/demo/access/status',
  exchange: 'public/demo/sessions/exchange',
} as const;

/** Android would wait for a lost answer for ever, and neither a demo that is being reset nor its form can be left. */
export function postToDemoService(path: string, init: RequestInit, request: Fetch = device.http.fetch) {
  // Production answers those paths that create nothing.
  const base = apiRuntimeConfig.demoBaseUrl || apiRuntimeConfig.productionBaseUrl;
  return waitAtMost(WAIT_MS.staff, request(`${base}${path}`, { method: 'POST', ...init }));
}

/** Past the API client on purpose: nothing of a session, a tenant or this device goes along, and no cookie. */
export function postPublicly(path: string, body: object, request?: Fetch): Promise<Response> {
  const headers = { 'Content-Type': 'application/json' };
  return postToDemoService(path, { headers, body: JSON.stringify(body), credentials: 'omit' }, request);
}

/** Tells a service that is down from one that says no. */
export function assertDemoServiceUp({ status }: Response): void {
  if ([404, 502, 503, 504].includes(status)) throw new Error('The demo service is not available.');
}

/** The demo service wraps its replies as the service does. */
export { unwrapResponse as unwrapDemoApiResponse } from '@brivel/api';

export function normalizeDemoBusinessType(value: unknown): DemoBusinessType {
  return isCannabisBusinessType(value) ? 'cannabis' : 'restaurant';
}

export function demoBusinessDisplayName(businessType: unknown): string {
  return DEMO_BUSINESS_NAMES[normalizeDemoBusinessType(businessType)];
}

/** No caller in the app. */
export function isTerminalDemoProvisioningStatus(status: unknown): boolean {
  return status === 'READY' || status === 'FAILED';
}
