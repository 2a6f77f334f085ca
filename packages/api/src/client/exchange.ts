/*
 * Builds one request from a caller and its options and returns the steps around it: send, check
 * the owner, report a 401. Headers and body are worked out once, in prepareExchange, and send
 * reuses them, so repeated sends are alike even if the session or the body object changes in
 * between. The caller of send decides when to run the other two steps.
 */
import { device } from '@brivel/device';
import type { ApiPlatformAdapter, ApiRequestOptions, ApiSession } from './client.types';
import { waitForRequest } from './deadline';
import { devLog } from './debug';
import { buildHeaders } from './headers';
import { serviceClock } from './service-clock';
import { assertSameOwner, type Caller } from './session-owner';

export const SESSION_EXPIRED_MESSAGE = 'Session expired. Please sign in again.';

const SIGN_IN_PATH = 'authenticate';

export interface ServiceRequest {
  readonly method: string;
  readonly path: string;
  readonly body?: unknown;
  readonly options: ApiRequestOptions;
  readonly idempotencyKey?: string;
}

/** One request, fixed for its caller: every further send carries the same headers, body and key. */
export interface Exchange extends ServiceRequest {
  send(): Promise<Response>;
  assertSameOwner(): void;
  reportUnauthorized(): void;
}

/**
 * Spread over the caller's session, so the tenant, the app versions and the client names stay; the
 * token and the three ids are blanked.
 */
const NOBODY: ApiSession = { bearerToken: null, cashierId: null, drawerId: null, stationId: null };

export function prepareExchange(adapter: ApiPlatformAdapter, caller: Caller, request: ServiceRequest): Exchange {
  const { method, options, idempotencyKey } = request;
  const { signal, onTiming, extraHeaders, answerWithinMs } = options;
  // The base address ends in "/", so one leading slash is dropped: '/orders' and 'orders' reach
  // the same address.
  const relativePath = request.path.replace(/^\//, '');
  // The key is spread last and so wins over an extra header of the same name.
  const extra = idempotencyKey ? { ...extraHeaders, 'X-Idempotency-Key': idempotencyKey } : extraHeaders;
  const session = options.asNobody ? { ...caller.session, ...NOBODY } : caller.session;
  const headers = buildHeaders(method, session, extra);
  const body = request.body === undefined ? undefined : JSON.stringify(request.body);

  return {
    ...request,
    async send() {
      devLog('request', method, relativePath);
      const init = { method, headers, credentials: 'include', body, signal, onTiming, answerWithinMs } as const;
      const sentAt = device.clock.now();
      const sent = adapter.fetch(caller.baseUrl + relativePath, init);
      // Without `enforceAbort` the signal reaches only the platform's fetch, and this wait lasts
      // as long as that does.
      const response = await waitForRequest(sent, options.enforceAbort ? signal : undefined);
      if (method !== 'GET') serviceClock.hear(response, sentAt);
      devLog('response', method, relativePath, response.status);
      return response;
    },
    assertSameOwner() {
      if (!options.asNobody) assertSameOwner(adapter, caller);
    },
    reportUnauthorized() {
      // Refused credentials say nothing about the session: a manager's mistyped PIN must not sign the register out.
      if (relativePath !== SIGN_IN_PATH) adapter.onUnauthorized?.(session);
    },
  };
}
