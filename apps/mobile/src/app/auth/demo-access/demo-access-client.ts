import { assertDemoApiRuntimeConfigured } from '@brivel/core';
import { asRecord, numberOr, parseJson, textOf } from '@brivel/core/values';
import { assertDemoServiceUp, DEMO_API_PATHS, postPublicly, unwrapDemoApiResponse } from '@brivel/demo';
import type { Fetch } from '@brivel/device';

const REFUSED = 'We could not continue the demo setup.';

export interface DemoAccessRequest {
  readonly name: string;
  readonly businessName: string;
  readonly email: string;
  readonly phone: string;
  readonly businessType: 'RESTAURANT' | 'CANNABIS';
  readonly experienceMode: 'EXPLORE';
  readonly consentToContact: boolean;
  readonly source: string;
}

export interface DemoAccessChallenge {
  readonly challengeId: string;
  readonly maskedEmail: string;
  /** From this time on, in epoch milliseconds, a new code may be requested. */
  readonly resendAvailableAt: number;
}

/** These create nothing at the service, so production may answer them. */
const PATHS_OPEN_TO_PRODUCTION: readonly string[] = [
  DEMO_API_PATHS.startAccess,
  DEMO_API_PATHS.resendAccess,
  DEMO_API_PATHS.verifyLocalAccess,
];

async function readPublicDemoError(response: Response): Promise<string> {
  if (response.status === 429) return 'Too many requests. Please wait and try again.';
  const { message, error } = asRecord(parseJson(await response.text().catch(() => null)));
  const detail = [message, error].map((value) => (typeof value === 'string' ? value.trim() : '')).find(Boolean);
  return detail ?? (response.status === 410 ? 'This demo request is invalid or expired.' : REFUSED);
}

async function publicDemoPost(path: string, body: object, request?: Fetch): Promise<unknown> {
  if (!PATHS_OPEN_TO_PRODUCTION.includes(path)) assertDemoApiRuntimeConfigured();
  const response = await postPublicly(path, body, request);
  assertDemoServiceUp(response);
  if (!response.ok) throw new Error(await readPublicDemoError(response));
  return unwrapDemoApiResponse(await response.json());
}

function readChallenge(reply: unknown): DemoAccessChallenge {
  const { challengeId, maskedEmail, resendAvailableAt } = asRecord(reply);
  if (!challengeId) throw new Error(REFUSED);
  return {
    challengeId: textOf(challengeId),
    maskedEmail: textOf(maskedEmail),
    resendAvailableAt: numberOr(resendAvailableAt, 0),
  };
}

export async function startMobileDemoAccess(access: DemoAccessRequest, request?: Fetch): Promise<DemoAccessChallenge> {
  return readChallenge(await publicDemoPost(DEMO_API_PATHS.startAccess, access, request));
}

export async function resendMobileDemoOtp(challengeId: string, request?: Fetch): Promise<DemoAccessChallenge> {
  return readChallenge(await publicDemoPost(DEMO_API_PATHS.resendAccess, { challengeId }, request));
}

export async function verifyLocalMobileDemoOtp(
  challengeId: string,
  otp: string,
  request?: Fetch,
): Promise<{ readonly businessType: string }> {
  const reply = await publicDemoPost(DEMO_API_PATHS.verifyLocalAccess, { challengeId, otp }, request);
  return { businessType: textOf(asRecord(reply).businessType) };
}

/** No caller in the app. */
export function verifyMobileDemoOtp(challengeId: string, otp: string, request?: Fetch): Promise<unknown> {
  return publicDemoPost(DEMO_API_PATHS.verifyAccess, { challengeId, otp }, request);
}

/** No caller in the app. */
export function getMobileDemoProvisioningStatus(provisioningToken: string, request?: Fetch): Promise<unknown> {
  return publicDemoPost(DEMO_API_PATHS.accessStatus, { provisioningToken }, request);
}
