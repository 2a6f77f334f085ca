import { apiRuntimeConfig, authStore } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import { abortError } from '../client';

const GUARDED_PATH = /^\/app\/v2\/(staff-permissions|workforce|product\/menu\/[^/]+\/pos-catalog)(\/|$)/;

/**
 * The register asks for these paths in the background, so a request may still be on its way out after a sign-out.
 * Throws rather than let it leave without an account.
 */
export function assertRegisterRequestSignedIn(address: string | URL | Request, init: RequestInit | undefined): void {
  const request = address instanceof Request ? address : null;
  const url = new URL(address instanceof Request ? address.url : String(address), apiRuntimeConfig.baseUrl);
  if (!GUARDED_PATH.test(url.pathname)) return;

  const { tenantSlug, token } = authStore.getState();
  const headers = new Headers(init?.headers ?? request?.headers);
  const tenantHeader = headers.get('tenant-name') || headers.get('X-Tenant-Name');
  if ([tenantSlug, token, tenantHeader, headers.get('Authorization')].every(trimmedText)) return;
  throw abortError('The register request was cancelled because its signed-in workspace is no longer available.');
}
