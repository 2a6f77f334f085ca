import {
  currentRegisterScope,
  getNativeRegisterAccess,
  getStoredValue,
  lockNativeRegister,
  setNativeRegisterInactivitySeconds,
} from '@brivel/core';
import { statedNumber } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { Reactor, Run } from '@brivel/register';
import { isUnlocked } from '../register-access';
import type { GateCore } from './gate-core';
import { DEFAULT_INACTIVITY_SECONDS, ENTER_PIN_AGAIN, idleDeadline } from './gate-state';

/** A longer timer would fire at once. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;

/** By the clock, not by the timer: that may fire early, and stands still while the app is in the background. */
function atDeadline(run: Run, deadline: number, work: () => void): void {
  if (deadline === Infinity) return;
  const isDue = () => device.clock.now() >= deadline;
  function arm(): void {
    run.after(Math.min(deadline - device.clock.now(), LONGEST_TIMER_MS), () => (isDue() ? work() : arm()));
  }
  arm();
  run.onForeground(() => isDue() && work());
}

export function keepTimeLimits(gate: GateCore, reactor: Reactor): void {
  const { getState } = gate;

  async function loadInactivityLimit(run: Run): Promise<void> {
    const stored = statedNumber(await getStoredValue('inactivity_timeout_seconds'));
    if (!run.isCurrent()) return;
    const inactivitySeconds = stored === null || stored < 0 ? DEFAULT_INACTIVITY_SECONDS : stored;
    setNativeRegisterInactivitySeconds(inactivitySeconds);
    gate.setState({ inactivitySeconds });
  }
  reactor.react(
    () => [currentRegisterScope()],
    // A value that can't be read leaves the limit as it is.
    (run) => void loadInactivityLimit(run).catch(() => undefined),
  );

  // An employee who has walked away from their workday choices.
  reactor.react(
    () => [gate.isActive() && getState().employee !== null, getState().touchedAt, getState().inactivitySeconds],
    (run, [isVerified, touchedAt, seconds]) => {
      if (isVerified) atDeadline(run, idleDeadline(touchedAt, seconds), () => gate.fullReset(ENTER_PIN_AGAIN));
    },
  );

  // An open register that nobody touches.
  reactor.react(
    () => {
      const { operationPending, lastActivityAt } = getNativeRegisterAccess();
      return [getState().enabled && isUnlocked() && !operationPending, lastActivityAt, getState().inactivitySeconds];
    },
    (run, [mayLock, lastActivityAt, seconds]) => {
      if (mayLock) atDeadline(run, idleDeadline(lastActivityAt, seconds), lockNativeRegister);
    },
  );

  reactor.react(
    () => [getState().recoveryWindow?.expiresAt ?? Infinity],
    (run, [expiresAt]) =>
      atDeadline(run, expiresAt, () => gate.fullReset('Your PIN verification expired. Enter your existing PIN again.')),
  );
}
