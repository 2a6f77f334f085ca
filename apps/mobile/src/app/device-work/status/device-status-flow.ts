/*
 * Keeps the device status current for whoever is signed in. Changes of account, cashier or app
 * state all lead to one comparison of identities, and a new identity clears the state and begins a
 * new cycle of reads. Each cycle owns its timer and its lock, and only the current cycle may write
 * a result.
 */
import {
  authStore,
  createExclusive,
  createLatest,
  createStore,
  getActiveCashierSession,
  getActiveOfflineRuntimeScope,
  isAppInForeground,
  subscribeActiveCashierSession,
} from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import { readStatus, type RestaurantDeviceStatus } from './read-status';

const PERIOD_MS = 15_000;

export interface DeviceStatusState {
  readonly data: RestaurantDeviceStatus | null;
  readonly loading: boolean;
  readonly error: string | null;
}

const AT_REST: DeviceStatusState = { data: null, loading: false, error: null };

/** Whose status is wanted; null in the background. */
function wantedIdentity(): string | null {
  if (!isAppInForeground()) return null;
  const { tenantSlug, storeId, loginIdentity, profileId } = authStore.getState();
  const { cashierId, cashierRole, stationId } = getActiveCashierSession();
  const account = [getActiveOfflineRuntimeScope().key, tenantSlug, storeId, loginIdentity, profileId];
  // As one string, so that identities can be compared with a plain equality check.
  return JSON.stringify([...account, cashierId, cashierRole, stationId]);
}

/** While it runs and the app is in the foreground, reads the device's work every 15 seconds. */
export function createDeviceStatusFlow(read = readStatus) {
  const store = createStore(AT_REST);
  const cycles = createLatest();
  let identity: string | null = null;
  let timer: ReturnType<typeof setInterval> | undefined;

  // Also serves as refresh: it reads at once, restarts the 15 seconds and disowns a read still
  // running.
  function beginCycle(): void {
    const isCurrent = cycles.begin();
    clearInterval(timer);
    if (identity === null) return;
    // One for each cycle: the last cashier's slow read must not hold this one's back.
    const loads = createExclusive();

    async function load(): Promise<void> {
      // A tick that finds the cycle's previous read unfinished is skipped, not queued.
      const release = loads.take();
      if (!release) return;
      store.setState({ loading: true, error: null });
      // Both outcomes become values, so the lock is released either way. A failure sets data to
      // null, which takes stale counts off the screen.
      const outcome = await read().then(
        (data) => ({ data }),
        () => ({ data: null, error: 'Device status could not be read. Refresh before continuing.' }),
      );
      release();
      if (isCurrent()) store.setState({ ...outcome, loading: false });
    }
    timer = setInterval(() => void load(), PERIOD_MS);
    void load();
  }

  function switchTo(next: string | null): void {
    if (next === identity) return;
    // Set before beginCycle, which reads it to decide whether to poll at all.
    identity = next;
    store.setState(AT_REST);
    beginCycle();
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    refresh: beginCycle,

    start(): Stop {
      const follow = () => switchTo(wantedIdentity());
      const stops = [
        authStore.subscribe(follow),
        subscribeActiveCashierSession(follow),
        device.appState.subscribe(follow),
      ];
      // The subscriptions report changes only, so the present identity is taken up by hand.
      follow();
      return () => {
        for (const stop of stops) stop();
        // A null identity clears the data, stops the timer and makes a late answer void.
        switchTo(null);
      };
    },
  };
}
