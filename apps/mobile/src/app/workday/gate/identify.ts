import { brivelApi, isAmbiguousWorkforcePinError } from '@brivel/api';
import {
  authStore,
  clearPinClockInEvent,
  connectivityStore,
  getActiveCashierSession,
  getPinClockInEvent,
  isLocalDemoActive,
  type PinClockInEvent,
} from '@brivel/core';
import { failureMessage, isRecord, trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import { waitWhile } from './abandoning';
import { acceptEmployee, NOT_VERIFIED } from './accept-employee';
import type { GateCore, GateRun } from './gate-core';
import { idleDeadline, isWholePin } from './gate-state';
import { openOffline } from './open-offline';
import type { PinRecovery } from './pin-recovery';

/** A PIN may be checked with the service, or with the demo that plays it. */
const canAsk = () => connectivityStore.isConnected() || isLocalDemoActive();

/**
 * The sign-in by PIN that can stand for a PIN at the gate: of this business, and of whoever is signed in. Not while only
 * a prepared operator may open the register, and no longer than an open register would stay so: by then somebody else
 * may stand there.
 */
export function ownPinSignIn(inactivitySeconds: number): PinClockInEvent | null {
  const event = getPinClockInEvent();
  const tenant = trimmedText(authStore.getState().tenantSlug).toLowerCase();
  if (event?.tenant !== tenant || event.userId !== getActiveCashierSession().profileId || !canAsk()) return null;
  const now = device.clock.now();
  return now >= event.signedInAt && now < idleDeadline(event.signedInAt, inactivitySeconds) ? event : null;
}

/** Finds out whose PIN was typed. `batch` runs a change together with all that follows from it. */
export function createIdentification(gate: GateCore, recovery: PinRecovery, batch: (change: () => void) => void) {
  async function identifyOnline(run: GateRun, pin: string): Promise<void> {
    const wait = waitWhile(run.holds);
    const user = await wait(
      brivelApi.workforce.identifyPin(run.storeId, pin).catch((error: unknown) => {
        if (isAmbiguousWorkforcePinError(error)) return 'ambiguous' as const;
        throw error;
      }),
    );
    if (user === 'ambiguous') return recovery.recoverAmbiguousPin(run);
    if (!isRecord(user)) throw new Error(NOT_VERIFIED);
    if (user.requiresPinChange === true) throw new Error('Choose your name and verify your existing PIN again.');
    await acceptEmployee(gate, run, user, pin);
  }

  async function verify(): Promise<void> {
    const { pin, step } = gate.getState();
    if (!isWholePin(pin)) return;
    if (step === 'selected') return recovery.verifySelected(pin);
    if (step !== 'entry') return;
    await gate.runAlone(
      (run) => (canAsk() ? identifyOnline(run, pin) : openOffline(gate, run, pin, batch)),
      (error) => gate.reset({ error: failureMessage(error, 'PIN verification failed.') }),
    );
  }

  /** Who has just signed in with their PIN need not type it again. */
  const acceptPinSignIn = ({ eventId, userId, employeeName }: PinClockInEvent): Promise<void> =>
    gate.runAlone(
      (run) => {
        clearPinClockInEvent(eventId);
        const role = getActiveCashierSession().profileRole ?? authStore.getState().profileRole ?? 'Employee';
        return acceptEmployee(gate, run, { id: userId, firstName: employeeName, role }, null);
      },
      (error) => gate.reset({ error: failureMessage(error, 'Could not check your workday.') }),
    );

  return { verify, acceptPinSignIn };
}
