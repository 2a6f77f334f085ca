import { brivelApi, staffRole, type TimeClockStatus } from '@brivel/api';
import { actingCashierId, getNativeRegisterAccess } from '@brivel/core';
import { isPositiveId } from '@brivel/core/values';
import { device } from '@brivel/device';
import { takeEndedSession, type Worker } from '../time-clock/end-session';
import { insist, type Wait, waitWhile } from './abandoning';
import type { GateCore, GateRun } from './gate-core';
import { CLOCKED_OUT, type IdentifiedEmployee, NO_RECOVERY, type VerifiedEmployee } from './gate-state';

export const NOT_VERIFIED = 'Could not verify this employee. Please try again.';

/** The card shows it from then on, and offers the report of the employee's last shift until the next one runs. */
export async function readWorkday(gate: GateCore, wait: Wait, worker: Worker): Promise<TimeClockStatus> {
  const status = await wait(brivelApi.workforce.status(worker.storeId, worker.userId));
  const ended = takeEndedSession(worker, status.activeSession);
  gate.setState({ status });
  if (ended) gate.setState({ closeout: { ...worker, sessionId: ended.sessionId } });
  if (ended?.isNews) gate.setState({ notice: CLOCKED_OUT });
  return status;
}

/** Shows an identified employee their workday. It opens nothing. */
export async function acceptEmployee(
  gate: GateCore,
  { storeId, holds }: GateRun,
  user: IdentifiedEmployee,
  pin: string | null,
): Promise<void> {
  insist(holds());
  if (!isPositiveId(user.id)) throw new Error(NOT_VERIFIED);

  const { revision } = getNativeRegisterAccess();
  // It decides who has to clock in, wherever the service names it.
  const role = user.role || staffRole(user);
  const employee: VerifiedEmployee = { user: { ...user, role }, pin, revision, operatorId: actingCashierId() };
  const { closeout, feature } = gate.getState();
  gate.setState({
    ...NO_RECOVERY,
    employee,
    touchedAt: device.clock.now(),
    pin: '',
    notice: '',
    closeout: closeout?.userId === user.id ? closeout : null,
  });
  if (feature !== 'on') return;

  const wait = waitWhile(() => holds() && gate.keepsVerified(employee));
  await readWorkday(gate, wait, { storeId, userId: user.id });
}
