import {
  authStore,
  buildSettings,
  clearLocalDemoSession,
  resetActiveCashierSession,
  setActiveCashierSession,
  setLookedUpTenant,
  startLocalDemoSession,
} from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { expect, onTestFinished, test } from 'vitest';
import { brivelApi } from '../../facade';
import { failure, scriptAppService, type Script, scriptedService } from '../../testing';
import { createAuthDomain, type SignInRequest } from '.';

function setUp(script?: Script) {
  const service = scriptedService(script);
  return { ...service, auth: createAuthDomain(service.client) };
}

const typed = { email: ' ana@cafe.test ', password: ' pw ', otp: '4321', pin: '123456', tenant: ' bar ' };
const named = { userName: 'ana@cafe.test', userRoleModel: { userRole: 'admin' }, remember: false };

test.each<[SignInRequest['method'], object]>([
  ['password', { ...named, password: ' pw ', asOTP: false }],
  ['otp', { ...named, password: '4321', asOTP: true }],
  ['pin', { pin: '123456', remember: false }],
])('a sign-in by %s sends only its own secret, to the named tenant', async (method, body) => {
  const { auth, requests } = setUp({ 'POST authenticate': { jwttoken: 'jwt' } });

  expect(await auth.authenticate({ ...typed, method })).toBe('jwt');
  expect(requests[0]?.body).toEqual(body);
  expect(requests[0]?.headers['x-tenant-name']).toBe('bar');
  expect(requests[0]?.headers).not.toHaveProperty('x-idempotency-key');
});

test.each([[{ token: '', jwttoken: 'jwt' }], [{}], [undefined]])('the reply %j signs nobody in', async (reply) => {
  const { auth } = setUp({ 'POST authenticate': reply });
  await expect(auth.authenticateSession({ ...typed, method: 'pin' })).rejects.toThrow(
    'No token in authentication response',
  );
});

test('nothing about the local demo reaches the service', async () => {
  const { auth, sent } = setUp();
  const email = buildSettings.LOCAL_DEMO_EMAIL;
  const reserved = 'The demo account is reserved for the local demo.';
  const business = { mobileNumber: '1', restaurantName: 'a', countryName: 'USA', businessType: 'retail' };

  expect(await auth.resolveTenant(email, 'USA')).toBe('local_demo');
  await expect(auth.generateOtp(email)).rejects.toThrow('no OTP is sent');
  await expect(auth.startTenantSignup({ ...business, email })).rejects.toThrow(reserved);
  await expect(auth.resendTenantSignupOtp(email)).rejects.toThrow(reserved);
  await expect(auth.verifyTenantSignup({ email, otp: '1', password: 'p' })).rejects.toThrow(reserved);
  await expect(auth.authenticateSession({ method: 'password', email })).rejects.toThrow(
    'Choose Cannabis or Restaurant',
  );

  const { accessToken } = startLocalDemoSession('restaurant');
  onTestFinished(clearLocalDemoSession);
  expect(await auth.authenticateSession({ method: 'pin', tenant: ' Local_Demo_Restaurant ' })).toEqual({
    token: accessToken,
    userRole: 'OWNER',
    username: email,
    roles: ['OWNER', 'ADMIN'],
  });
  expect(sent()).toEqual([]);
});

test('a sign-up trims what was typed, but for the password, and leaves blank extras out', async () => {
  const { auth, requests } = setUp();
  const business = { mobileNumber: '505', restaurantName: 'Cafe', countryName: 'USA', businessType: 'retail' };
  await auth.startTenantSignup({ ...business, email: ' a@b.c ', domainName: ' ', referralCode: ' R1 ' });
  await auth.verifyTenantSignup({ email: ' a@b.c ', otp: ' 12 ', password: ' pw ' });

  expect(requests.map(({ body }) => body)).toEqual([
    { ...business, emailId: 'a@b.c', referralCode: 'R1' },
    { otp: '12', password: ' pw ', username: 'a@b.c' },
  ]);
});

test('a logout is under way before its caller clears the session', async () => {
  const { auth, requests } = setUp();
  const logout = auth.logoutSession();
  expect(requests).toMatchObject([{ path: 'auth/logout', body: {} }]);
  await logout;
});

test.each([
  [' acme ', 'Bearer test-token'],
  ['', 'Bearer test-token'],
  ['bar', undefined],
])('a fingerprint in place of a PIN at "%s" carries %s, and a refused one ends no sign-in', async (tenant, sent) => {
  resetCoreState();
  await signInForTest({ tenant: 'acme' });
  resetActiveCashierSession();
  setLookedUpTenant('bar');
  setActiveCashierSession({ stationId: 4 });
  const verify = 'POST biometric/pin-replacement/verify';
  const { requests } = scriptAppService({ [verify]: failure(401) });
  await expect(brivelApi.auth.biometricPinReplacementVerify({ tenant })).rejects.toThrow();
  const { authorization, 'x-active-station-id': station, 'tenant-name': named } = requests[0]?.headers ?? {};
  expect([authorization, station, named]).toEqual([sent, sent && '4', tenant.trim() || 'acme']);
  expect(authStore.getState().isAuthenticated).toBe(true);
});
