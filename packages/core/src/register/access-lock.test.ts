import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import {
  beginNativeRegisterOperation,
  getNativeRegisterAccess,
  lockNativeRegister,
  nativeRegisterAuthorized,
  nativeRegisterScope,
  setNativeRegisterInactivitySeconds,
  subscribeNativeRegisterAccess,
  touchNativeRegisterActivity,
  unlockNativeRegister,
} from './access-lock';

const scope = nativeRegisterScope('acme', 'native-login-1', 3);

beforeEach(() => {
  vi.useFakeTimers();
  setNativeRegisterInactivitySeconds(300);
  unlockNativeRegister(scope, 5);
});

test('an unlock holds for one sign-in and one employee', () => {
  expect(nativeRegisterAuthorized(nativeRegisterScope(' ACME ', 'native-login-1', 3), 5)).toBe(true);
  expect([nativeRegisterAuthorized(scope, null), nativeRegisterAuthorized(scope, 6)]).toEqual([true, false]);
  expect(nativeRegisterAuthorized(nativeRegisterScope('acme', 'native-login-2', 3), 5)).toBe(false);
});

test('a lock waits for the last running payment and then takes effect once', () => {
  const { revision } = getNativeRegisterAccess();
  const endFirst = beginNativeRegisterOperation();
  const endSecond = beginNativeRegisterOperation();
  lockNativeRegister();
  lockNativeRegister('break');
  const listener = vi.fn();
  onTestFinished(subscribeNativeRegisterAccess(listener));

  endFirst();
  endFirst();
  vi.advanceTimersByTime(600_000);
  expect(nativeRegisterAuthorized(scope, 5)).toBe(true);
  expect(getNativeRegisterAccess().revision).toBe(revision);

  endSecond();
  expect(listener).toHaveBeenCalledTimes(1);
  expect(getNativeRegisterAccess()).toMatchObject({
    locked: true,
    intent: 'break',
    revision: revision + 1,
    operationPending: false,
    lockRequested: false,
  });
});

test('the late end of an operation does not touch the next employee’s', () => {
  const endOld = beginNativeRegisterOperation();
  lockNativeRegister();
  unlockNativeRegister(scope, 6);
  beginNativeRegisterOperation();
  endOld();
  expect(getNativeRegisterAccess()).toMatchObject({ locked: false, operationPending: true, lockRequested: false });
});

test('a locked register starts no operation', () => {
  lockNativeRegister();
  const locked = getNativeRegisterAccess();
  beginNativeRegisterOperation()();
  expect(getNativeRegisterAccess()).toBe(locked);
});

test.each([
  [999, 300, { authorized: true, recorded: false }],
  [1000, 300, { authorized: true, recorded: true }],
  [299_999, 300, { authorized: true, recorded: true }],
  [300_000, 300, { authorized: false, recorded: false }],
  [9_000_000, 0, { authorized: true, recorded: true }],
  [-3_600_000, 300, { authorized: true, recorded: true }],
])('a touch after %i ms with a timeout of %i s: %j', (idle, timeout, { authorized, recorded }) => {
  setNativeRegisterInactivitySeconds(timeout);
  vi.setSystemTime(Date.now() + idle);
  expect(nativeRegisterAuthorized(scope)).toBe(authorized);
  touchNativeRegisterActivity();
  expect(getNativeRegisterAccess().locked).toBe(!authorized);
  expect(getNativeRegisterAccess().lastActivityAt === Date.now()).toBe(recorded);
});
