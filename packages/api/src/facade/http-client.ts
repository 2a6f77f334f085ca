import { apiRuntimeConfig, BRIVEL_MOBILE_APP_VERSION, getActiveCashierSession } from '@brivel/core';
import type { ApiRequestOptions, HeaderRecord } from '../client';
import { brivelApi } from './brivel-api';

export interface RawReadOptions {
  readonly headers?: HeaderRecord;
}

export interface RawWriteOptions extends RawReadOptions {
  readonly idempotencyKey?: string | null;
}

function servicePath(address: string): string {
  const { baseUrl } = apiRuntimeConfig;
  return address.startsWith(baseUrl) ? address.slice(baseUrl.length) : address.replace(/^\//, '');
}

function clientOptions(options: RawReadOptions | undefined): ApiRequestOptions {
  return { domain: 'infrastructure', extraHeaders: options?.headers };
}

const write = (verb: 'post' | 'put' | 'patch') => (address: string, body?: unknown, options?: RawWriteOptions) =>
  brivelApi.client[verb](servicePath(address), body, {
    ...clientOptions(options),
    idempotencyKey: options?.idempotencyKey,
  });

/**
 * For a path or a full address that no business area covers. Its writes have no mutation name on purpose: they drop
 * every kept reply, so an order that is read again after a payment is the service's new state.
 */
export const httpClient = {
  get: (address: string, options?: RawReadOptions) =>
    brivelApi.client.get(servicePath(address), clientOptions(options)),
  post: write('post'),
  put: write('put'),
  patch: write('patch'),
  delete: (address: string, options?: RawReadOptions) =>
    brivelApi.client.delete(servicePath(address), clientOptions(options)),
};

/** Headers from the cashier session alone, for a request that doesn't go through the client. No caller in the app. */
export function buildRequestHeaders(extra: HeaderRecord = {}, method = 'GET'): Record<string, string> {
  const { tenantName, bearerToken, cashierId, drawerId, stationId } = getActiveCashierSession();
  const fromSession = {
    'tenant-name': tenantName?.trim(),
    Authorization: bearerToken && `Bearer ${bearerToken}`,
    'X-Acting-Cashier-Id': cashierId,
    'X-Active-Drawer-Id': drawerId,
    'X-Active-Station-Id': stationId,
    'X-Brivel-App-Version': BRIVEL_MOBILE_APP_VERSION,
    'X-Brivel-Latest-App-Version': BRIVEL_MOBILE_APP_VERSION,
    'Content-Type': method === 'GET' ? null : 'application/json',
  };
  const known = Object.entries(fromSession).flatMap(([name, value]) => (value ? [[name, String(value)] as const] : []));
  return { ...Object.fromEntries(known), ...extra };
}
