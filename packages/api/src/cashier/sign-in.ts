import { BRIVEL_MOBILE_APP_VERSION } from '@brivel/core';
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

const api = serviceCalls(brivelApi.client, { domain: 'auth' });

function login(request: LoginRequest): Promise<SessionRecord> {
  return api.post<SessionRecord>(Endpoint.AUTH_AUTHENTICATE, { ...request, device: request.device ?? loginDevice() });
}

function loginAsAdmin(userName: string, password: string, asOTP: boolean): Promise<SessionRecord> {
  return login({ userName, password, userRoleModel: { userRole: 'admin' }, asOTP });
}

export const signIn = {
  login,
  loginWithPassword: (userName: string, password: string) => loginAsAdmin(userName, password, false),
  loginWithOtp: (userName: string, code: string) => loginAsAdmin(userName, code, true),
  loginWithPin: (pin: string) => login({ pin }),
  loginWithGoogle: (idToken: string) => api.post<SessionRecord>(Endpoint.AUTH_GOOGLE, { idToken }),
  logoutSession: brivelApi.auth.logoutSession,
  generateOtp: brivelApi.auth.generateOtp,
};
