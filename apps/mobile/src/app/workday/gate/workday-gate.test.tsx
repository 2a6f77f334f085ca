import { androidUpdateNoticeStore, sessionRepository } from '@brivel/api';
import { failure, heldReply, inTurn, type Script, settle } from '@brivel/api/testing';
import {
  actingCashierId,
  beginNativeRegisterOperation,
  connectivityStore,
  getNativeRegisterAccess,
  lockNativeRegister,
  requestPinClockInPrompt,
  setActiveCashierSession,
  setStoredValue,
  touchNativeRegisterActivity,
  workspaceStore,
} from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { ToastHost } from '@brivel/ui';
import { toastMessage } from '@brivel/ui/messages';
import { render, screen } from '@testing-library/react';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { isUnlocked } from '../register-access';
import { lockedGate } from '../testing/locked-gate';
import {
  answerDialog,
  BREAK_POLICY,
  CAM,
  CLOCK_IN,
  CLOCK_OUT,
  CLOSED,
  END_BREAK,
  FEATURE,
  IDENTIFY,
  ON_BREAK,
  START_BREAK,
  STATUS,
  WORKING,
} from '../testing/time-clock-service';
import type { WorkdayAction } from './workday-actions';

const FEATURE_OFF = { [FEATURE]: { enabled: false } };
const SECOND = 1000;
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const statusIn = (...sessions: (object | null)[]): Script => ({
  [STATUS]: inTurn(...sessions.map((activeSession) => ({ activeSession }))),
});

beforeEach(
  () => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] }),
);
afterEach(() => void vi.useRealTimers());

async function choose(kind: WorkdayAction, script: Script, answer?: 'cancel', prepare?: () => unknown) {
  const story = await lockedGate(script, prepare);
  await story.enterPin();
  void story.gate.action(kind);
  await answerDialog(answer);
  return story;
}

async function openGate(prepare?: () => unknown) {
  const story = await lockedGate(FEATURE_OFF, prepare);
  await story.enterPin();
  expect(isUnlocked()).toBe(true);
  return story;
}

describe('opening', () => {
  test.each([
    [{ role: ' cashier ' }, [CLOCK_IN]],
    [{ role: 'Employee', userRole: '' }, [CLOCK_IN]],
    [{ role: 'ROLE_CASHIER' }, [CLOCK_IN]],
    [{ role: null, userRole: 'Cashier' }, [CLOCK_IN]],
    [{ role: null, userRole: { userRole: 'cashier' } }, [CLOCK_IN]],
    [{ role: 'Budtender' }, []],
    [{ role: 'OWNER' }, []],
  ])('%j off the clock punches %j, and the register is theirs', async (role, punches) => {
    const { service, invalidate } = await choose('open', { [IDENTIFY]: { ...CAM, ...role }, ...statusIn(null) });
    expect(service.punches()).toEqual(punches);
    expect(invalidate).toHaveBeenCalledTimes(punches.length);
    expect([isUnlocked(), actingCashierId(), workspaceStore.getState().selectedCashierId]).toEqual([true, 7, 7]);
  });

  test.each([
    ['the clock-in', null],
    ['the end of a break', ON_BREAK],
  ])('declining %s changes nothing', async (_, session) => {
    const { service, state } = await choose('open', statusIn(session), 'cancel');
    expect([service.punches(), isUnlocked(), state().error, state().busy]).toEqual([[], false, '', false]);
  });

  test.each<[WorkdayAction, Script, string, number]>([
    ['open', statusIn(null, null, WORKING), 'Your workday status changed. Please try again.', 0],
    [
      'open',
      statusIn(ON_BREAK, ON_BREAK, { ...ON_BREAK, id: 41 }),
      'Your workday status changed. Please try again.',
      0,
    ],
    ['clockout', statusIn(WORKING, WORKING, ON_BREAK), 'Your workday status changed. Please try again.', 0],
    ['open', { ...statusIn(null), [CLOCK_IN]: undefined }, 'Your clock-in was not confirmed. Please try again.', 1],
    [
      'open',
      { ...statusIn(ON_BREAK), [END_BREAK]: ON_BREAK },
      'Your break has not ended. Please check your workday.',
      1,
    ],
    ['open', { [STATUS]: inTurn({}, '<html>') }, 'Your workday status could not be read. Please try again.', 0],
    ['clockout', statusIn(null), 'You are already clocked out. The register stays locked.', 0],
    [
      'clockout',
      { [CLOCK_OUT]: { ...CLOSED, clockOutAt: null } },
      'Your clock-out was not confirmed. Check your status and retry.',
      1,
    ],
    ['break', statusIn(null), 'You’re not clocked in. Open POS to start your shift before taking a break.', 0],
  ])('%s stops, locked and with the employee still there (%#)', async (kind, script, error, punches) => {
    const { service, state } = await choose(kind, script);
    expect(state()).toMatchObject({ error, employee: { user: CAM } });
    expect([service.punches().length, isUnlocked()]).toEqual([punches, false]);
  });

  test('a store that requires a station takes no clock-in without one', async () => {
    const script = { ...statusIn(null), 'GET workforce/settings?storeId=3': { requireStation: true } };
    const { gate, enterPin, state } = await lockedGate(script, () =>
      workspaceStore.setState({ selectedStationId: null }),
    );
    await enterPin();
    await gate.action('open');
    expect(state().error).toMatch(/^Select a register before clocking in/);
  });

  test('without employee management the PIN opens at once, and a failed offline preparation is told', async () => {
    await openGate();
    render(<ToastHost />);
    expect(screen.queryByText(/^Register opened, but offline access is not prepared: ./)).not.toBeNull();
  });

  test.each([
    ['with space', 7],
    ['on a full disk', 5],
  ])('%s the register is the employee’s, and after the lock the stored cashier’s: %i', async (_, stored) => {
    await openGate(async () => {
      await sessionRepository.setActingCashier({ id: 5 });
      if (stored === 5) vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('database or disk is full'));
    });
    await sessionRepository.hydrateStoredSession();
    expect([isUnlocked(), actingCashierId(), workspaceStore.getState().selectedCashierId]).toEqual([true, 7, 7]);
    lockNativeRegister();
    await sessionRepository.hydrateStoredSession();
    expect(actingCashierId()).toBe(stored);
  });

  test('an offline preparation that takes long has not failed yet', async () => {
    const warn = vi.spyOn(toastMessage, 'warningToastWith10Seconds');
    const held = heldReply();
    const { enterPin } = await lockedGate({ ...FEATURE_OFF, 'POST native-offline-grants': held.reply });
    await enterPin();
    await pass(8 * SECOND);
    expect([isUnlocked(), warn.mock.calls]).toEqual([true, []]);
    await held.release(failure(400));
    expect(warn).toHaveBeenCalledOnce();
  });

  test.each([
    ['this sign-in', { tenant: ' ACME ', userId: 7 }, true],
    ['another business', { tenant: 'other', userId: 7 }, false],
    ['another profile', { tenant: 'acme', userId: 8 }, false],
  ])('a sign-in by PIN of %s stands for the PIN: %j', async (_, signIn, opens) => {
    const { service } = await lockedGate(FEATURE_OFF, () => {
      setActiveCashierSession({ profileId: 7 });
      requestPinClockInPrompt(signIn);
    });
    expect([isUnlocked(), service.sent().includes(IDENTIFY)]).toEqual([opens, false]);
    lockNativeRegister();
    await settle();
    expect(isUnlocked()).toBe(false);
  });

  test.each([
    ['within the idle limit', 299, true, true],
    ['an hour and a lock later', 3600, true, false],
    ['when the connection is lost', 1, false, false],
  ])('a sign-in by PIN whose settings answer only %s opens the register: %3$j', async (_, seconds, online, opens) => {
    const { service } = await lockedGate({ [FEATURE]: failure(400) }, () => {
      setActiveCashierSession({ profileId: 7 });
      requestPinClockInPrompt({ tenant: 'acme', userId: 7 });
    });
    await pass(seconds * SECOND);
    Object.assign(service.script, FEATURE_OFF);
    if (online) lockNativeRegister();
    else connectivityStore.setNetworkConnected(false);
    await settle();
    expect(isUnlocked()).toBe(opens);
  });

  test.each([
    [failure(400, 'Wrong PIN.'), 'Wrong PIN.'],
    [{ ...CAM, id: '7' }, 'Could not verify this employee. Please try again.'],
    [undefined, 'Could not verify this employee. Please try again.'],
    [{ ...CAM, requiresPinChange: true }, 'Choose your name and verify your existing PIN again.'],
  ])('a PIN that names nobody opens nothing (%#)', async (reply, error) => {
    const { enterPin, state } = await lockedGate({ ...FEATURE_OFF, [IDENTIFY]: reply });
    await enterPin();
    expect([state().error, state().pin, isUnlocked()]).toEqual([error, '', false]);
  });

  test('settings that can’t be read keep it locked until "Try again"; a switch of them asks for the PIN again', async () => {
    const { gate, service, enterPin, state } = await lockedGate({
      [FEATURE]: inTurn(failure(403), { enabled: true }, { enabled: false }),
    });
    expect(state().error).toMatch(/^Could not load register settings/);
    await enterPin();
    expect(service.sent()).not.toContain(IDENTIFY);

    gate.tryAgain();
    await settle();
    await enterPin();
    expect(state().employee).not.toBeNull();
    await pass(60 * SECOND);
    expect([state().employee, state().feature, isUnlocked()]).toEqual([null, 'off', false]);
  });

  test('back online, no PIN gets past the time clock while the settings are slow', async () => {
    const held = heldReply();
    const { enterPin, state } = await lockedGate({ ...statusIn(null), [FEATURE]: held.reply }, () =>
      connectivityStore.setNetworkConnected(false),
    );
    await vi.waitFor(() => expect(state().feature).toBe('off'));
    connectivityStore.setNetworkConnected(true);
    await settle();
    await enterPin();
    expect([isUnlocked(), actingCashierId()]).toEqual([false, 12]);

    await held.release({ enabled: true });
    await enterPin();
    expect([state().employee?.user, isUnlocked()]).toEqual([CAM, false]);
  });
});

describe.each([IDENTIFY, 'POST native-offline-grants'])('a late answer to %s', (call) => {
  test.each<[string, (gate: Awaited<ReturnType<typeof lockedGate>>['gate']) => void]>([
    ['a lock', () => lockNativeRegister()],
    ['a lost connection', () => connectivityStore.setNetworkConnected(false)],
    ['another drawer', () => workspaceStore.setState({ selectedDrawerId: 9 })],
    ['another boot step', (gate) => gate.setEnabled(false)],
    ['the end of the view', (gate) => gate.leave()],
  ])('opens nothing after %s', async (_, interrupt) => {
    const held = heldReply();
    const { gate, enterPin, state } = await lockedGate({ ...FEATURE_OFF, [call]: held.reply });
    await enterPin();
    interrupt(gate);
    await held.release(CAM);
    expect([getNativeRegisterAccess().locked, state().employee]).toEqual([true, null]);
  });
});

test('a PIN that the service never answers doesn’t hold up the next employee', async () => {
  const held = heldReply();
  const { enterPin } = await lockedGate({
    ...FEATURE_OFF,
    [IDENTIFY]: ({ body }) => (asRecord(body).pin === '111111' ? held.reply() : CAM),
  });
  await enterPin('111111');
  lockNativeRegister();
  await settle();
  await enterPin();
  await held.release({ ...CAM, id: 8 });
  expect([isUnlocked(), actingCashierId()]).toEqual([true, 7]);
});

describe('breaks and clock-out', () => {
  test.each([
    [{ defaultDurationMinutes: 10, paidBreaksAllowed: true, unpaidBreaksAllowed: true }, 'UNPAID'],
    [{ defaultDurationMinutes: 240, paidBreaksAllowed: true }, 'PAID'],
    [{ defaultDurationMinutes: 9, paidBreaksAllowed: true }, undefined],
    [{ defaultDurationMinutes: 241, paidBreaksAllowed: true }, undefined],
    [{ defaultDurationMinutes: 15.5, paidBreaksAllowed: true }, undefined],
    [{ defaultDurationMinutes: 30 }, undefined],
  ])('the policy %j starts the break %s', async (policy, breakType) => {
    const { gate, service, state } = await choose('break', { [BREAK_POLICY]: policy });
    await gate.saveBreak();
    expect(service.bodyOf(START_BREAK).breakType).toBe(breakType);
    expect(state().error || state().notice).toMatch(
      breakType ? /^Your break has started\..*stays locked\.$/ : /valid break policy/,
    );
  });

  test.each([
    [ON_BREAK, [END_BREAK], /^Your break has ended/],
    [WORKING, [], /^Your workday status changed\. Go back/],
  ])('a break is ended only while it still runs, and the register stays locked (%#)', async (now, punches, said) => {
    const { gate, service, state } = await choose('break', statusIn(ON_BREAK, ON_BREAK, now));
    await gate.saveBreak();
    expect([service.punches(), state().error || state().notice, isUnlocked()]).toEqual([
      punches,
      expect.stringMatching(said),
      false,
    ]);
  });

  test('a clock-out that needs review is done, and its closeout is offered to that employee alone, until the next shift', async () => {
    const { gate, enterPin, state } = await choose('clockout', {
      ...statusIn(WORKING, WORKING, WORKING, null),
      [CLOCK_OUT]: { ...CLOSED, status: 'NEEDS_REVIEW' },
      [IDENTIFY]: inTurn(CAM, failure(400), CAM, { ...CAM, id: 8 }, CAM),
      [STATUS.replace('userId=7', 'userId=8')]: { activeSession: null },
      [CLOCK_IN]: { ...WORKING, id: 41 },
    });
    const closeout = { storeId: 3, sessionId: 40 };
    await enterPin();
    expect(state()).toMatchObject({ employee: null, closeout });
    await enterPin();
    expect(state()).toMatchObject({ employee: { user: CAM }, closeout });
    await enterPin();
    expect(state()).toMatchObject({ employee: { user: { id: 8 } }, closeout: null });

    lockNativeRegister();
    await settle();
    await enterPin();
    // They have heard of it.
    expect(state()).toMatchObject({ employee: { user: CAM }, closeout, notice: '' });
    void gate.action('open');
    await answerDialog();
    expect(isUnlocked()).toBe(true);
    // Another device ends the new shift.
    lockNativeRegister();
    await settle();
    await enterPin();
    expect(state()).toMatchObject({ employee: { user: CAM }, closeout: null });
  });

  test.each([
    [START_BREAK, 'break'],
    [CLOCK_OUT, 'clockout'],
  ] as const)('%s that got no answer is not sent again while its employee sells', async (call, kind) => {
    const { gate, service, state } = await choose(kind, { [call]: heldReply().reply }, undefined, () =>
      setActiveCashierSession({ cashierId: CAM.id }),
    );
    void gate.saveBreak();
    await pass(20 * SECOND);
    expect(state().error).toMatch(/timed out/);
    await gate.action('open');
    await pass(200 * SECOND);
    expect([isUnlocked(), service.punches()]).toEqual([true, [call]]);
  });

  test('a break that began without an answer shows on the card after the next try', async () => {
    const { gate, service, state } = await choose('break', { [START_BREAK]: failure(408) });
    await gate.saveBreak();
    service.script[STATUS] = { activeSession: ON_BREAK };
    await gate.saveBreak();
    expect(state()).toMatchObject({ error: expect.stringMatching(/changed/), status: { activeSession: ON_BREAK } });
  });

  const working = { activeSession: WORKING };
  test.each<[string, object, (story: Awaited<ReturnType<typeof choose>>) => Promise<unknown>]>([
    [
      'that the connection dies with has its closeout at the next try',
      failure(400),
      ({ gate }) => gate.action('clockout'),
    ],
    ['that takes effect late has its closeout at the next try', working, ({ gate }) => gate.action('clockout')],
    [
      'that the connection dies with has its closeout after the next PIN',
      failure(400),
      ({ enterPin }) => Promise.resolve(lockNativeRegister()).then(() => enterPin()),
    ],
  ])('a clock-out %s', async (_, statusAfter, comeBack) => {
    const story = await choose('clockout', {
      [CLOCK_OUT]: failure(408),
      [STATUS]: inTurn(working, working, working, statusAfter, { activeSession: null }),
    });
    expect(story.state()).toMatchObject({ closeout: null, employee: { user: CAM } });
    await comeBack(story);
    expect(story.state()).toMatchObject({
      closeout: { userId: CAM.id, sessionId: 40 },
      notice: expect.stringMatching(/clocked out/),
    });
  });

  test('“You’re clocked out” stays while the closeout prints, and a lock takes both away', async () => {
    const { gate, state } = await choose('clockout', { [CLOCK_OUT]: CLOSED });
    gate.beginCloseoutPrint();
    expect(state()).toMatchObject({ closeout: { sessionId: 40 }, notice: expect.stringMatching(/clocked out/) });
    lockNativeRegister();
    expect(state()).toMatchObject({ closeout: null, notice: '' });
  });
});

describe('locking again', () => {
  test.each([
    ['another station', () => workspaceStore.setState({ selectedStationId: 5 })],
    ['a lost connection', () => connectivityStore.setNetworkConnected(false)],
  ])('%s locks the open register', async (_, change) => {
    await openGate();
    change();
    await settle();
    expect(getNativeRegisterAccess().locked).toBe(true);
  });

  test.each([
    [null, 300],
    ['soon', 300],
    ['', 300],
    ['-1', 300],
    ['45', 45],
  ])('with the stored limit %j it locks %i seconds after the last touch', async (stored, seconds) => {
    await openGate(() => stored !== null && setStoredValue('inactivity_timeout_seconds', stored));
    await pass(20 * SECOND);
    touchNativeRegisterActivity();
    await pass(seconds * SECOND - 1);
    expect(isUnlocked()).toBe(true);
    await pass(1);
    expect(isUnlocked()).toBe(false);
  });

  test.each([
    ['a limit of 0', () => openGate(() => setStoredValue('inactivity_timeout_seconds', '0'))],
    ['a running payment', () => openGate().then(beginNativeRegisterOperation)],
  ])('%s holds the idle lock off', async (_, open) => {
    await open();
    await pass(3600 * SECOND);
    expect([isUnlocked(), getNativeRegisterAccess().lockRequested]).toEqual([true, false]);
  });

  test('the time in the background counts, though no timer ran', async () => {
    await openGate();
    testDevice.changeAppState('background');
    vi.setSystemTime(Date.now() + 300 * SECOND);
    testDevice.changeAppState('active');
    expect(isUnlocked()).toBe(false);
  });

  test('an employee who leaves the card untouched is sent back to the PIN, even from an open dialog', async () => {
    const { gate, service, enterPin, state } = await lockedGate(statusIn(null));
    await enterPin();
    await pass(200 * SECOND);
    gate.renew();
    void gate.action('open');
    await pass(299 * SECOND);
    expect(state().employee).not.toBeNull();
    await pass(SECOND);
    await answerDialog();
    expect([state().notice, service.punches(), isUnlocked()]).toEqual(['Enter your PIN again to continue.', [], false]);
  });

  test('a required update waits for the lock, and lets go without a connection', async () => {
    const manifest = { version: '9.0.0', versionCode: 900, apkUrl: 'https://updates.test/9.apk' };
    const notice = { manifest, required: true, installation: 'direct' } as const;
    onTestFinished(
      vi.spyOn(androidUpdateNoticeStore, 'getState').mockReturnValue({ tenantName: 'acme', notice }).mockRestore,
    );
    const { state } = await openGate();
    await pass(10 * SECOND);
    expect([isUnlocked(), state().updateTakesOver]).toEqual([true, false]);

    lockNativeRegister();
    await vi.waitFor(() => expect(state().updateTakesOver).toBe(true));
    connectivityStore.setNetworkConnected(false);
    await settle();
    expect(state().updateTakesOver).toBe(false);
  });
});
