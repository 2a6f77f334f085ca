import { failure } from '@brivel/api/testing';
import { authStore } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { expect, test, vi } from 'vitest';
import { createLoginFlow } from '../login/login-flow';
import { ANA, serveAuth } from '../testing/auth-service';
import { configureGoogleSignIn, isGoogleSignInOffered } from './google-sign-in';

const EXCHANGE = 'POST auth/google';
const jwt = (claims: object) => `h.${btoa(JSON.stringify(claims))}.s`;
const tokensOf = (claims: object) => async () => ({ idToken: jwt(claims) });
const failing = (error: unknown) => () => Promise.reject(error);

function installGoogle(methods: object = {}) {
  const done = async () => undefined;
  const module = { configure: vi.fn(done), hasPlayServices: done, signIn: done, getTokens: tokensOf({ email: ANA }) };
  testDevice.buildConfig.GOOGLE_WEB_CLIENT_ID = 'client';
  testDevice.googleSignIn = { ...module, ...methods };
  return module;
}

test('is offered only with the client id, the module and the build’s consent', () => {
  const { configure } = installGoogle();
  configureGoogleSignIn();
  expect(configure).toHaveBeenCalledWith({ webClientId: 'client', offlineAccess: false });
  expect(isGoogleSignInOffered()).toBe(true);

  for (const takeAway of [
    () => (testDevice.buildConfig.GOOGLE_WEB_CLIENT_ID = ''),
    () => (testDevice.googleSignIn = null),
    () => (testDevice.buildConfig.GOOGLE_SIGN_IN_ENABLED = 'false'),
  ]) {
    installGoogle();
    takeAway();
    expect(isGoogleSignInOffered()).toBe(false);
  }
});

test('asks the looked-up workspace, but signs in to the one that the token names', async () => {
  const service = serveAuth({ [EXCHANGE]: { token: jwt({ aud: ['luna'] }) } });
  installGoogle();
  await createLoginFlow().signInWithGoogle();
  expect(service.requestsTo(EXCHANGE)).toMatchObject([{ headers: { 'tenant-name': 'sol' } }]);
  expect(authStore.getState()).toMatchObject({ tenantSlug: 'luna', profileId: 7, profileRole: 'MANAGER' });
});

test.each([
  [null, { signIn: failing(Object.assign(new Error('Cancelled'), { code: 'SIGN_IN_CANCELLED' })) }],
  ['No Play services.', { hasPlayServices: failing(new Error('No Play services.')) }],
  ['Sign in failed. Please try again.', { signIn: failing(new Error('x'.repeat(200))) }],
  ['Google did not return an ID token.', { getTokens: async () => ({}) }],
  ['Could not read email from Google.', { getTokens: tokensOf({}) }],
  [expect.stringContaining('No workspace found'), { getTokens: tokensOf({ email: 'bo@else.test' }) }],
  ['Login succeeded but no token was returned.', {}],
])('ends signed out with the error %s', async (error, methods) => {
  serveAuth({ [EXCHANGE]: {} });
  installGoogle(methods);
  const flow = createLoginFlow();
  await flow.signInWithGoogle();
  expect(flow.getState()).toMatchObject({ error, busy: null, stage: 'landing' });
  expect(authStore.getState().isAuthenticated).toBe(false);
});

test.each([
  [401, 'Google sign-in was refused. Enter your email or mobile and tap Next to continue.'],
  [403, 'Ask your manager.'],
])('a service that refuses the account with %i reads "%s"', async (status, error) => {
  serveAuth({ [EXCHANGE]: failure(status, 'Ask your manager.') });
  installGoogle();
  const flow = createLoginFlow();
  await flow.signInWithGoogle();
  expect(flow.getState().error).toBe(error);
});
