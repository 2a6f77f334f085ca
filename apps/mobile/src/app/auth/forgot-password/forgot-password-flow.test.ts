import { failure } from '@brivel/api/testing';
import { expect, test } from 'vitest';
import { ANA, codeFor, lookupOf, serveAuth } from '../testing/auth-service';
import { createForgotPasswordFlow } from './forgot-password-flow';

const BO = 'bo@luna.test';

test.each([
  [' luna ', 'luna'],
  ['NULL', 'sol'],
  ['', 'sol'],
])('with "%s" in the workspace field the code is sent for %s', async (tenantSlug, used) => {
  const service = serveAuth();
  const flow = createForgotPasswordFlow({ username: ANA, tenantSlug });
  await flow.sendCode();
  expect(service.requestsTo(codeFor(ANA))).toMatchObject([{ headers: { 'tenant-name': used } }]);
  expect(flow.loginParams()).toEqual({ username: ANA, tenantSlug: used, authMode: 'otp' });
});

test.each([
  ['is looked up anew', null, 'luna'],
  ['stays as it was typed', 'mar', 'mar'],
])('the workspace of a corrected address %s', async (_, typed, used) => {
  const service = serveAuth({ [lookupOf(BO)]: 'luna' });
  const flow = createForgotPasswordFlow({ username: ANA, tenantSlug: 'mar' });
  if (typed) flow.setWorkspace(typed);
  flow.setAccount(BO);
  await flow.sendCode();
  expect(service.requestsTo(codeFor(BO))).toMatchObject([{ headers: { 'tenant-name': used } }]);
  expect(flow.loginParams()).toEqual({ username: BO, tenantSlug: used, authMode: 'otp' });
});

test.each([
  ['505555', undefined, 'Enter a valid 10-digit US mobile number.'],
  ['bo@else.test', undefined, 'No workspace found for this account.'],
  ['demo@brivel.test', undefined, 'The local demo uses the business picker; no OTP is sent.'],
  [ANA, failure(400, 'x'.repeat(139)), 'x'.repeat(139)],
  [ANA, failure(400, 'x'.repeat(140)), 'Unable to send reset code.'],
])('no code for %s (%#)', async (username, answer, error) => {
  serveAuth({ [codeFor(ANA)]: answer });
  const flow = createForgotPasswordFlow({ username });
  await flow.sendCode();
  expect(flow.getState()).toMatchObject({ sent: false, busy: false, error });
});
