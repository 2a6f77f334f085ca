import { SHARED_PIN_RECOVERY_POLICY } from '@brivel/api';
import { failure, heldReply, inTurn, type Script, settle } from '@brivel/api/testing';
import { connectivityStore } from '@brivel/core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { lockedGate } from '../testing/locked-gate';
import { CAM, IDENTIFY } from '../testing/time-clock-service';
import { NO_RECOVERY } from './gate-state';
import { isManager } from './recovery-rules';

const NAMES = 'GET user/cashier?storeId=3';
const CHANGE = 'POST workforce/time-clock/change-shared-pin-authorized';
const AMBIGUOUS = Response.json({ code: 'PIN_NOT_UNIQUE' }, { status: 409 });
const SHARED = {
  ...CAM,
  requiresPinChange: true,
  pinChangeAuthorizationRequired: true,
  sharedPinRecoveryPolicy: SHARED_PIN_RECOVERY_POLICY,
};
const STAFF = [
  { id: 7, employeeName: 'Cam C.', lastName: 'Cashier' },
  { id: 12, firstName: 'Jo', userRole: { userRole: 'role_store-manager' } },
  { id: 13, firstName: 'Sam', userRole: { userRole: 'Shift Leader' } },
  { id: 0, firstName: 'Nobody' },
];

beforeEach(
  () => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] }),
);
afterEach(() => void vi.useRealTimers());

/** Cam's PIN is shared; she picks her name and types it again. */
async function verifyAsCam(changes: Script = {}) {
  const story = await lockedGate({ [NAMES]: STAFF, [IDENTIFY]: inTurn(AMBIGUOUS, SHARED, CAM), ...changes });
  await story.enterPin();
  const [cam] = story.state().recoveryUsers;
  if (cam) story.gate.chooseName(cam);
  await story.enterPin();
  return story;
}

async function fillInApproval(changes: Script = {}) {
  const story = await verifyAsCam(changes);
  story.gate.chooseApprover({ managerId: 12 });
  story.gate.typeApproval({ newPin: '654321', confirmation: '654321', credential: '999999' });
  return story;
}

test('a shared PIN is replaced, with one credential of a manager, and leads to the workday', async () => {
  const { gate, service, state } = await fillInApproval();
  expect(state().recoveryUsers.map((user) => [user.firstName, user.lastName, isManager(user)])).toEqual([
    ['Cam C.', null, false],
    ['Jo', undefined, true],
    ['Sam', undefined, false],
  ]);
  gate.chooseApprover({ managerMode: 'password' });
  gate.typeApproval({ credential: 'secret' });
  await gate.saveUniquePin();

  expect(service.bodyOf(CHANGE)).toEqual({
    storeId: 3,
    userId: 7,
    oldPin: '123456',
    pin: '654321',
    confirmPin: '654321',
    managerUserId: 12,
    managerPassword: 'secret',
  });
  expect(state()).toMatchObject({ ...NO_RECOVERY, employee: { user: CAM, pin: '654321' } });
});

test('a new PIN whose saving got no answer is tried, and proves that it was saved', async () => {
  const { gate, state } = await fillInApproval({ [CHANGE]: new TypeError('Network request failed') });
  await gate.saveUniquePin();
  expect(state()).toMatchObject({ step: 'entry', error: '', employee: { user: CAM, pin: '654321' } });
});

test.each([
  [{ ...SHARED, id: 8 }, /^Your existing PIN could not be verified/],
  [failure(400), /^Your existing PIN could not be verified/],
  [{ ...SHARED, sharedPinRecoveryPolicy: 'V1' }, /^PIN recovery is updating/],
])('a PIN that doesn’t prove the name stays at that name (%#)', async (reply, error) => {
  const { state } = await verifyAsCam({ [IDENTIFY]: inTurn(AMBIGUOUS, reply) });
  expect(state()).toMatchObject({ step: 'selected', pin: '', employee: null, error: expect.stringMatching(error) });
});

test.each([
  [13, {}, 'Choose the approving owner or manager.'],
  [12, { confirmation: '654320' }, 'Create and confirm the same six-digit PIN.'],
  [12, { newPin: '123456', confirmation: '123456' }, 'Choose a different PIN from your shared PIN.'],
  [12, { credential: '99' }, 'Enter the approving manager’s unique six-digit PIN.'],
])('approval by %i with %j is refused before any call', async (managerId, typed, error) => {
  const { gate, service, state } = await fillInApproval();
  gate.chooseApprover({ managerId });
  gate.typeApproval({ credential: '999999', ...typed });
  await gate.saveUniquePin();
  expect([state().error, service.sent().includes(CHANGE)]).toEqual([error, false]);
});

test.each<[string, Script, object]>([
  [
    'before',
    { [CHANGE]: failure(404) },
    { step: 'selected', error: expect.stringMatching(/^PIN recovery is updating/) },
  ],
  [
    'that leaves open what became of',
    { [CHANGE]: failure(408), [IDENTIFY]: inTurn(AMBIGUOUS, SHARED, failure(400, 'PIN is incorrect.')) },
    { step: 'selected', notice: '', error: expect.stringMatching(/^It is not known whether your new PIN was saved/) },
  ],
  [
    'after',
    { [IDENTIFY]: inTurn(AMBIGUOUS, SHARED) },
    { step: 'entry', notice: 'Your PIN was saved. Enter your new PIN again to continue.' },
  ],
  [
    'to answer after',
    { [IDENTIFY]: inTurn(AMBIGUOUS, SHARED, undefined) },
    { step: 'entry', error: 'Your new PIN could not be confirmed. Enter it again to continue.' },
  ],
])('a failure %s the save says where the employee stands, and keeps no secret', async (_, script, expected) => {
  const { gate, state } = await fillInApproval(script);
  await gate.saveUniquePin();
  expect(state()).toMatchObject({ ...expected, employee: null, pendingChange: null, newPin: '', credential: '' });
});

test.each([
  [
    async () => connectivityStore.setNetworkConnected(false),
    'Reconnect, then enter your PIN again. Recovery credentials were cleared.',
  ],
  [() => vi.advanceTimersByTimeAsync(300_000), 'Your PIN verification expired. Enter your existing PIN again.'],
])('an interrupted recovery is cleared, and the lock doesn’t wipe the reason (%#)', async (interrupt, notice) => {
  const { state } = await fillInApproval();
  await interrupt();
  await settle();
  expect(state()).toMatchObject({ ...NO_RECOVERY, notice });
});

test('names that don’t come within ten seconds end the wait', async () => {
  const { gate, service, state } = await lockedGate({ [NAMES]: heldReply().reply });
  void gate.startRecovery();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(state()).toMatchObject({
    step: 'choose',
    busy: false,
    error: 'Your store names could not be loaded. Reconnect and try again.',
  });
  expect(service.sent()).toContain(NAMES);
});
