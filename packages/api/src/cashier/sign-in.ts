import { BRIVEL_MOBILE_APP_VERSION } from '@brivel/core';
import { type ApiRequestOptions, WAIT_MS } from '../client';
import type { SessionRecord } from '../domains';
import { serviceCalls } from '../domains/support';
import { brivelApi } from '../facade';
import { Endpoint } from '../paths';

/** Tells the service which device signs in. */
export interface LoginDevice {
  readonly deviceId: string;
  readonly platform: 'mobile';
  readonly deviceName: string;
  readonly appVersion: string;
  readonly latestAppVersion: string;
}

export interface LoginRequest {
  readonly device?: object | null;
  readonly [member: string]: unknown;
}

let deviceId = 'brivel-mobile';

/** Names this device in every later sign-in. Anything but a text that says something changes nothing. */
export function primeDeviceId(id: unknown): void {
  if (typeof id === 'string' && id.trim()) deviceId = id.trim();
}

function loginDevice(): LoginDevice {
  return {
    deviceId,
    platform: 'mobile',
    deviceName: 'Brivel Mobile',
    appVersion: BRIVEL_MOBILE_APP_VERSION,
    latestAppVersion: BRIVEL_MOBILE_APP_VERSION,
  };
}

const api = serviceCalls(brivelApi.client, { domain: 'auth', answerWithinMs: WAIT_MS.staff });

function send(request: LoginRequest, options?: ApiRequestOptions): Promise<SessionRecord> {
  const body = { ...request, device: request.device ?? loginDevice() };
  return api.post<SessionRecord>(Endpoint.AUTH_AUTHENTICATE, body, options);
}

/** Without a tenant it is the present sign-in's business that is asked, as for a manager's PIN. */
function optionsFor(tenant: string | undefined): ApiRequestOptions | undefined {
  return tenant ? { extraHeaders: { 'tenant-name': tenant }, asNobody: true } : undefined;
}

function loginAsAdmin(userName: string, password: string, asOTP: boolean, tenant?: string): Promise<SessionRecord> {
  return send({ userName, password, userRoleModel: { userRole: 'admin' }, asOTP }, optionsFor(tenant));
}

export const signIn = {
  login: (request: LoginRequest) => send(request),
  loginWithPassword: (userName: string, password: string, tenant?: string) =>
    loginAsAdmin(userName, password, false, tenant),
  loginWithOtp: (userName: string, code: string, tenant?: string) => loginAsAdmin(userName, code, true, tenant),
  loginWithPin: (pin: string, tenant?: string) => send({ pin }, optionsFor(tenant)),
  loginWithGoogle: (idToken: string) => api.post<SessionRecord>(Endpoint.AUTH_GOOGLE, { idToken }),
  logoutSession: brivelApi.auth.logoutSession,
  generateOtp: brivelApi.auth.generateOtp,
};
