import { authStore, connectivityStore, isAppInForeground, isLocalDemoActive, repeatInForeground } from '@brivel/core';
import type { Stop } from '@brivel/device';

const PERIOD_MS = 30_000;

function runWhileInForeground(run: () => void): Stop {
  const stop = repeatInForeground(PERIOD_MS, run);
  if (isAppInForeground()) run();
  return stop;
}

function circumstances(): string {
  const { tenantSlug, profileId, storeId, loginIdentity } = authStore.getState();
  return JSON.stringify([connectivityStore.isConnected(), tenantSlug, profileId, storeId, loginIdentity]);
}

/** Runs the passes side by side: now, every 30 s, and whenever the connection, the app or another account comes in. */
export function startSyncSchedule(passes: readonly (() => Promise<unknown>)[]): Stop {
  let scheduledFor: string | null = null;
  let stopRuns: Stop | null = null;

  // What fails stays due in its ledger, and the next run tries again.
  const run = () => void Promise.allSettled(passes.map((pass) => pass()));

  function rebuild(): void {
    // Every reply of the service touches the connectivity store; starting afresh on each would never rest.
    if (circumstances() === scheduledFor) return;
    scheduledFor = circumstances();
    stopRuns?.();
    stopRuns = connectivityStore.isConnected() && !isLocalDemoActive() ? runWhileInForeground(run) : null;
  }

  const subscriptions = [connectivityStore.subscribe(rebuild), authStore.subscribe(rebuild)];
  rebuild();
  return () => {
    for (const stop of subscriptions) stop();
    stopRuns?.();
  };
}
