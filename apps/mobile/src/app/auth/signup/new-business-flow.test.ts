import { failure, heldReply, inTurn, type Script } from '@brivel/api/testing';
import { authStore, createLocalDemoSession, installLocalDemoSession } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { ANA, PROFILE, serveAuth, SIGN_IN, SIGNUP_STATUS, VERIFY_SIGNUP } from '../testing/auth-service';
import { loadSignupApprovalSession, saveSignupApprovalSession } from './approval-session';
import { createNewBusinessFlow } from './new-business-flow';

const KEY = 'brivel.signup.approval';
const PENDING = { status: 'PENDING_APPROVAL', statusToken: 's1' } as const;
const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds);

beforeEach(() => void vi.useFakeTimers());

async function open(email?: string) {
  const flow = createNewBusinessFlow(email);
  const close = flow.open(email);
  onTestFinished(close);
  await pass();
  return { flow, close };
}

async function fillIn(script: Script, { code = '4821', password = 'secret 1 ' } = {}) {
  const service = serveAuth(script);
  const opened = await open(ANA);
  await opened.flow.sendCode();
  opened.flow.setCode(code);
  opened.flow.setPassword(password);
  return { service, ...opened };
}

test('an address for which the service names no tenant gets no code', async () => {
  const service = serveAuth();
  const { flow } = await open('bo@else.test');
  await flow.sendCode();
  expect(flow.getState()).toMatchObject({ step: 'email', error: expect.stringContaining('Could not create') });
  expect(service.requests).toHaveLength(1);
});

test.each([
  [{ code: ' 123 ' }, 'Enter the code from your email.'],
  [{ password: '1234567' }, 'Password must be at least 8 characters.'],
  [{}, 'Signup failed. Try again or contact support.'],
])('%j ends in "%s"', async (typed, error) => {
  const { flow } = await fillIn({ [VERIFY_SIGNUP]: failure(400, 'x'.repeat(220)) }, typed);
  await flow.createWorkspace();
  expect(flow.getState()).toMatchObject({ error, busy: false, step: 'otp' });
});

test('a workspace that is ready signs its owner in, to the end although the screen closes', async () => {
  const { service, flow, close } = await fillIn({ [VERIFY_SIGNUP]: { status: 'READY' }, [PROFILE]: { id: 1 } });
  await saveSignupApprovalSession({ email: 'old@sol.test', receipt: PENDING });
  onTestFinished(authStore.subscribe(({ isAuthenticated }) => isAuthenticated && close()));
  await flow.createWorkspace();
  expect(service.requestsTo(SIGN_IN)).toMatchObject([{ body: { password: 'secret 1 ', remember: true } }]);
  expect(authStore.getState()).toMatchObject({
    tenantSlug: 'sol',
    publicMobileSignup: true,
    profileName: ANA,
    profileRole: 'ADMIN',
  });
  expect(testDevice.stored.has(KEY)).toBe(false);
});

test('a sign-in that answers after the screen has closed opens no account', async () => {
  const signIn = heldReply();
  const { service, flow, close } = await fillIn({ [SIGN_IN]: signIn.reply });
  const creating = flow.createWorkspace();
  await vi.waitFor(() => expect(service.sent()).toContain(SIGN_IN));
  close();
  await signIn.release({ token: 't' });
  await creating;
  expect(authStore.getState().isAuthenticated).toBe(false);
});

test('a pending request is stored and checked while the app is in front, until it is decided', async () => {
  const { service, flow } = await fillIn({
    [VERIFY_SIGNUP]: PENDING,
    [SIGNUP_STATUS]: inTurn({ status: 'FAILED' }, failure(400, 'Later.'), { status: 'REJECTED' }),
  });
  const checks = () => service.requestsTo(SIGNUP_STATUS).map(({ body }) => body);
  await flow.createWorkspace();
  await vi.waitFor(() => expect(flow.getState()).toMatchObject({ receipt: { status: 'FAILED' }, password: '' }));
  await pass(5000);
  await vi.waitFor(() => expect(flow.getState()).toMatchObject({ receipt: { status: 'FAILED' }, error: 'Later.' }));

  testDevice.changeAppState('background');
  await pass(20_000);
  expect(checks()).toHaveLength(2);
  testDevice.changeAppState('active');
  await vi.waitFor(() => expect(flow.getState().receipt?.status).toBe('REJECTED'));
  await pass(20_000);
  expect(checks()).toEqual(Array.from({ length: 3 }, () => ({ statusToken: 's1' })));
  expect(await loadSignupApprovalSession()).toMatchObject({ email: ANA, receipt: { status: 'REJECTED' } });
});

test('starting over drops the late status, and the route’s address is not taken again', async () => {
  const status = heldReply();
  const service = serveAuth({ [SIGNUP_STATUS]: status.reply });
  await saveSignupApprovalSession({ email: ANA, receipt: PENDING });
  const { flow } = await open(ANA);
  await pass(6000);
  await flow.startOver();
  await status.release({ status: 'READY' });
  await pass(20_000);
  expect(service.requestsTo(SIGNUP_STATUS)).toHaveLength(1);
  expect(testDevice.stored.has(KEY)).toBe(false);

  onTestFinished(flow.open(ANA));
  await pass();
  expect(flow.getState()).toMatchObject({ receipt: null, email: '', busy: false, loading: false });
});

const READY_RECORD = JSON.stringify({ email: ANA, receipt: { status: 'READY' } });

test.each([
  [READY_RECORD, undefined, ANA, true],
  [READY_RECORD, ' ANA@sol.test ', ANA, true],
  [READY_RECORD, 'Bo@else.test', 'Bo@else.test', false],
  [READY_RECORD.replace('READY', 'DONE'), undefined, '', false],
  ['{"receipt":{"status":"READY"}}', undefined, '', false],
  ['{', undefined, '', false],
])('with %s stored and the route offering %s', async (stored, offered, email, isRestored) => {
  serveAuth();
  testDevice.stored.set(KEY, stored);
  const { flow } = await open(offered);
  expect(flow.getState()).toMatchObject({ email, loading: false, receipt: isRestored ? { status: 'READY' } : null });
});

test('the stored request does not go behind a demo’s prefix', async () => {
  serveAuth();
  installLocalDemoSession(createLocalDemoSession('restaurant'));
  await saveSignupApprovalSession({ email: ANA, receipt: PENDING });
  expect(testDevice.stored.has(KEY)).toBe(true);
});
