import { brivelApi } from '@brivel/api';
import { authStore, connectivityStore, getNativeRegisterAccess, isLocalDemoActive } from '@brivel/core';
import { isRecord } from '@brivel/core/values';
import { preparedOfflineOperator } from '@brivel/offline';
import type { Reactor, Run } from '@brivel/register';
import { type GateCore, registerPlace } from './gate-core';

const REFRESH_MS = 60_000;

/** While the card is shown: whether the store uses the time clock, or, without a connection, who can open it. */
export function refreshFeatureWhileLocked(gate: GateCore, reactor: Reactor): void {
  /** Without a connection the time clock only counts as off; the store may well use it. */
  let isAssumedOff = false;

  async function findOperator(run: Run): Promise<void> {
    // A device that can't tell opens for nobody, like one that was never prepared.
    const operator = await preparedOfflineOperator().catch(() => null);
    if (!run.isCurrent()) return;
    isAssumedOff = true;
    gate.setState({ feature: 'off', operatorPrepared: operator !== null });
    if (operator) return;
    gate.setState({
      error: 'Offline operator access is not prepared or expired. Reconnect and open this register with your PIN.',
    });
  }

  async function readFeature(run: Run, storeId: number): Promise<void> {
    const holds = gate.hold();
    gate.setState({ operatorPrepared: false });
    const feature = await brivelApi.workforce.employeeManagementFeature(storeId).then(featureOf, () => null);
    if (!run.isCurrent() || !holds()) return;

    const known = gate.getState().feature;
    if (!feature || (known && known !== feature)) gate.reset();
    const error = feature
      ? ''
      : 'Could not load register settings. Reconnect and try again. The register stays locked.';
    gate.setState({ feature, error });
  }

  reactor.react(
    () => [
      gate.isActive(),
      authStore.getState().storeId,
      connectivityStore.isConnected(),
      registerPlace(),
      getNativeRegisterAccess().revision,
    ],
    (run, [isActive, storeId, online]) => {
      if (online && isAssumedOff) {
        // Or a PIN that is quicker than the settings would open the register past the time clock.
        isAssumedOff = false;
        gate.setState({ feature: null });
      }
      if (!isActive || !storeId) return;
      const refresh = () => void (online || isLocalDemoActive() ? readFeature(run, storeId) : findOperator(run));
      refresh();
      run.every(REFRESH_MS, refresh);
      run.onForeground(refresh);
    },
  );
}

/** An unreadable reply is no "off": that would open the register past the time clock. */
function featureOf(reply: unknown): 'on' | 'off' | null {
  if (!isRecord(reply)) return null;
  return reply.enabled === true ? 'on' : 'off';
}
