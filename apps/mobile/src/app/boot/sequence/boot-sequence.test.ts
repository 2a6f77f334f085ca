import { onboardingRepository, sessionRepository, WAIT_MS } from '@brivel/api';
import { failure, heldReply, inTurn, settle, shown, type Script } from '@brivel/api/testing';
import {
  authStore,
  connectivityStore,
  getActiveCashierSession,
  getStoredValue,
  legacySessionKeys,
  pause,
  setStoredValue,
  signInKey,
  workspaceStore,
} from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { NM_RLD_BIOTRACK_CUTOFF_AT } from '@brivel/sale-rules';
import { toastMessage } from '@brivel/ui/messages';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { ACCEPTANCE, ACTIVE_POLICY, OWNER_STATUS, PROFILE, serveBusiness } from '../../../testing/business-service';
import { clearMobileSession, clearUnlessSignedIn } from '../../session';
import { createBootSequence, refreshBoot } from './boot-sequence';
import { bootStep, regulatorPromptFor, type BootState } from './boot-state';

const stepOf = (boot: BootState) =>
  bootStep(boot, { signIn: signInKey(), storeId: authStore.getState().storeId, isWorkspaceReady: true });

async function boot() {
  const sequence = await shown(createBootSequence());
  return { ...sequence, step: () => stepOf(sequence.getState()) };
}

const NEW_BUSINESS = { 'GET tenant-access/status?storeId=3': { onboardingComplete: false } };

beforeEach(resetCoreState);

test.each<[string, Script, string]>([
  ['nothing is missing', {}, 'main'],
  ['the owner has no account yet', { [OWNER_STATUS]: { required: true } }, 'ownerSetup'],
  ['the owner status is unreadable', { [OWNER_STATUS]: failure(404) }, 'ownerSetup'],
  ['the access status is unreadable', { 'GET tenant-access/status?storeId=3': failure(400) }, 'main'],
  ['an older policy was accepted', { [ACCEPTANCE]: { accepted: true, currentBundleVersion: 'v1' } }, 'policy'],
  ['the policy is unreadable', { [ACTIVE_POLICY]: failure(400) }, 'policy'],
  ['the stored store is not among several', { 'GET store': [{ id: 1 }, { id: 2 }] }, 'storeSelection'],
  ['the stored store has closed, and one is left', { 'GET store': [{ id: 1 }] }, 'storeSelection'],
])('the step when %s', async (_, script, step) => {
  serveBusiness(script);
  await signInForTest();
  expect((await boot()).step()).toBe(step);
});

test.each<[string, (script: Script) => unknown, string]>([
  ['the owner status fails', (script) => (script[OWNER_STATUS] = failure(400)), 'main'],
  ['the acceptance of the policy fails', (script) => (script[ACCEPTANCE] = failure(400)), 'main'],
  [
    'the flags on the device fail',
    () => vi.spyOn(onboardingRepository, 'getCompletionFlags').mockRejectedValue(new Error('Disk')),
    'main',
  ],
  [
    'a network’s login page answers in place of the service',
    (script) => Object.keys(script).forEach((read) => (script[read] = 'Welcome to our Wi-Fi')),
    'main',
  ],
  ['the owner status is another', (script) => (script[OWNER_STATUS] = { required: true }), 'ownerSetup'],
  ['there is a new policy', (script) => (script[ACTIVE_POLICY] = { bundleVersion: 'v3', sections: [] }), 'policy'],
])('a business that has been past every step, once %s', async (_, change, step) => {
  const { script } = serveBusiness();
  await signInForTest();
  (await boot()).leave();
  resetCoreState();
  await signInForTest({ token: 'after a restart' });
  change(script);
  const next = await boot();
  await vi.waitFor(() => expect(next.step()).toBe(step));
});

test('a new business walks both wizards and then reads its policy, although the status lags behind', async () => {
  const service = serveBusiness(NEW_BUSINESS);
  await signInForTest();
  const { step } = await boot();
  const steps = [step()];
  for (const finish of ['completeOnboardingProfile', 'completeSetupWizard'] as const) {
    await onboardingRepository[finish]();
    refreshBoot();
    steps.push(step());
    await settle();
    steps.push(step());
    if (step() === 'setupWizard') expect(service.sent()).not.toContain(ACTIVE_POLICY);
  }
  expect(steps).toEqual(['onboarding', 'loading', 'setupWizard', 'loading', 'main']);
});

test('the only active store is chosen before any step shows, and the business type is taken over', async () => {
  serveBusiness({ 'GET store': [{ id: 2, active: false }, { id: 3 }] });
  await signInForTest({ storeId: null, businessType: null });
  const sequence = createBootSequence();
  const steps = new Set<string>();
  sequence.subscribe((state) => steps.add(stepOf(state)));
  await shown(sequence);
  expect([...steps]).toEqual(['loading', 'main']);
  expect(authStore.getState()).toMatchObject({ storeId: 3, businessType: 'restaurant' });
});

describe('an overtaken run', () => {
  test('leaves the next account without its store and its business type', async () => {
    const ownerStatus = heldReply();
    const service = serveBusiness({ [OWNER_STATUS]: ownerStatus.reply });
    await signInForTest({ storeId: null });
    const { step } = await boot();

    service.script[OWNER_STATUS] = { required: false };
    service.script['GET store'] = [{ id: 8 }, { id: 9 }];
    service.script['GET account-settings'] = { businessType: 'retail' };
    await signInForTest({ tenant: 'other', storeId: null });
    await settle();
    await ownerStatus.release({ required: true });

    expect(step()).toBe('storeSelection');
    expect(authStore.getState()).toMatchObject({ storeId: null, businessType: 'retail' });
  });

  test('stores nothing once the navigator is gone', async () => {
    const acceptance = heldReply();
    serveBusiness({ [ACCEPTANCE]: acceptance.reply });
    await signInForTest();
    const { step, leave } = await boot();
    leave();
    await acceptance.release({ accepted: true, currentBundleVersion: 'v2' });
    expect(step()).toBe('loading');
  });
});

describe('the connection', () => {
  test('a start without it reads nothing until it returns', async () => {
    const service = serveBusiness();
    await signInForTest();
    connectivityStore.setNetworkConnected(false);
    const { step } = await boot();
    expect([step(), service.sent()]).toEqual(['ownerSetup', []]);

    connectivityStore.setNetworkConnected(true);
    await settle();
    expect(step()).toBe('main');
  });

  test('coming and going again keeps the register, also for the next sign-in, but only at the same business', async () => {
    serveBusiness();
    await signInForTest();
    const { step } = await boot();
    testDevice.fetch = () => new Promise(() => undefined);
    const steps = [false, true, false].map((connected) => {
      connectivityStore.setNetworkConnected(connected);
      return step();
    });
    expect(steps).toEqual(['main', 'loading', 'main']);

    for (const [tenant, next] of Object.entries({ acme: 'main', other: 'ownerSetup' })) {
      connectivityStore.setNetworkConnected(true);
      await signInForTest({ token: 'next', tenant });
      connectivityStore.setNetworkConnected(false);
      await settle();
      expect(step()).toBe(next);
    }
  });

  test('a moment without it leaves a form as it is', async () => {
    const service = serveBusiness(NEW_BUSINESS);
    await signInForTest();
    const sequence = await boot();
    const steps = new Set<string>();
    sequence.subscribe((state) => steps.add(stepOf(state)));
    for (const connected of [false, true]) connectivityStore.setNetworkConnected(connected);
    await settle();
    expect([...steps]).toEqual(['onboarding']);
    expect(service.bodiesOf(OWNER_STATUS)).toHaveLength(2);
  });

  test.each<[string, Script, Script]>([
    ['a wizard', NEW_BUSINESS, { 'GET tenant-access/status?storeId=3': 'Welcome to our Wi-Fi' }],
    ['the owner’s form', { [OWNER_STATUS]: { required: true } }, { [OWNER_STATUS]: failure(400) }],
    ['the policy', { [ACCEPTANCE]: { accepted: false } }, { [ACTIVE_POLICY]: failure(400) }],
    ['a form that the owner had opened by checking the status', { [OWNER_STATUS]: failure(400) }, {}],
  ])('%s stays as it is when it can’t be read again after such a moment', async (_, before, after) => {
    const { script } = serveBusiness(before);
    await signInForTest();
    const { getState, subscribe } = await boot();
    const states = [getState()];
    subscribe((state) => states.push(state));
    Object.assign(script, after);
    for (const connected of [false, true]) connectivityStore.setNetworkConnected(connected);
    await settle();
    expect(states).toEqual(states.map(() => states[0]));
  });

  test('a moment without it repeats no read that is still running', async () => {
    const ownerStatus = heldReply();
    const service = serveBusiness({ [OWNER_STATUS]: ownerStatus.reply });
    await signInForTest();
    const { step } = await boot();
    const sent = service.sent();
    for (const connected of [false, true]) connectivityStore.setNetworkConnected(connected);
    await settle();
    expect([step(), service.sent()]).toEqual(['loading', sent]);
    await ownerStatus.release({ required: false });
    expect(step()).toBe('main');
  });

  test('what it cut short is read anew when it returns', async () => {
    const ownerStatus = heldReply();
    const service = serveBusiness({ [OWNER_STATUS]: ownerStatus.reply });
    await signInForTest();
    const { step } = await boot();
    connectivityStore.setNetworkConnected(false);
    connectivityStore.setServerReachable(false);
    vi.spyOn(connectivityStore, 'recordSuccess').mockReturnValue();
    await ownerStatus.release(failure(400));
    service.script[OWNER_STATUS] = { required: false };
    for (const change of ['setServerReachable', 'setNetworkConnected'] as const) connectivityStore[change](true);
    await settle();
    expect(step()).toBe('main');
  });
});

describe('an account without a profile', () => {
  const cashier = { id: 40, firstName: 'Ana', lastName: null, role: 'CASHIER' };

  test('gets it after the run, without waiting, and keeps its store', async () => {
    const profile = heldReply();
    serveBusiness({ [PROFILE]: profile.reply });
    await authStore.setAuth('token', 'acme');
    expect((await boot()).step()).toBe('main');
    await profile.release({ ...cashier, storeId: 1 });
    expect(authStore.getState()).toMatchObject({
      profileId: 40,
      profileName: 'Ana',
      profileRole: 'CASHIER',
      storeId: 3,
    });
  });

  test('whose profile has no id gets its name and role, and hears that it can’t sell', async () => {
    const told = vi.spyOn(toastMessage, 'warningToastWith15Seconds');
    serveBusiness({ [PROFILE]: { ...cashier, id: null } });
    await authStore.setAuth('token', 'acme');
    await boot();
    expect(authStore.getState()).toMatchObject({ profileId: null, profileName: 'Ana', profileRole: 'CASHIER' });
    expect(told).toHaveBeenCalledOnce();
  });

  test('gets it though a cashier is chosen while it is on its way', async () => {
    const profile = heldReply();
    const { script } = serveBusiness({ [PROFILE]: profile.reply });
    await authStore.setAuth('token', 'acme');
    await boot();
    await sessionRepository.setActingCashier({ id: 5 });
    script[PROFILE] = cashier;
    await profile.release(cashier);
    expect(authStore.getState().profileId).toBe(40);
  });

  test('asks again when the register opens', async () => {
    serveBusiness({ [PROFILE]: inTurn(failure(400), cashier) });
    await authStore.setAuth('token', 'acme');
    await boot();
    expect(authStore.getState().profileId).toBeNull();
    workspaceStore.setState({ isWorkspaceReady: true });
    await settle();
    expect(authStore.getState().profileId).toBe(40);
  });

  test('does not get it from a run that is over', async () => {
    const profile = heldReply();
    serveBusiness({ [PROFILE]: profile.reply });
    await authStore.setAuth('token', 'acme');
    (await boot()).leave();
    await profile.release(cashier);
    expect(authStore.getState().profileId).toBeNull();
  });
});

test('a running shop that starts without a connection is not sent back to its set-up', async () => {
  serveBusiness();
  await signInForTest();
  await boot();
  connectivityStore.setNetworkConnected(false);
  expect((await boot()).step()).toBe('main');
});

test('a service that is silent from the start counts as lost when the loading screen ends, so that staff can sell offline', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  serveBusiness();
  await signInForTest();
  await boot();
  testDevice.fetch = (_, init) =>
    new Promise((_answer, fail) => init?.signal?.addEventListener('abort', () => fail(init.signal?.reason)));
  const { step } = await boot();
  expect([step(), connectivityStore.isConnected()]).toEqual(['loading', true]);
  await vi.advanceTimersByTimeAsync(WAIT_MS.staff);
  expect([step(), connectivityStore.isConnected()]).toEqual(['main', false]);
});

test('a dispensary’s first sign-in ends though each answer takes 15 s', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const transition = { setupAvailable: true, promptRequired: true };
  const { fetch } = serveBusiness({
    'GET account-settings': { businessType: 'cannabis' },
    'GET cannabis-compliance/stores/3/transition-status': transition,
  });
  testDevice.fetch = async (...request) => {
    await pause(15_000);
    return fetch(...request);
  };
  await signInForTest({ businessType: null });
  const { step, getState } = await boot();
  await vi.advanceTimersByTimeAsync(30_000);
  expect([step(), getState().transitionStatus]).toEqual(['main', transition]);
});

test('a first store that comes after a start without answers is read in peace', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { script } = serveBusiness({ 'GET store': [{ id: 3 }, { id: 4 }], [OWNER_STATUS]: heldReply().reply });
  await signInForTest({ storeId: null });
  const { step } = await boot();
  await vi.advanceTimersByTimeAsync(WAIT_MS.staff);
  expect(step()).toBe('ownerSetup');
  script[OWNER_STATUS] = { required: false };
  await authStore.setStoreId(3);
  await vi.advanceTimersByTimeAsync(100);
  expect(step()).toBe('main');
});

test('a first store that the profile brings meanwhile costs no second run, and its regulator is asked', async () => {
  const legal = heldReply();
  const status = 'GET cannabis-compliance/stores/3/transition-status';
  const service = serveBusiness({
    'GET store': [{ id: 3 }, { id: 4 }],
    'GET account-settings': { businessType: 'CANNABIS' },
    [ACCEPTANCE]: legal.reply,
    [status]: { setupAvailable: true, promptRequired: true },
  });
  await signInForTest({ storeId: null });
  const { step, getState } = await boot();
  await authStore.setStoreId(3);
  await legal.release({ accepted: true, currentBundleVersion: 'v2' });
  expect([step(), getState().transitionStatus]).toEqual(['main', { setupAvailable: true, promptRequired: true }]);
  expect(service.bodiesOf(OWNER_STATUS)).toHaveLength(1);
});

describe('an optional read', () => {
  const SETTINGS = 'GET account-settings';

  test('that stays silent holds the register back for seconds only', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    serveBusiness({ [SETTINGS]: heldReply().reply });
    await signInForTest();
    const { step } = await boot();
    expect(step()).toBe('loading');
    await vi.advanceTimersByTimeAsync(8000);
    expect(step()).toBe('main');
  });

  test('is waited for while the kind of business is unknown, or a dispensary would open past its regulator', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const settings = heldReply();
    const transition = { setupAvailable: true, promptRequired: true };
    serveBusiness({
      [SETTINGS]: settings.reply,
      'GET cannabis-compliance/stores/3/transition-status': transition,
    });
    await signInForTest({ businessType: null });
    const { step, getState } = await boot();
    await vi.advanceTimersByTimeAsync(15_000);
    expect(step()).toBe('loading');
    await settings.release({ businessType: ' cannabis ' });
    expect([step(), getState().transitionStatus]).toEqual(['main', transition]);
    expect(authStore.getState().businessType).toBe('cannabis');
  });

  test('that hangs up is not sent again, which would count as a lost connection', async () => {
    const service = serveBusiness({ [SETTINGS]: () => Promise.reject(new TypeError('Network request failed')) });
    await signInForTest();
    expect((await boot()).step()).toBe('main');
    expect(service.bodiesOf(SETTINGS)).toHaveLength(1);
  });
});

describe("the regulator's gate", () => {
  const STATUS = 'GET cannabis-compliance/stores/3/transition-status';
  const ASKS = { setupAvailable: true, promptRequired: true };

  test.each<[string, Script, number, boolean[]]>([
    ['a store that is cut over', { [STATUS]: { ...ASKS, promptRequired: false } }, 0, [false, false]],
    ['a store that may still use BioTrack', { [STATUS]: { ...ASKS, biotrackAllowed: true } }, -1, [true, false]],
    ['a store that may not', { [STATUS]: { ...ASKS, biotrackAllowed: false } }, 0, [true, true]],
    ['an unreadable status before the cutoff', { [STATUS]: failure(400) }, -1, [false, false]],
    ['an unreadable status from the cutoff on', { [STATUS]: failure(400) }, 0, [true, true]],
    ['an empty status from the cutoff on', { [STATUS]: null }, 0, [true, true]],
    ['a login page from the cutoff on', { [STATUS]: '<html>Wi-Fi login</html>' }, 0, [true, true]],
    ['an earlier step', { [STATUS]: ASKS, [ACTIVE_POLICY]: failure(400) }, 0, [false, false]],
  ])('before and after it is put off, for %s', async (_, script, sinceCutoff, shows) => {
    const clock = vi.spyOn(Date, 'now').mockReturnValue(NM_RLD_BIOTRACK_CUTOFF_AT + sinceCutoff);
    onTestFinished(() => clock.mockRestore());
    serveBusiness({ 'GET account-settings': { businessType: 'CANNABIS' }, ...script });
    await signInForTest();
    const sequence = await boot();
    const isShown = () => regulatorPromptFor(sequence.getState(), sequence.step(), 3) !== null;
    const before = isShown();
    sequence.dismissRegulatorPrompt();
    expect([before, isShown()]).toEqual(shows);
  });

  test("never shows another store's connection, also when the new store's reading is cut short", async () => {
    serveBusiness({
      'GET account-settings': { businessType: 'CANNABIS' },
      'GET store': [{ id: 3 }, { id: 4 }],
      [STATUS]: ASKS,
      'GET tenant-access/status?storeId=4': heldReply().reply,
    });
    await signInForTest();
    const sequence = await boot();
    const promptFor = (storeId: number) => regulatorPromptFor(sequence.getState(), sequence.step(), storeId);
    expect(promptFor(3)).not.toBeNull();
    await authStore.setStoreId(4);
    connectivityStore.setNetworkConnected(false);
    expect([sequence.step(), promptFor(4)]).toEqual(['main', null]);
  });

  test('is not passed while the store that was just chosen is being read', async () => {
    serveBusiness({ 'GET store': [{ id: 3 }, { id: 4 }], 'GET tenant-access/status?storeId=3': heldReply().reply });
    await signInForTest({ storeId: null });
    const { step } = await boot();
    await authStore.setStoreId(3);
    expect(step()).toBe('loading');
  });
});

describe('the register that was open when the session expired', () => {
  const readings = () => {
    const { isWorkspaceReady, selectedStationId } = workspaceStore.getState();
    const { cashierId, stationId, drawerId } = getActiveCashierSession();
    return { isWorkspaceReady, selectedStationId, cashierId, stationId, drawerId };
  };
  const OPEN = { isWorkspaceReady: true, selectedStationId: 2, cashierId: null, stationId: 2, drawerId: 5 };
  const CLOSED = { isWorkspaceReady: false, selectedStationId: null, cashierId: null, stationId: null, drawerId: null };

  test.each<[string, () => Promise<unknown>, object]>([
    ['the next sign-in at its store', () => signInForTest({ token: 'next', id: 13, tenant: 'ACME' }), OPEN],
    [
      'one after a restart',
      async () => {
        resetCoreState();
        await authStore.hydrate();
        await clearUnlessSignedIn();
        await signInForTest();
      },
      OPEN,
    ],
    [
      'a sign-in that has opened another without a connection',
      async () => {
        await signInForTest({ token: 'next' });
        workspaceStore.setState({ selectedCashierId: 7, selectedStationId: 9, isWorkspaceReady: true });
      },
      { ...CLOSED, isWorkspaceReady: true, selectedStationId: 9 },
    ],
    [
      'a sign-in during which the line was lost, so that the prepared register is in view',
      async () => {
        await signInForTest({ token: 'next' });
        workspaceStore.setState({ selectedStationId: 9, isWorkspaceReady: true });
      },
      OPEN,
    ],
    ['one at another store', () => signInForTest({ token: 'next', storeId: 4 }), CLOSED],
    ['one at another business', () => signInForTest({ token: 'next', tenant: 'other' }), CLOSED],
    [
      'the next sign-in after a sign-out',
      async () => {
        await signInForTest({ token: 'next' });
        await clearMobileSession();
        await signInForTest({ token: 'last' });
      },
      CLOSED,
    ],
  ])('for %s', async (_, signInAgain, expected) => {
    const { script } = serveBusiness();
    await signInForTest();
    await sessionRepository.setActingCashier({ id: 7 });
    await sessionRepository.setSelectedStation({ id: 2 });
    await sessionRepository.setActiveDrawer({ id: 5 });
    await workspaceStore.selectCashier(7);
    await workspaceStore.selectStation(2);
    await workspaceStore.selectDrawer(5);
    await workspaceStore.startWorkspace();
    await setStoredValue(legacySessionKeys.testMode, '1');

    script[PROFILE] = failure(401);
    await expect(sessionRepository.fetchProfile()).rejects.toThrow('Session expired');
    await settle();
    expect(readings()).toEqual(CLOSED);
    delete script[PROFILE];
    await signInAgain();
    await boot();
    expect(readings()).toEqual(expected);
    expect(await getStoredValue(legacySessionKeys.testMode)).toBeNull();
  });
});
