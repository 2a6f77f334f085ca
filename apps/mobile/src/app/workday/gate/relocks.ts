import {
  authStore,
  connectivityStore,
  currentRegisterScope,
  getNativeRegisterAccess,
  isLocalDemoActive,
  lockNativeRegister,
  subscribeNativeRegisterAccess,
} from '@brivel/core';
import type { Stop } from '@brivel/device';
import type { Reactor } from '@brivel/register';
import { takePendingShiftCloseout } from '../shift-end/pending-closeout';
import { type GateCore, registerPlace } from './gate-core';

/** At once, not in a later step: whoever locks says why afterwards, and that must stay on the card. */
export function resetAtEveryLock(gate: GateCore): Stop {
  let seen = getNativeRegisterAccess().revision;
  return subscribeNativeRegisterAccess(() => {
    const { locked, revision } = getNativeRegisterAccess();
    const isNewLock = locked && revision !== seen;
    seen = revision;
    if (!isNewLock) return;

    gate.fullReset();
    const ended = takePendingShiftCloseout(currentRegisterScope());
    if (ended?.storeId !== authStore.getState().storeId) return;
    const { storeId, userId, sessionId, notice } = ended;
    gate.setState({ closeout: { storeId, userId, sessionId }, notice });
  });
}

export function lockOnChanges(gate: GateCore, reactor: Reactor): void {
  reactor.react(
    () => [gate.getState().enabled, registerPlace()],
    (_, [enabled]) => {
      gate.fullReset();
      gate.setState({ feature: null });
      // A register that was opened offline stays open: the change is the offline start-up's own.
      if (enabled && (connectivityStore.isConnected() || getNativeRegisterAccess().locked)) lockNativeRegister();
    },
  );

  reactor.react(
    () => [gate.getState().enabled, connectivityStore.isConnected()],
    (_, [enabled, online]) => {
      if (online) return;
      const wasRecovering = gate.getState().step !== 'entry';
      if (enabled && !isLocalDemoActive()) lockNativeRegister();
      if (wasRecovering) gate.fullReset('Reconnect, then enter your PIN again. Recovery credentials were cleared.');
      gate.setState({ quickCreate: false });
    },
  );
}
