import { apiRuntimeConfig, isLocalDemoActive } from '@brivel/core';
import { device } from '@brivel/device';
import { waitAtMost, WAIT_MS } from '../client';
import type { RequestBody } from '../domains';
import { operations } from '../domains/support';
import { askLocalDemo } from '../facade/local-demo-answers';
import { encoded, path } from '../paths';

export interface TenantRequestOptions {
  readonly method?: string;
  readonly body?: unknown;
}

/** The registry is a service of its own: plain JSON, with no session, key, retry, cache or envelope. */
export async function tenantRequest(registryPath: string, options: TenantRequestOptions = {}): Promise<unknown> {
  const send = isLocalDemoActive() ? askLocalDemo : device.http.fetch;
  const sent = send(apiRuntimeConfig.tenantApi + registryPath, {
    method: options.method ?? 'GET',
    headers: { 'Content-Type': 'application/json' },
    body: options.body === undefined ? undefined : JSON.stringify(options.body),
    credentials: 'include',
  });
  // Android would wait for a lost answer for ever, and the screen that asked with it.
  const response = await waitAtMost(WAIT_MS.staff, sent);
  if (!response.ok) throw new Error(`Tenant API failed: ${response.status} ${response.statusText}`);
  const text = response.status === 204 ? '' : await response.text();
  return text ? JSON.parse(text) : undefined;
}

export const tenantRegistryApi = operations({
  getStripeApprovalStatus: (tenantName: string) =>
    tenantRequest(path`tenant/stripe-approval-status/${encoded(tenantName)}`),
  submitStripeApprovalRequest: (tenantName: string, body: RequestBody) =>
    tenantRequest(path`tenant/stripe-approval-request/${encoded(tenantName)}`, { method: 'POST', body }),
  getApprovedStatus: (tenantName: string) => tenantRequest(path`tenant/approved-status/${encoded(tenantName)}`),
});
