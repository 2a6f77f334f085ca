import { sessionRepository } from '@brivel/api';
import {
  actingCashierId,
  currentRegisterScope,
  lockNativeRegister,
  setActiveCashierSession,
  unlockNativeRegister,
  workspaceStore,
} from '@brivel/core';
import { failureMessage } from '@brivel/core/values';
import { authenticateOfflineOperator, ensureOfflineEpisode } from '@brivel/offline';
import { toastMessage } from '@brivel/ui/messages';
import { insist, waitWhile } from './abandoning';
import type { GateCore, GateRun } from './gate-core';

/** Without a connection only the prepared operator's PIN opens the register, at the station that was prepared. */
export async function openOffline(
  gate: GateCore,
  run: GateRun,
  pin: string,
  batch: (change: () => void) => void,
): Promise<void> {
  const wait = waitWhile(run.holds);
  const operator = await wait(authenticateOfflineOperator(pin));
  const { cashierId, employeeName, role, stationName, drawerId, drawerName } = operator;
  const stationId = operator.stationId ?? null;
  await wait(sessionRepository.setActingCashier({ id: cashierId, employeeName, userRole: { userRole: role } }));

  batch(() => {
    setActiveCashierSession({ stationId, stationName, drawerId, drawerName });
    workspaceStore.setState({
      selectedCashierId: cashierId,
      selectedStationId: stationId,
      selectedDrawerId: drawerId,
      isWorkspaceReady: true,
    });
  });
  // Another station has just restarted the gate.
  run.carryOn();

  try {
    await ensureOfflineEpisode();
  } catch (error) {
    insist(run.holds());
    lockNativeRegister();
    return gate.setState({ error: failureMessage(error, 'Offline activation was not acknowledged.') });
  }
  insist(run.holds() && actingCashierId() === cashierId);
  unlockNativeRegister(currentRegisterScope(), cashierId);
  gate.reset();
  toastMessage.successToastWith10Seconds('Offline employee verified. Clock and break changes require connectivity.');
}
