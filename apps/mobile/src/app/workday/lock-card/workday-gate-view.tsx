import { connectivityStore, currentRegisterScope, useConnectivityStore, useStore } from '@brivel/core';
import { useQueryClient } from '@tanstack/react-query';
import { useLayoutEffect } from 'react';
import { useFlowInstance } from '../../common';
import { createWorkdayGate, type WorkdayGate } from '../gate/workday-gate';
import { isUnlocked, useRegisterAccess } from '../register-access';
import { ManageCashiersScreen } from '../roster/manage-cashiers-screen';
import { invalidateWorkday } from '../time-clock/workday-queries';
import { LockCard } from './lock-card';

/** Lies over the screens beside it until an employee's PIN has unlocked the register. */
export function NativeRegisterWorkdayGate({ enabled }: { readonly enabled: boolean }) {
  const queryClient = useQueryClient();
  const gate = useFlowInstance(() => createWorkdayGate({ invalidate: () => invalidateWorkday(queryClient) }));
  // Before anything is drawn, or a register that is about to be locked would show for a moment.
  useLayoutEffect(() => gate.start(), [gate]);
  useLayoutEffect(() => gate.setEnabled(enabled), [gate, enabled]);
  return useRegisterAccess(isUnlocked) || !enabled ? null : <ActiveGate gate={gate} />;
}

function ActiveGate({ gate }: { readonly gate: WorkdayGate }) {
  const state = useStore(gate, (whole) => whole);
  const online = useConnectivityStore(() => connectivityStore.isConnected());
  const scope = useRegisterAccess(currentRegisterScope);
  return (
    <>
      <LockCard gate={gate} state={state} online={online} />
      {state.quickCreate && !state.updateTakesOver && (
        <ManageCashiersScreen key={scope} quickCreate onClose={gate.backToPin} onCreated={gate.finishQuickCreate} />
      )}
    </>
  );
}
