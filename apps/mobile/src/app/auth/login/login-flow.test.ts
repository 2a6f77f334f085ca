import { sessionRepository } from '@brivel/api';
import { failure, heldReply, inTurn, settle } from '@brivel/api/testing';
import { authStore, getActiveCashierSession, getPinClockInEvent, workspaceStore } from '@brivel/core';
import { signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { describe, expect, test, vi } from 'vitest';
import type { AuthMode } from '../../common';
import { isOverlayPostPinPromptPending } from '../overlay-permission/overlay-permission-storage';
import {
  ANA,
  ANA_PROFILE,
  codeFor,
  lookupOf,
  PROFILE,
  serveAuth,
  SIGN_IN,
  watchDemoActivations,
} from '../testing/auth-service';
import { createLoginFlow } from './login-flow';
import { changeAccount } from './staff-sign-in';

function atCredentials(authMode: AuthMode, secret = '') {
  const flow = createLoginFlow();
  flow.open({ username: ANA, tenantSlug: 'sol', authMode });
  flow.setSecret(authMode, secret);
  return flow;
}

describe('finding the workspace', () => {
  test.each([
    ['NULL', 'No tenant found for this account.'],
    [undefined, 'No tenant found for this account.'],
    [failure(400, 'Account suspended.'), 'Account suspended.'],
  ])('an answer of %s keeps the landing stage', async (answer, error) => {
    serveAuth({ [lookupOf(ANA)]: answer });
    const flow = createLoginFlow({ username: ANA });
    await flow.next();
    expect(flow.getState()).toMatchObject({ stage: 'landing', error, busy: null });
    expect(getActiveCashierSession().tenantName).toBeFalsy();
  });

  test('a mobile number gets its country code, and Back forgets all but the account', async () => {
    serveAuth({ [lookupOf('15055550100')]: ' sol ' });
    const flow = createLoginFlow({ username: '5055550100' });
    await flow.next();
    expect(flow.getState()).toMatchObject({ stage: 'credentials', workspace: 'sol' });
    flow.switchToPin();
    flow.setSecret('pin', '123');
    flow.back();
    expect(flow.getState()).toMatchObject({
      stage: 'landing',
      account: '5055550100',
      workspace: '',
      mode: 'password',
      secrets: { pin: '' },
    });
  });
});

test('a service that never answers frees the address again', async () => {
  serveAuth({ [lookupOf(ANA)]: heldReply().reply });
  vi.useFakeTimers();
  const flow = createLoginFlow({ username: ANA });
  await Promise.all([flow.next(), vi.advanceTimersByTimeAsync(20_000)]);
  expect(flow.getState()).toMatchObject({ busy: null, error: 'The request timed out. Please retry.' });
});

describe('signing in', () => {
  test('Back frees the form at once, and the token that follows signs nobody in', async () => {
    const [token, lookup] = [heldReply(), heldReply()];
    serveAuth({ [SIGN_IN]: token.reply, [lookupOf(ANA)]: lookup.reply });
    const flow = atCredentials('password', 'secret');
    void flow.signIn();
    await settle();
    flow.back();
    void flow.next();
    await token.release({ token: 'bearer-2' });
    expect(flow.getState().busy).toBe('lookup');
    expect([authStore.getState().token, getActiveCashierSession().bearerToken]).toEqual([null, null]);
  });

  test('a PIN marks the overlay prompt before the account opens, then offers the clock-in', async () => {
    const service = serveAuth({ [SIGN_IN]: { jwttoken: ' bearer-2 ' } });
    const setAuth = authStore.setAuth.bind(authStore);
    let wasMarked: unknown;
    vi.spyOn(authStore, 'setAuth').mockImplementation(async (...args) => {
      wasMarked = await isOverlayPostPinPromptPending();
      await setAuth(...args);
    });
    await atCredentials('pin', '123456').signIn();

    expect(service.requestsTo(SIGN_IN)).toMatchObject([{ headers: { 'tenant-name': 'sol' }, body: { pin: '123456' } }]);
    expect(wasMarked).toBe(true);
    expect(authStore.getState()).toMatchObject({ tenantSlug: 'sol', profileName: 'Ana Ruiz', storeId: 3 });
    expect(getPinClockInEvent()).toMatchObject({ tenant: 'sol', userId: 7, employeeName: 'Ana Ruiz' });
  });

  test('at the register takes the device over from whoever was signed in', async () => {
    serveAuth();
    await signInForTest({ tenant: 'acme', storeId: 9 });
    await sessionRepository.setActiveDrawer({ id: 7 });
    await workspaceStore.selectDrawer(7);
    await changeAccount('bearer-2', { mode: 'pin', workspace: 'sol' });
    expect(authStore.getState()).toMatchObject({ tenantSlug: 'sol', token: 'bearer-2', storeId: 3 });
    expect(workspaceStore.getState().selectedDrawerId).toBeNull();
    // Only with the account's own credentials does the session name its cashier, station and drawer.
    expect(getActiveCashierSession()).toMatchObject({ tenantName: 'sol', bearerToken: 'bearer-2', drawerId: null });
    expect(getPinClockInEvent()).toMatchObject({ tenant: 'sol', userId: 7 });
  });

  test('goes to the workspace shown, though another screen has changed the session’s tenant', async () => {
    const service = serveAuth();
    const flow = atCredentials('otp', ' 4821 ');
    await sessionRepository.saveTenantSlug('other');
    await flow.signIn();
    expect(service.requestsTo(SIGN_IN)).toMatchObject([
      { headers: { 'tenant-name': 'sol' }, body: { password: '4821', asOTP: true } },
    ]);
    expect(await isOverlayPostPinPromptPending()).toBe(false);
  });

  test.each([
    ['password', '   ', undefined, 'Password is required.'],
    ['pin', '12345', undefined, 'Enter your 6-digit cashier PIN.'],
    ['otp', ' 123 ', undefined, 'Enter the OTP code.'],
    ['password', 'secret', {}, 'Login succeeded but no token was returned.'],
    ['password', 'secret', failure(401), 'Incorrect password.'],
    ['pin', '123456', failure(401), 'Sign in failed. Please try again.'],
  ] as const)('%s "%s" answered with %s signs nobody in', async (mode, secret, answer, error) => {
    const service = serveAuth({ [SIGN_IN]: answer });
    const flow = atCredentials(mode, secret);
    await flow.signIn();
    expect(flow.getState()).toMatchObject({ error, busy: null, secrets: { [mode]: secret } });
    expect(service.requestsTo(SIGN_IN)).toHaveLength(answer ? 1 : 0);
    expect(authStore.getState().isAuthenticated).toBe(false);
  });

  test.each([
    ['accepted', { token: 't' }, ['secret'], true],
    ['refused', failure(401), ['secret', 'secret '], true],
    ['turned away as one too many', failure(429), ['secret'], false],
    ['not answered', new Error('unreachable'), ['secret'], false],
  ])('a password with a blank whose trimmed form is %s', async (_, first, sent, isAuthenticated) => {
    const service = serveAuth({ [SIGN_IN]: first instanceof Error ? first : inTurn(first, { token: 't' }) });
    vi.useFakeTimers();
    // The client waits between its own retries of a lost request.
    await Promise.all([atCredentials('password', 'secret ').signIn(), vi.advanceTimersByTimeAsync(10_000)]);
    const passwords = service.requestsTo(SIGN_IN).map(({ body }) => Object(body).password);
    expect([...new Set(passwords)]).toEqual(sent);
    expect(authStore.getState().isAuthenticated).toBe(isAuthenticated);
  });

  test.each([
    ['password', new TypeError('Network request failed'), 'Could not reach Brivel.'],
    ['pin', new TypeError('Network request failed'), 'Could not reach Brivel.'],
    ['password', heldReply().reply, 'Could not reach Brivel.'],
    ['password', failure(503), 'Brivel could not check your sign-in'],
    ['password', failure(429), 'Too many attempts.'],
  ] as const)('a %s that was never checked is not called wrong (%#)', async (mode, answer, said) => {
    serveAuth({ [SIGN_IN]: answer });
    vi.useFakeTimers();
    const flow = atCredentials(mode, '123456');
    void flow.signIn();
    await vi.advanceTimersByTimeAsync(20_000);
    expect(flow.getState()).toMatchObject({ busy: null, error: expect.stringContaining(said) });
  });

  test('a right password is not called wrong because its token can’t be stored', async () => {
    serveAuth();
    testDevice.hasSecureStore = false;
    const flow = atCredentials('password', 'secret');
    await flow.signIn();
    expect(flow.getState().error).toBe('Sign in failed. Please try again.');
  });

  test('a profile that arrives after another sign-in is not written to that account', async () => {
    const profile = heldReply();
    const service = serveAuth({ [PROFILE]: profile.reply });
    const signingIn = atCredentials('password', 'secret').signIn();
    await vi.waitFor(() => expect(service.sent()).toContain(PROFILE));
    await authStore.setAuth('someone-else', 'other');
    await profile.release(ANA_PROFILE);
    await signingIn;
    expect(authStore.getState().profileId).toBeNull();
  });
});

describe('one-time codes', () => {
  test.each([
    ['requestCode', 'x'.repeat(119), 'x'.repeat(119)],
    ['requestCode', 'x'.repeat(120), 'Unable to send OTP. Try again later or use password login.'],
    ['requestCode', 'Something went wrong', 'Unable to send OTP. Try again later or use password login.'],
    ['resendCode', 'Something went wrong', 'Something went wrong'],
    ['resendCode', 'x'.repeat(120), 'Could not resend code.'],
  ] as const)('%s refused (%#)', async (operation, said, error) => {
    serveAuth({ [codeFor(ANA)]: failure(400, said) });
    const flow = atCredentials('password');
    await flow[operation]();
    expect(flow.getState()).toMatchObject({ error, mode: 'password', codeBusy: false });
  });

  test.each([new TypeError('Network request failed'), failure(504)])(
    'one press asks for one code, though its answer is lost (%#)',
    async (answer) => {
      const service = serveAuth({ [codeFor(ANA)]: answer });
      vi.useFakeTimers();
      await Promise.all([atCredentials('password').requestCode(), vi.advanceTimersByTimeAsync(20_000)]);
      expect(service.requestsTo(codeFor(ANA))).toHaveLength(1);
    },
  );

  test('a resend that fails takes back the word that a new code was sent', async () => {
    serveAuth({ [codeFor(ANA)]: inTurn({}, failure(400, 'Later.')) });
    const flow = atCredentials('otp');
    await flow.resendCode();
    await flow.resendCode();
    expect(flow.getState()).toMatchObject({ error: 'Later.', message: null });
  });

  test('a code that is sent after Back leaves the landing stage alone', async () => {
    const code = heldReply();
    serveAuth({ [codeFor(ANA)]: code.reply });
    const flow = atCredentials('password');
    const requesting = flow.requestCode();
    flow.back();
    expect(flow.getState().codeBusy).toBe(false);
    await settle();
    await code.release({});
    await requesting;
    expect(flow.getState()).toMatchObject({ mode: 'password', message: null, codeBusy: false });
  });
});

describe('the demo addresses', () => {
  test('the general one ignores the other parameters and waits for a choice', async () => {
    const service = serveAuth();
    const started = watchDemoActivations();
    const flow = createLoginFlow();
    flow.open({ username: ' Demo@brivel.test', tenantSlug: 'sol' });
    expect(flow.getState()).toMatchObject({ stage: 'demoBusiness', workspace: '', busy: null });
    await Promise.all([flow.startDemo('restaurant'), flow.startDemo('cannabis')]);
    expect(started).toEqual(['restaurant']);
    expect(service.sent()).toEqual([]);
  });

  test('the dispensary’s starts by itself, but only once', async () => {
    serveAuth();
    vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('The disk is full.'));
    const flow = createLoginFlow({ username: 'cannabis@brivel.test' });
    flow.open({ username: 'cannabis@brivel.test' });
    await vi.waitFor(() => expect(flow.getState()).toMatchObject({ error: 'The disk is full.', busy: null }));
    flow.back();
    await flow.next();
    expect(flow.getState()).toMatchObject({ stage: 'demoBusiness', busy: null, error: null });
  });
});
