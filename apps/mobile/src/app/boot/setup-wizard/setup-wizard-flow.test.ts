import { onboardingRepository, WAIT_MS } from '@brivel/api';
import { failure, heldReply, inTurn, settle, shown, type Script } from '@brivel/api/testing';
import { authStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { ACTIVE_POLICY, serveBusiness } from '../../../testing/business-service';
import { createSetupWizardFlow, SETUP_STEPS, type SetupWizardForm } from './setup-wizard-flow';
import { plainAmount, plainRate } from './typed-numbers';

const REGULATOR = 'GET cannabis-compliance/stores/3/transition-status';
const CONNECTED = { rldEnvironment: 'PRODUCTION', rldOrganizationId: 1, rldLocationId: 2, maskedToken: '…9f' };
const DISPENSARY = { 'GET account-settings': { businessType: 'cannabis' } };

const isFlagSet = async () => (await onboardingRepository.getCompletionFlags()).setupComplete;

async function openWizard(entries: Partial<SetupWizardForm> = { termsAccepted: true }) {
  const flow = await shown(createSetupWizardFlow());
  const onComplete = vi.fn<() => void>();
  flow.edit(entries);
  /** Presses on until the wizard stops or has come to its last question. */
  async function walk() {
    for (const _ of SETUP_STEPS) if (flow.getState().step !== 'menu') await flow.next(onComplete);
    return flow.getState().step;
  }
  return { ...flow, onComplete, walk, finish: () => flow.next(onComplete) };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test.each([
  ['8,25', '8.25', '8.25'],
  [' 8.25 %', '8.25', '8.25'],
  ['8,125', '8.125', '8125'],
  ['$1,234,567.50', '1.234.567.50', '1234567.50'],
  ['1,2345', '1.2345', '1.2345'],
])('"%s" is the rate %s and the amount %s', (typed, rate, amount) => {
  expect([plainRate(typed), plainAmount(typed)]).toEqual([rate, amount]);
});

test('a restaurant accepts the terms, saves its numbers as they were meant, and never asks the regulator', async () => {
  const service = serveBusiness();
  const wizard = await openWizard({ taxRate: '8,25%', exciseTaxRate: '12', initialCash: '$1,200' });
  expect(await wizard.walk()).toBe('terms');
  wizard.edit({ termsAccepted: true });
  await wizard.walk();
  await Promise.all([wizard.finish(), wizard.finish()]);

  expect(service.bodiesOf('PUT configuration')).toMatchObject([
    { parameter: 'Tax', value: '8.25' },
    { parameter: 'initialCash', value: '1200' },
    { parameter: 'terms_and_conditions', value: '1' },
  ]);
  expect(service.sent()).not.toContain(REGULATOR);
  expect(service.sent()).toContain('POST station');
  expect(await isFlagSet()).toBe(true);
  expect(wizard.onComplete).toHaveBeenCalledOnce();
});

test("nobody passes before the profile is read; its type wins over the account's", async () => {
  const profile = heldReply();
  serveBusiness({ 'GET account-settings': profile.reply, [REGULATOR]: {} });
  const wizard = await openWizard();
  expect(await wizard.walk()).toBe('welcome');
  await profile.release({ businessType: 'cannabis' });
  expect(authStore.getState().businessType).toBe('cannabis');
  expect(await wizard.walk()).toBe('integration');
});

test('a dispensary passes only with the latest check, and is sent back when the connection is lost', async () => {
  const slowCheck = heldReply();
  const service = serveBusiness({ ...DISPENSARY, [REGULATOR]: slowCheck.reply });
  const wizard = await openWizard();
  service.script[REGULATOR] = inTurn(failure(400), CONNECTED, {});
  await wizard.checkConnection();
  await slowCheck.release(CONNECTED);
  expect(await wizard.walk()).toBe('integration');
  expect(wizard.getState().checkError).toMatch(/^Unable to check your DAV2I connection/);

  await wizard.checkConnection();
  expect(await wizard.walk()).toBe('menu');
  await wizard.finish();
  const error = 'Connect and verify this store with DAV2I before finishing setup.';
  expect(wizard.getState()).toMatchObject({ step: 'integration', error, checkError: null, saving: false });
  expect(service.sent().filter((call) => !call.startsWith('GET'))).toEqual([]);
});

test('a refused setting leaves the wizard unfinished, and it can be finished again', async () => {
  const refusedOnce = inTurn(failure(400, 'Not now.'), {});
  const service = serveBusiness({ ...DISPENSARY, [REGULATOR]: CONNECTED, 'PUT configuration': refusedOnce });
  const wizard = await openWizard({ termsAccepted: true, taxIncluded: true });
  await wizard.walk();
  await wizard.finish();
  expect([wizard.getState().error, await isFlagSet()]).toEqual(['Not now.', false]);
  await wizard.finish();
  expect([wizard.getState().error, await isFlagSet()]).toEqual([null, true]);
  expect(service.requests.map(({ body }) => body)).toContainEqual({ name: 'taxIncluded', value: '1', storeId: 3 });
});

test('a setting that gets no answer gives the filled wizard back once staff have waited', async () => {
  serveBusiness({ 'PUT configuration': () => new Promise(() => undefined) });
  const wizard = await openWizard({ termsAccepted: true, taxRate: '8' });
  await wizard.walk();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  void wizard.finish();
  await vi.advanceTimersByTimeAsync(WAIT_MS.staff);
  expect(wizard.getState()).toMatchObject({ step: 'menu', form: { taxRate: '8' }, saving: false });
  expect(wizard.getState().error).toBeTruthy();
});

test('a session that ends during the last writes leaves no finished wizard for the next business', async () => {
  const station = heldReply();
  serveBusiness({ 'POST station': station.reply });
  const wizard = await openWizard();
  await wizard.walk();
  void wizard.finish();
  await settle();
  await authStore.clearAuth();
  await station.release({ id: 1 });
  expect([await isFlagSet(), authStore.getState().businessType]).toEqual([false, null]);
});

const entry = (title: string) => ({ title, contentMarkdown: 'Text' });

test.each<[Script[string], string]>([
  [{ sections: [entry('Terms')], disclosures: [entry('Cannabis')] }, 'Terms\nText\n\nCannabis\nText'],
  [{ bundleVersion: 'v2' }, 'No active legal copy returned.'],
  [failure(400), 'Current legal policy is unavailable. You can retry from Legal settings.'],
])('the legal text (%#)', async (policy, legalText) => {
  serveBusiness({ [ACTIVE_POLICY]: policy });
  expect((await openWizard()).getState().legalText).toBe(legalText);
});
