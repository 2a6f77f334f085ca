import { failure, heldReply, inTurn, type Script } from '@brivel/api/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { ANA, lookupOf, serveAuth, SIGNUP_STATUS, VERIFY_SIGNUP } from '../testing/auth-service';
import { createSignupFlow } from './signup-flow';
import { signupLoginHandoff } from './signup-rules';

const READY = { status: 'READY', domainName: 'sol' };

beforeEach(() => void vi.useFakeTimers());

function start(email: string, script: Script = {}) {
  const service = serveAuth({ [VERIFY_SIGNUP]: { status: 'PENDING_APPROVAL', statusToken: 's1' }, ...script });
  const exits = { toLogin: vi.fn(), toNewBusiness: vi.fn(), leave: vi.fn() };
  const flow = createSignupFlow(exits);
  flow.setEmail(email);
  return { service, exits, flow };
}

async function signUp(script: Script, password = ' secret ') {
  const started = start(ANA, script);
  const { flow } = started;
  await flow.sendCode();
  flow.setCode('4821');
  flow.verifyCode();
  flow.setPassword(password);
  await flow.completeSignup();
  return started;
}

test('an address without a workspace goes on to the new business, and gets no code', async () => {
  const { service, exits, flow } = start(' bo@else.test ');
  await flow.sendCode();
  expect(exits.toNewBusiness).toHaveBeenCalledWith('bo@else.test');
  expect(service.sent()).toEqual([lookupOf('bo@else.test')]);
});

test.each(['1234567', '        '])('the password "%s" is not sent', async (password) => {
  const { service, flow } = await signUp({}, password);
  expect(flow.getState().error).toBe('Password must be at least 8 characters.');
  expect(service.sent()).not.toContain(VERIFY_SIGNUP);
});

test('asks every 30 seconds, also after a failure, until the workspace is ready', async () => {
  const { service, exits, flow } = await signUp({ [SIGNUP_STATUS]: inTurn(failure(400, 'Later.'), READY) });
  expect(service.requestsTo(VERIFY_SIGNUP)).toMatchObject([{ body: { password: 'secret', otp: '4821' } }]);
  await vi.advanceTimersByTimeAsync(29_000);
  expect(service.sent()).not.toContain(SIGNUP_STATUS);
  await vi.advanceTimersByTimeAsync(2000);
  await vi.waitFor(() => expect(flow.getState().error).toBe('Later.'));
  await vi.advanceTimersByTimeAsync(120_000);
  expect(exits.toLogin.mock.calls).toEqual([[{ username: ANA, tenantSlug: 'sol', authMode: 'password' }]]);
  expect(service.requestsTo(SIGNUP_STATUS)).toHaveLength(2);
});

test('a rejection ends the asking', async () => {
  const { service, flow } = await signUp({ [SIGNUP_STATUS]: { status: 'REJECTED', statusToken: 's1' } });
  await vi.advanceTimersByTimeAsync(120_000);
  expect(flow.getState().message).toContain('declined');
  expect(service.requestsTo(SIGNUP_STATUS)).toHaveLength(1);
});

test('Back drops the reply that is on its way, and stops asking', async () => {
  const status = heldReply();
  const { service, exits, flow } = await signUp({ [SIGNUP_STATUS]: status.reply });
  await vi.advanceTimersByTimeAsync(30_000);
  flow.back();
  await status.release(READY);
  await vi.advanceTimersByTimeAsync(120_000);
  expect(exits.toLogin).not.toHaveBeenCalled();
  expect(flow.getState()).toMatchObject({ step: 'otp', message: null });
  expect(service.requestsTo(SIGNUP_STATUS)).toHaveLength(1);
});

test.each([
  ['READY', ' Sol_2 ', 'Sol_2'],
  ['READY', 'NULL', undefined],
  ['READY', 'undefined', undefined],
  ['READY', '-sol', undefined],
  ['READY', 's'.repeat(64), undefined],
  ['PROVISIONING', 'sol', undefined],
] as const)('the hand-off of a %s receipt naming "%s"', (status, domainName, tenantSlug) => {
  const receipt = { status, domainName };
  expect(signupLoginHandoff(' Ana@Sol.test ', receipt)).toEqual({ username: ANA, tenantSlug, authMode: 'password' });
  expect(signupLoginHandoff('ana', receipt)).toEqual({ authMode: 'password' });
});
