import { failure, heldReply, settle, type Script } from '@brivel/api/testing';
import { signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import { serveAuth, watchDemoActivations } from '../testing/auth-service';
import { getMobileDemoProvisioningStatus, verifyMobileDemoOtp } from './demo-access-client';
import { cooldownSeconds, createDemoAccessFlow, type DemoContact } from './demo-access-flow';

const START = 'POST public/demo/access/start';
const RESEND = 'POST public/demo/access/resend';
const VERIFY = 'POST public/demo/access/verify-local';
const CHALLENGE = { challengeId: 'c1', maskedEmail: 'a***@sol.test', resendAvailableAt: 0 };
const CONTACT = { name: ' Ana ', businessName: 'Sol', email: 'Ana@Sol.test', phone: '505', consent: true };

function fillIn(script: Script = {}, contact: Partial<DemoContact> = {}) {
  const service = serveAuth({ [START]: CHALLENGE, ...script });
  const flow = createDemoAccessFlow();
  flow.setContact({ ...CONTACT, ...contact });
  flow.setCode('123456');
  return { service, flow };
}

test('carries nothing of a session, and opens the business that the service confirms', async () => {
  const { service, flow } = fillIn({ [VERIFY]: { businessType: 'RESTAURANT' } }, { business: 'cannabis' });
  await signInForTest();
  const started = watchDemoActivations();
  await flow.start();
  await flow.verify();
  expect(service.requests.map(({ body }) => body)).toMatchObject([
    { name: 'Ana', email: 'ana@sol.test', businessType: 'CANNABIS', consentToContact: true, source: 'mobile-demo' },
    { challengeId: 'c1', otp: '123456' },
  ]);
  expect(service.requests.flatMap(({ headers }) => Object.keys(headers))).toEqual(['content-type', 'content-type']);
  expect(started).toEqual(['restaurant']);
});

test.each([
  [{ phone: ' ' }, CHALLENGE, 'Enter your name, business, email, and phone number.'],
  [{ email: 'ana@sol' }, CHALLENGE, 'Enter a valid email address.'],
  [{ consent: false }, CHALLENGE, 'Accept the privacy and contact consent to continue.'],
  [{}, failure(429, 'Slow down'), 'Too many requests. Please wait and try again.'],
  [{}, failure(404, 'No route'), 'The demo service is not available.'],
  [{}, failure(410, ' Used up. '), 'Used up.'],
  [{}, failure(410), 'This demo request is invalid or expired.'],
  [{}, new Response('<html>', { status: 500 }), 'We could not continue the demo setup.'],
])('%j stays on the form (%#)', async (contact, answer, message) => {
  const { flow } = fillIn({ [START]: answer }, contact);
  await flow.start();
  expect(flow.getState()).toMatchObject({ step: 'contact', busy: false, message });
});

test.each([
  ['restaurant', 'otp', 'The demo business type is unavailable.'],
  ['CANNABIS', 'provisioning', 'The disk is full.'],
])('a failure after the answer "%s" leaves the step %s', async (businessType, step, message) => {
  const { flow } = fillIn({ [VERIFY]: { businessType } });
  vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('The disk is full.'));
  await flow.start();
  await flow.verify();
  expect(flow.getState()).toMatchObject({ step, message, busy: false });
});

test('a code that is confirmed after the screen was left takes nobody into a demo', async () => {
  const answer = heldReply();
  const { flow } = fillIn({ [VERIFY]: answer.reply });
  const started = watchDemoActivations();
  await flow.start();
  const verifying = flow.verify();
  await settle();
  flow.close();
  await answer.release({ businessType: 'RESTAURANT' });
  await verifying;
  expect(started).toEqual([]);
});

test('a service that never answers frees the form again', async () => {
  vi.useFakeTimers();
  const { flow } = fillIn({ [START]: heldReply().reply });
  await Promise.all([flow.start(), vi.advanceTimersByTimeAsync(20_000)]);
  expect(flow.getState()).toMatchObject({ busy: false, message: 'The request timed out. Please retry.' });
});

test('a new code waits for the cooldown and replaces the challenge', async () => {
  vi.useFakeTimers();
  const { service, flow } = fillIn({
    [START]: { ...CHALLENGE, resendAvailableAt: Date.now() + 1500 },
    [RESEND]: { ...CHALLENGE, challengeId: 'c2' },
  });
  await flow.start();
  onTestFinished(flow.runCooldownClock());
  for (const seconds of [2, 1]) {
    expect(cooldownSeconds(flow.getState())).toBe(seconds);
    await flow.resend();
    vi.advanceTimersByTime(1000);
  }
  await flow.resend();
  expect(service.sent()).toEqual([START, RESEND]);
  expect(flow.getState()).toMatchObject({ challenge: { challengeId: 'c2' }, code: '' });
});

test('a remote demo is never asked of the production service', async () => {
  const service = serveAuth({ 'POST https://demo.test/public/demo/access/status': { status: 'READY' } });
  await expect(verifyMobileDemoOtp('c1', '123456')).rejects.toThrow('isolated demo service');
  expect(service.sent()).toEqual([]);
  testDevice.buildConfig.DEMO_SERVICE_URL = 'https://demo.test';
  expect(await getMobileDemoProvisioningStatus('p1')).toEqual({ status: 'READY' });
});
