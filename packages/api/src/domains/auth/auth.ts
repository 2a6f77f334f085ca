import { authStore, getActiveCashierSession, isLocalDemoEmail } from '@brivel/core';
import { lowerCased, trimmedText, withoutAbsent } from '@brivel/core/values';
import type { ApiClient, ApiRequestOptions } from '../../client';
import { buildHeaders } from '../../client/headers';
import { Endpoint, type Id, path } from '../../paths';
import {
  mutation,
  NO_BODY,
  NO_CACHE,
  NO_KEY,
  NO_RETRIES,
  operations,
  type RequestBody,
  serviceCalls,
  STAFF_WAITS,
  withoutReply,
} from '../support';
import type { UserRecord } from '../workspace/workspace.types';
import type {
  PasskeyChallenge,
  PasskeyRegistration,
  PasskeyRequest,
  RefreshSessionRequest,
  SessionRecord,
  SignInRequest,
  TenantSignupReceipt,
  TenantSignupRequest,
  TenantSignupVerification,
} from './auth.types';
import { isLocalDemoSignIn, LOCAL_DEMO_TENANT, localDemoSessionRecord, requireToken, signInBody } from './sign-in';

/** Before sign-in the session knows no tenant, or an earlier one. A blank name leaves the session's in place. */
function forTenant(tenant: string | null | undefined): ApiRequestOptions {
  const name = trimmedText(tenant);
  return { extraHeaders: name ? { 'tenant-name': name } : {}, ...STAFF_WAITS };
}

/** For whoever signs in at that business. One business's token must never travel to another. */
const toSignInAt = (tenant: string | null | undefined): ApiRequestOptions => ({ ...forTenant(tenant), asNobody: true });

/**
 * A fingerprint in place of a PIN is that of somebody at the signed-in register, so its headers go along. A refused one
 * ends no sign-in, as a mistyped PIN doesn't.
 */
function inPlaceOfPin(tenant: string | null | undefined): ApiRequestOptions {
  const options = toSignInAt(tenant);
  const { tenantSlug: tenantName, token: bearerToken } = authStore.getState();
  if (!bearerToken || ![lowerCased(tenantName), ''].includes(lowerCased(tenant))) return options;
  const session = { ...getActiveCashierSession(), tenantName, bearerToken };
  return { ...options, extraHeaders: buildHeaders('POST', session, options.extraHeaders) };
}

function signupEmail(email: string): string {
  if (isLocalDemoEmail(email)) throw new Error('The demo account is reserved for the local demo.');
  return trimmedText(email);
}

export function createAuthDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'auth' });
  const keyless = serviceCalls(client, { domain: 'auth', ...NO_KEY });

  async function authenticateSession(request: SignInRequest): Promise<SessionRecord> {
    if (isLocalDemoSignIn(request)) return localDemoSessionRecord();
    const body = signInBody(request);
    const session = await keyless.post<SessionRecord>(Endpoint.AUTH_AUTHENTICATE, body, toSignInAt(request.tenant));
    requireToken(session);
    return session;
  }

  const passkeyStep =
    <Reply>(stepPath: string, optionsFor: typeof forTenant = forTenant) =>
    (request: PasskeyRequest): Promise<Reply> =>
      keyless.post<Reply>(stepPath, request, optionsFor(request.tenant));

  return operations({
    // Sessions
    authenticateSession,
    authenticate: (request: SignInRequest) => authenticateSession(request).then(requireToken),
    refreshSession: ({ refreshToken, device, tenant }: RefreshSessionRequest) =>
      keyless.post<SessionRecord>(Endpoint.AUTH_REFRESH, { refreshToken, device }, forTenant(tenant)),
    logoutSession: (body?: RequestBody | null) => withoutReply(keyless.post(Endpoint.AUTH_LOGOUT, body ?? {})),
    authenticateWithGoogle: (idToken: string) => keyless.post<SessionRecord>(Endpoint.AUTH_GOOGLE, { idToken }),
    fetchProfile: () => api.get<UserRecord>(Endpoint.USER_PROFILE),

    /** The tenant slug. An empty reply, and the text "null", mean that the identity has no tenant. */
    async resolveTenant(username: string, countryName: string): Promise<string | null | undefined> {
      if (isLocalDemoEmail(username)) return LOCAL_DEMO_TENANT;
      const options = { ...NO_CACHE, extraHeaders: {} };
      return api.get<string | null | undefined>(Endpoint.AUTH_TENANT_RESOLVE(username, countryName), options);
    },
    generateOtp(username: string, tenant?: string | null) {
      if (isLocalDemoEmail(username)) throw new Error('The local demo uses the business picker; no OTP is sent.');
      // Each send that arrives brings another code, and only the last is good.
      return api.get(Endpoint.AUTH_GENERATE_OTP(username), { ...toSignInAt(tenant), ...NO_RETRIES });
    },

    // Passkeys
    biometricRegistrationOptions: passkeyStep<PasskeyChallenge>(Endpoint.BIOMETRIC_REGISTRATION_OPTIONS),
    biometricRegistrationVerify: passkeyStep<PasskeyRegistration>(Endpoint.BIOMETRIC_REGISTRATION_VERIFY),
    biometricAuthenticationOptions: passkeyStep<PasskeyChallenge>(Endpoint.BIOMETRIC_AUTHENTICATION_OPTIONS),
    biometricAuthenticationVerify: passkeyStep<SessionRecord>(Endpoint.BIOMETRIC_AUTHENTICATION_VERIFY),
    biometricPinReplacementOptions: passkeyStep<PasskeyChallenge>(
      Endpoint.BIOMETRIC_PIN_REPLACEMENT_OPTIONS,
      inPlaceOfPin,
    ),
    biometricPinReplacementVerify: passkeyStep<SessionRecord>(Endpoint.BIOMETRIC_PIN_REPLACEMENT_VERIFY, inPlaceOfPin),
    listBiometricCredentials: () => api.get(Endpoint.BIOMETRIC_CREDENTIALS, NO_CACHE),
    revokeBiometricCredential: (credentialId: Id) =>
      withoutReply(
        api.post(Endpoint.BIOMETRIC_CREDENTIAL_REVOKE(credentialId), NO_BODY, mutation('revokeBiometricCredential')),
      ),
    deleteBiometricCredential: (credentialId: Id) =>
      api.delete(Endpoint.BIOMETRIC_CREDENTIAL_DELETE(credentialId), mutation('deleteBiometricCredential')),
    revokeLostDeviceBiometrics: (userId: Id) =>
      withoutReply(
        api.post(Endpoint.BIOMETRIC_LOST_DEVICE_REVOKE_ALL, { userId }, mutation('revokeLostDeviceBiometrics')),
      ),

    // Signing up a new business
    startTenantSignup: (request: TenantSignupRequest) =>
      keyless.post(
        Endpoint.AUTH_TENANT_START_OTP,
        withoutAbsent({
          emailId: signupEmail(request.email),
          mobileNumber: trimmedText(request.mobileNumber),
          restaurantName: trimmedText(request.restaurantName),
          countryName: trimmedText(request.countryName),
          businessType: request.businessType,
          domainName: trimmedText(request.domainName) || undefined,
          referralCode: trimmedText(request.referralCode) || undefined,
        }),
      ),
    resendTenantSignupOtp: (email: string) =>
      keyless.post(Endpoint.AUTH_TENANT_RESEND_OTP, { emailId: signupEmail(email) }),
    verifyTenantSignup: ({ email, otp, password }: TenantSignupVerification) =>
      keyless.post<TenantSignupReceipt>(Endpoint.AUTH_TENANT_VERIFY_OTP, {
        otp: trimmedText(otp),
        password,
        username: signupEmail(email),
      }),
    tenantSignupStatus: (statusToken: string) =>
      keyless.post<TenantSignupReceipt>('tenant/signup/status', { statusToken }, { ...NO_CACHE, ...STAFF_WAITS }),
    listTenantApprovals: () => api.get('admin/tenant-approvals', NO_CACHE),
    decideTenantApproval: (approvalId: Id, decision: string, reason?: string) =>
      keyless.post(path`admin/tenant-approvals/${approvalId}/${decision}`, decision === 'reject' ? { reason } : {}),
  });
}
