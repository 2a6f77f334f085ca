import { isLocalDemoActive, subscribeLocalDemoSession } from '@brivel/core';
import { useOutboxProcessor, useOutboxReady } from '@brivel/offline';
import { createTerminalBoot } from '@brivel/payments';
import { type ReactNode, useEffect, useLayoutEffect, useSyncExternalStore } from 'react';
import { useFlowInstance } from '../common';

/** Starts afresh whenever an owner's database has opened. A local demo has no card terminal. */
export function StripeTerminalBoot({ children }: { readonly children: ReactNode }) {
  const isDemo = useSyncExternalStore(subscribeLocalDemoSession, isLocalDemoActive);
  const isStorageOpen = useOutboxReady();
  return (
    <>
      {!isDemo && isStorageOpen && <LiveBoot />}
      {children}
    </>
  );
}

function LiveBoot() {
  const boot = useFlowInstance(() => createTerminalBoot());
  const ready = useOutboxReady();
  const db = useOutboxProcessor()?.db ?? null;
  // Before the effects of the views below, one of which may start a payment.
  useLayoutEffect(() => boot.start(), [boot]);
  useEffect(() => boot.setDatabase(ready, db), [boot, ready, db]);
  return null;
}
