import { assertDemoApiRuntimeConfigured, pause } from '@brivel/core';
import { asRecord, parseJson, type UnknownRecord } from '@brivel/core/values';
import type { Fetch } from '@brivel/device';
import {
  assertDemoServiceUp,
  DEMO_API_PATHS,
  postPublicly,
  postToDemoService,
  unwrapDemoApiResponse,
} from './demo-service';
import { firstText, normalizeMobileDemoExchange } from './exchange-reply';
import type { MobileDemoSession } from './mobile-demo-session';
import { storeDemoSession } from './stored-demo';

export type Wait = (milliseconds: number) => Promise<void>;

const RESET_PATH = 'demo/reset';
const RESET_FAILED = 'The demo workspace could not be reset.';
const POLL_INTERVAL_MS = 750;
const MAX_POLLS = 160;

/** The reply's JSON. A refusal fails with the service's own words, or with `fallback` when it has none. */
async function readReply(response: Response, fallback: string): Promise<unknown> {
  if (response.ok) return parseJson(await response.text());
  const body = asRecord(parseJson(await response.text().catch(() => null)));
  throw new Error(firstText(body.message, body.error) || fallback);
}

/** Turns a one-time token into a remote demo and stores that. The caller activates it. */
export async function exchangeDemoToken(token: string, request?: Fetch): Promise<MobileDemoSession> {
  assertDemoApiRuntimeConfigured();
  const response = await postPublicly(DEMO_API_PATHS.exchange, { exchangeToken: token }, request);
  assertDemoServiceUp(response);
  const fallback =
    response.status === 410 ? 'This demo link is invalid or expired.' : 'Unable to prepare the demo workspace.';
  const session = normalizeMobileDemoExchange(await readReply(response, fallback));
  await storeDemoSession(session);
  return session;
}

async function readResetReply(response: Response): Promise<UnknownRecord> {
  return asRecord(unwrapDemoApiResponse(await readReply(response, RESET_FAILED)));
}

async function requestReset({ auth, workspace }: MobileDemoSession, request?: Fetch): Promise<string> {
  const headers = {
    'Content-Type': 'application/json',
    Authorization: `Bearer ${auth.accessToken}`,
    'tenant-name': auth.tenantName,
    'X-Acting-Cashier-Id': String(workspace.cashierId),
    'X-Active-Station-Id': String(workspace.stationId),
    'X-Active-Drawer-Id': String(workspace.drawerId),
  };
  const response = await postToDemoService(RESET_PATH, { headers, body: '{}' }, request);
  const provisioningToken = firstText((await readResetReply(response)).provisioningToken);
  if (!provisioningToken) throw new Error('The demo reset did not return a provisioning token.');
  return provisioningToken;
}

/** Has the demo service provision the business anew, waits for that and exchanges the result. */
export async function resetRemoteDemo(
  session: MobileDemoSession,
  request?: Fetch,
  wait: Wait = pause,
): Promise<MobileDemoSession> {
  assertDemoApiRuntimeConfigured();
  const provisioningToken = await requestReset(session, request);
  for (let poll = 0; poll < MAX_POLLS; poll++) {
    const progress = await readResetReply(
      await postPublicly(DEMO_API_PATHS.accessStatus, { provisioningToken }, request),
    );
    if (progress.status === 'FAILED') throw new Error(firstText(progress.failureMessage) || RESET_FAILED);
    const exchangeToken = firstText(progress.exchangeToken);
    if (progress.status === 'READY' && exchangeToken) return exchangeDemoToken(exchangeToken, request);
    await wait(POLL_INTERVAL_MS);
  }
  throw new Error('The demo reset is taking too long. Please try again.');
}
