import { buildSettings, getLocalDemoSession, isLocalDemoEmail } from '@brivel/core';
import { trimmedText, withoutAbsent } from '@brivel/core/values';
import type { SessionRecord, SignInRequest } from './auth.types';

export const LOCAL_DEMO_TENANT = 'local_demo';

export function isLocalDemoSignIn({ email, tenant }: SignInRequest): boolean {
  return isLocalDemoEmail(email) || trimmedText(tenant).toLowerCase().startsWith(LOCAL_DEMO_TENANT);
}

export function localDemoSessionRecord(): SessionRecord {
  const demo = getLocalDemoSession();
  if (!demo) throw new Error('Choose Cannabis or Restaurant to open the local demo.');
  return {
    token: demo.accessToken,
    userRole: 'OWNER',
    username: buildSettings.LOCAL_DEMO_EMAIL,
    roles: ['OWNER', 'ADMIN'],
  };
}

export function signInBody(request: SignInRequest): object {
  const { method, remember = false, device } = request;
  if (method !== 'password' && method !== 'otp') return withoutAbsent({ pin: request.pin ?? '', remember, device });

  const asOTP = method === 'otp';
  return withoutAbsent({
    userName: trimmedText(request.email),
    password: (asOTP ? request.otp : request.password) ?? '',
    userRoleModel: { userRole: 'admin' },
    asOTP,
    remember,
    device,
  });
}

export function requireToken(session: SessionRecord | null | undefined): string {
  const token = session?.token ?? session?.jwttoken;
  if (!token) throw new Error('No token in authentication response');
  return token;
}
