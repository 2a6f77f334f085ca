import { onboardingRepository, WAIT_MS } from '@brivel/api';
import { failure, heldReply, settle, shown, type Script } from '@brivel/api/testing';
import { authStore, workspaceStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { OWNER_STATUS, serveBusiness } from '../../../testing/business-service';
import { createOnboardingFlow } from './onboarding-flow';

const ENTRIES = {
  businessType: 'cannabis',
  restaurantType: 'BBQ',
  adminFirstName: 'Ana',
  adminLastName: 'L',
  adminPin: '123456',
  adminPinConfirm: '123456',
  businessName: 'High Desert',
  contactEmail: 'ana@desert.test',
  address: '1 Plaza',
  city: 'Taos',
  state: 'TX',
} as const;

const isFlagSet = async () => (await onboardingRepository.getCompletionFlags()).profileComplete;

async function atLastStep(ownerSetupComplete = true) {
  const flow = await shown(createOnboardingFlow(ownerSetupComplete));
  const onComplete = vi.fn<() => void>();
  flow.edit(ENTRIES);
  for (let presses = ownerSetupComplete ? 2 : 3; presses > 0; presses--) await flow.next(onComplete);
  return { ...flow, onComplete, complete: () => flow.next(onComplete) };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest({ storeId: null, businessType: null });
});

test("the account's own type decides the first step, and a finished owner's step is passed both ways", async () => {
  authStore.setBusinessType('food');
  const flow = await shown(createOnboardingFlow(true));
  flow.edit({ businessType: 'retail', restaurantType: 'OTHER', restaurantTypeOther: 'x' });
  await flow.next(() => undefined);
  expect(flow.getState().step).toBe('type');

  flow.edit({ restaurantTypeOther: 'Tapas' });
  await flow.next(() => undefined);
  expect(flow.getState().step).toBe('details');
  expect(testDevice.pressBack()).toBe(true);
  expect(flow.getState().step).toBe('type');
});

test('the writes go on after the new store has taken the screen away; station and drawer may fail', async () => {
  const service = serveBusiness({ 'POST station': failure(400) });
  await workspaceStore.selectDrawer(9);
  authStore.setPublicMobileSignup(true);
  const wizard = await atLastStep();
  const stop = authStore.subscribe(({ storeId }) => storeId !== null && wizard.leave());
  await Promise.all([wizard.complete(), wizard.complete()]);
  stop();

  expect(service.bodiesOf('PUT account-settings')).toMatchObject([
    { businessType: 'cannabis', restaurantType: null, address: '1 Plaza, Taos, NM' },
  ]);
  expect(service.sent()).toContain('POST station');
  expect(authStore.getState()).toMatchObject({ storeId: 3, businessType: 'cannabis', publicMobileSignup: false });
  expect(workspaceStore.getState().selectedDrawerId).toBeNull();
  expect(await isFlagSet()).toBe(true);
  expect(wizard.onComplete).toHaveBeenCalledOnce();
});

test('a line that takes 15 s for an answer is not taken for a lost one, and is waited for only where it matters', async () => {
  const slowly = () => new Promise((resolve) => setTimeout(() => resolve({}), 15_000));
  serveBusiness({
    'PATCH account-settings/name/High%20Desert': slowly,
    'PATCH account-settings/business-type/cannabis': slowly,
    'PUT account-settings': slowly,
  });
  const wizard = await atLastStep();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  void wizard.complete();
  await vi.advanceTimersByTimeAsync(2 * WAIT_MS.optional + 15_000);
  expect(wizard.getState()).toMatchObject({ step: 'saved', error: null });
});

test('a profile that gets no answer gives the filled form back once staff have waited', async () => {
  serveBusiness({ 'PUT account-settings': () => new Promise(() => undefined) });
  const wizard = await atLastStep();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  void wizard.complete();
  await vi.advanceTimersByTimeAsync(WAIT_MS.staff);
  expect(wizard.getState()).toMatchObject({ step: 'address', form: { city: 'Taos' }, busy: false });
  expect(wizard.getState().error).toBeTruthy();
});

test('a business that signs in meanwhile inherits neither the store nor the finished wizard', async () => {
  const station = heldReply();
  serveBusiness({ 'POST station': station.reply });
  const wizard = await atLastStep();
  void wizard.complete();
  await settle();
  await signInForTest({ tenant: 'other', storeId: 8, businessType: 'retail' });
  await station.release({ id: 1 });
  expect(authStore.getState()).toMatchObject({ storeId: 8, businessType: 'retail' });
  expect(await isFlagSet()).toBe(false);
});

test.each<[string | null, Script]>([
  ['Name taken.', { 'PUT account-settings': failure(400, 'Name taken.') }],
  ['Owner setup status is unavailable.', { [OWNER_STATUS]: {} }],
  ['The workspace owner needs to finish their account setup.', { [OWNER_STATUS]: { required: true } }],
  ['Finish your owner account before continuing onboarding.', { 'PUT user/owner-setup': { required: true } }],
  [null, { 'PUT user/owner-setup': { required: false } }],
])("completing with the owner's step: %s", async (error, script) => {
  serveBusiness({ [OWNER_STATUS]: { required: true, canComplete: true }, ...script });
  const wizard = await atLastStep(false);
  await wizard.complete();
  expect(wizard.getState()).toMatchObject({ error, step: error ? 'address' : 'saved', busy: false });
  expect(await isFlagSet()).toBe(error === null);
});

test('leaving is confirmed first, and does not wait for the service', async () => {
  serveBusiness();
  testDevice.fetch = () => new Promise(() => undefined);
  await shown(createOnboardingFlow(true));
  for (const [button, isAuthenticated] of [
    ['Cancel', true],
    ['Go to Login', false],
  ] as const) {
    testDevice.pressBack();
    testDevice.dialogs[0]?.press(button);
    await settle();
    expect(authStore.getState().isAuthenticated).toBe(isAuthenticated);
  }
  expect([testDevice.pressBack(), testDevice.dialogs]).toEqual([true, []]);
});
