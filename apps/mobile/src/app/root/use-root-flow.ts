/*
 * Ties the root flow to the life of the mounted component and passes its state back to it. One
 * effect starts the flow, a pending switch is handed back to the flow to perform, and demo links
 * and report flushing wait until the boot is ready.
 */
import { clientLifecycle } from '@brivel/api';
import { useStore } from '@brivel/core';
import { useEffect } from 'react';
import { useFlowInstance } from '../common';
import { followDemoLinks } from './demo-links';
import { startReportFlushing } from './report-flushing';
import { createRootFlow, type RootFlow } from './root-flow';

function useClientLifecycle(): void {
  useEffect(() => clientLifecycle.start(), []);
}

/** Runs the root's flow, and what goes on beside it, for as long as the app is mounted. */
export function useRootFlow(): RootFlow {
  const flow = useFlowInstance(createRootFlow);
  const bootReady = useStore(flow, (state) => state.bootReady);
  const pendingSwitch = useStore(flow, (state) => state.pendingSwitch);

  useEffect(() => flow.start(), [flow]);
  // Runs again only when the flow or the pending switch changes, so other renders don't repeat a
  // switch.
  useEffect(() => {
    if (pendingSwitch) void flow.performSwitch(pendingSwitch);
  }, [flow, pendingSwitch]);
  useEffect(() => (bootReady ? followDemoLinks() : undefined), [bootReady]);
  useEffect(() => (bootReady ? startReportFlushing() : undefined), [bootReady]);
  useClientLifecycle();
  return flow;
}
