import { tenantDateKey } from '@brivel/api';
import { connectivityStore, createExclusive, isAppInForeground } from '@brivel/core';
import type { Holdings } from '../state/holdings';
import { MINUTE_MS } from '../state/register-state';
import { timeZoneOf } from '../state/store-facts';
import type { StoreLoad } from './store-load';

/** Loads the store again on a new day in its own time zone, for that day's specials and prices. */
export function watchDateRollover(register: Holdings, load: StoreLoad): void {
  const reloading = createExclusive();

  register.reactor.react(
    () => [timeZoneOf(register.snapshotRef.current)],
    (run, [timeZone]) => {
      let loadedOn = tenantDateKey(timeZone);

      async function check(): Promise<void> {
        const today = tenantDateKey(timeZone);
        if (today === loadedOn || !isAppInForeground() || !connectivityStore.isConnected()) return;
        // A reload replaces the ticket, and the payment's result would then find another cart.
        const release = register.totalStands() ? null : reloading.take();
        if (!release) return;
        const generation = load.getBootstrapGeneration();
        await load.refresh();
        release();
        if (load.getBootstrapGeneration() > generation) loadedOn = today;
      }

      run.every(MINUTE_MS, () => void check());
      run.onForeground(() => void check());
    },
  );
}
