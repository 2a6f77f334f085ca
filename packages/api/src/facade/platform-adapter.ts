import {
  apiRuntimeConfig,
  authStore,
  BRIVEL_MOBILE_APP_VERSION,
  connectivityStore,
  getActiveCashierSession,
  isLocalDemoActive,
} from '@brivel/core';
import { asRecord, trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import {
  type ApiPlatformAdapter,
  type ApiRequestInit,
  type ApiSession,
  MOBILE_RETRY_POLICY,
  requestDeadline,
  waitForRequest,
  WAIT_MS,
} from '../client';
import { askLocalDemo } from './local-demo-answers';
import { assertRegisterRequestSignedIn } from './register-guard';

export const MOBILE_API_RETRY_POLICY = MOBILE_RETRY_POLICY;

const urlOf = (address: string | URL | Request) => (address instanceof Request ? address.url : String(address));

/** Without its query: the pages of one list fail together. */
const pathOf = (address: string | URL | Request) => urlOf(address).replace(/[?#].*/, '');

function longestWaitMs(address: string | URL | Request, { answerWithinMs, method = 'GET' }: ApiRequestInit): number {
  if (!connectivityStore.isConnected()) return Math.min(answerWithinMs ?? Infinity, WAIT_MS.whileLost);
  if (answerWithinMs) return answerWithinMs;
  if (urlOf(address).includes('/cannabis-compliance/admin/')) return WAIT_MS.regulator;
  return method === 'GET' ? WAIT_MS.staff : WAIT_MS.work;
}

function getSession() {
  const { tenantSlug, token, loginIdentity } = authStore.getState();
  const { tenantName, bearerToken, cashierId, drawerId, stationId } = getActiveCashierSession();
  return {
    tenantName: trimmedText(tenantSlug ?? tenantName),
    bearerToken: trimmedText(token),
    loginIdentity,
    ...(bearerToken ? { cashierId, drawerId, stationId } : {}),
    appVersion: BRIVEL_MOBILE_APP_VERSION,
    latestAppVersion: BRIVEL_MOBILE_APP_VERSION,
    clientApp: 'pos',
    clientPlatform: 'android',
  } satisfies ApiSession;
}

function onUnauthorized(session?: ApiSession | null): void {
  if (!authStore.getState().token) return;
  // A late refusal of an earlier sign-in says nothing about this one.
  const { tenantName, bearerToken } = getSession();
  const isEarlier =
    trimmedText(session?.tenantName) !== tenantName || trimmedText(session?.bearerToken) !== bearerToken;
  if (session && isEarlier) return;
  authStore
    .clearAuth({ hasExpired: true })
    .catch((error: unknown) => device.log.warn('The expired sign-in could not be removed.', error));
}

/** A send fails with its signal's reason, whatever the caller chose for one. A deadline is no cancellation. */
function wasCancelled(failure: unknown, signal: AbortSignal | null | undefined): boolean {
  const { name } = asRecord(failure);
  return name === 'AbortError' || (signal?.aborted === true && name !== 'TimeoutError');
}

/**
 * Android's network client would wait for ever for a reply that was lost on its way, and the sale or the upload with it.
 * A caller with a signal decides for itself, and a file takes as long as the line needs.
 */
function fetchInTime(address: string | URL | Request, init: ApiRequestInit = {}): Promise<Response> {
  const hasFile = init.body != null && typeof init.body !== 'string';
  if (init.signal || hasFile) return device.http.fetch(address, init);
  const { signal, dispose } = requestDeadline(longestWaitMs(address, init));
  // Also where the platform ignores the signal: whoever asks again would otherwise join a read that never ends.
  return waitForRequest(device.http.fetch(address, { ...init, signal }), signal).finally(dispose);
}

async function send(address: string | URL | Request, init?: ApiRequestInit): Promise<Response> {
  if (isLocalDemoActive()) return askLocalDemo(address, init);
  assertRegisterRequestSignedIn(address, init);

  const outcome = connectivityStore.beginSend(pathOf(address));
  let response: Response;
  try {
    response = await fetchInTime(address, init);
  } catch (error) {
    if (!wasCancelled(error, init?.signal)) outcome.failed();
    throw error;
  }
  outcome.answered();
  return response;
}

/** This device as the API client sees it. It keeps nothing, so every change of address or sign-in reaches the next call. */
export const mobilePlatformAdapter = {
  getBaseUrl: (): string => apiRuntimeConfig.baseUrl,
  getSession,
  onUnauthorized,
  fetch: send,
  generateIdempotencyKey: (): string => device.randomUUID(),
} satisfies ApiPlatformAdapter;
