import { brivelApi } from '@brivel/api';
import { actingCashierId, getNativeRegisterAccess } from '@brivel/core';
import { isPositiveId } from '@brivel/core/values';
import { device } from '@brivel/device';
import { insist, waitWhile } from './abandoning';
import type { GateCore, GateRun } from './gate-core';
import { type IdentifiedEmployee, NO_RECOVERY, type VerifiedEmployee } from './gate-state';

export const NOT_VERIFIED = 'Could not verify this employee. Please try again.';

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
  const employee: VerifiedEmployee = { user, pin, revision, operatorId: actingCashierId() };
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
  gate.setState({ status: await wait(brivelApi.workforce.status(storeId, user.id)) });
}
