import { apiRuntimeConfig, assertDemoApiRuntimeConfigured, pause } from '@brivel/core';
import { asRecord, parseJson, type UnknownRecord } from '@brivel/core/values';
import { device, type Fetch } from '@brivel/device';
import { DEMO_API_PATHS, unwrapDemoApiResponse } from './demo-service';
import { firstText, normalizeMobileDemoExchange } from './exchange-reply';
import type { MobileDemoSession } from './mobile-demo-session';
import { storeDemoSession } from './stored-demo';

export type Wait = (milliseconds: number) => Promise<void>;

const RESET_PATH = 'demo/reset';
const RESET_FAILED = 'The demo workspace could not be reset.';
const POLL_INTERVAL_MS = 750;
const MAX_POLLS = 160;
const SERVICE_DOWN_STATUSES = [404, 502, 503, 504];

/** The token in the body is the only credential; no cookie of the real account goes along. */
function postPublic(request: Fetch, path: string, body: UnknownRecord): Promise<Response> {
  return request(`${apiRuntimeConfig.demoBaseUrl}${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    credentials: 'omit',
  });
}

/** The reply's JSON. A refusal fails with the service's own words, or with `fallback` when it has none. */
async function readReply(response: Response, fallback: string): Promise<unknown> {
  if (response.ok) return parseJson(await response.text());
  const body = asRecord(parseJson(await response.text().catch(() => null)));
  throw new Error(firstText(body.message, body.error) || fallback);
}

/** Turns a one-time token into a remote demo and stores that. The caller activates it. */
export async function exchangeDemoToken(token: string, request: Fetch = device.http.fetch): Promise<MobileDemoSession> {
  assertDemoApiRuntimeConfigured();
  const response = await postPublic(request, DEMO_API_PATHS.exchange, { exchangeToken: token });
  if (SERVICE_DOWN_STATUSES.includes(response.status)) throw new Error('The demo service is not available.');
  const fallback =
    response.status === 410 ? 'This demo link is invalid or expired.' : 'Unable to prepare the demo workspace.';
  const session = normalizeMobileDemoExchange(await readReply(response, fallback));
  await storeDemoSession(session);
  return session;
}

async function readResetReply(response: Response): Promise<UnknownRecord> {
  return asRecord(unwrapDemoApiResponse(await readReply(response, RESET_FAILED)));
}

async function requestReset({ auth, workspace }: MobileDemoSession, request: Fetch): Promise<string> {
  const response = await request(`${apiRuntimeConfig.demoBaseUrl}${RESET_PATH}`, {
    method: 'POST',
    headers: {
      'Content-Type': 'application/json',
      Authorization: `Bearer ${auth.accessToken}`,
      'tenant-name': auth.tenantName,
      'X-Acting-Cashier-Id': String(workspace.cashierId),
      'X-Active-Station-Id': String(workspace.stationId),
      'X-Active-Drawer-Id': String(workspace.drawerId),
    },
    body: '{}',
  });
  const provisioningToken = firstText((await readResetReply(response)).provisioningToken);
  if (!provisioningToken) throw new Error('The demo reset did not return a provisioning token.');
  return provisioningToken;
}

/** Has the demo service provision the business anew, waits for that and exchanges the result. */
export async function resetRemoteDemo(
  session: MobileDemoSession,
  request: Fetch = device.http.fetch,
  wait: Wait = pause,
): Promise<MobileDemoSession> {
  assertDemoApiRuntimeConfigured();
  const provisioningToken = await requestReset(session, request);
  for (let poll = 0; poll < MAX_POLLS; poll++) {
    const progress = await readResetReply(
      await postPublic(request, DEMO_API_PATHS.accessStatus, { provisioningToken }),
    );
    if (progress.status === 'FAILED') throw new Error(firstText(progress.failureMessage) || RESET_FAILED);
    const exchangeToken = firstText(progress.exchangeToken);
    if (progress.status === 'READY' && exchangeToken) return exchangeDemoToken(exchangeToken, request);
    await wait(POLL_INTERVAL_MS);
  }
  throw new Error('The demo reset is taking too long. Please try again.');
}
