import { connectivityStore, createLatest, currentRegisterScope, getNativeRegisterAccess } from '@brivel/core';
import { nativeOfflineReturnBlocker } from '@brivel/offline';
import type { Reactor } from '@brivel/register';
import type { GateCore } from './gate-core';
import { isUpdateRequired } from './gate-state';

const PROBE_MS = 5000;

/** A required update takes over a locked register, unless a sale of unknown outcome needs it to be opened first. */
export function takeOverForRequiredUpdate(gate: GateCore, reactor: Reactor): void {
  const probes = createLatest();
  reactor.react(
    () => {
      const { locked, operationPending } = getNativeRegisterAccess();
      const isIdle = gate.getState().enabled && locked && !operationPending;
      return [isIdle && connectivityStore.isConnected() && isUpdateRequired(), currentRegisterScope()];
    },
    (run, [isDue]) => {
      gate.setState({ updateTakesOver: false });
      if (!isDue) return;

      async function probe(): Promise<void> {
        const isNewest = probes.begin();
        const isClear = await nativeOfflineReturnBlocker().then(
          (blocker) => !blocker,
          () => false,
        );
        if (run.isCurrent() && isNewest()) gate.setState({ updateTakesOver: isClear });
      }
      void probe();
      run.every(PROBE_MS, () => void probe());
    },
  );
}
