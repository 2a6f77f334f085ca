/*
 * Runs the sending of stored orders for the register screen and publishes counts, sync state and
 * connection in a store. Passes start from the timer, a return to the foreground, a reconnect or a
 * person's retry, and all of them meet in `sync`, which lets one run at a time. Each pass ends
 * with a fresh count. Results that arrive after the screen has closed are mostly dropped by way of
 * `isShown`.
 */
import { catalogSyncService } from '@brivel/catalog';
import {
  authStore,
  captureOfflineOwner,
  connectivityStore,
  type ConnectivityStatus,
  createExclusive,
  createLatest,
  createStore,
  subscribeToForeground,
} from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import { offlineBootstrap, offlineOrderQueue, syncProcessor, type SyncResult } from '@brivel/offline';
import { mobilePrintQueue } from '@brivel/printing';
import type { BootstrapSnapshot } from '@brivel/records';

const PERIOD_MS = 30_000;
/**
 * Also the answer when no pass could start or the pass threw, so a caller can't tell these cases
 * from an empty queue.
 */
const NOTHING_SENT: SyncResult = { processed: 0, failed: 0 };

export interface OfflineFirstPosState {
  readonly isOfflineReady: boolean;
  readonly pendingSyncCount: number;
  readonly failedSyncCount: number;
  /** These three tell of the passes that were started here. */
  readonly isSyncing: boolean;
  readonly lastSyncResult: SyncResult | null;
  readonly lastSyncAt: number | null;
  readonly isOnline: boolean;
  readonly status: ConnectivityStatus;
}

const connection = () => ({ isOnline: connectivityStore.isConnected(), status: connectivityStore.getState().status });

/** The work stays on the device and the last counts stay on show; the next tick tries again. */
const leaveToNextTick = (error: unknown) => device.log.warn('Device work could not be sent or counted.', error);

/** Sends and counts the device's work for as long as the register screen is shown. */
export function createOfflineFirstPos({ autoSyncEnabled = true } = {}) {
  // The connection is read here for the first render and again in `start`, since it may have
  // changed in between.
  const store = createStore<OfflineFirstPosState>({
    ...connection(),
    isOfflineReady: false,
    pendingSyncCount: 0,
    failedSyncCount: 0,
    isSyncing: false,
    lastSyncResult: null,
    lastSyncAt: null,
  });
  // Two kinds of guard: a second pass is turned away while one runs, whereas a second count may
  // start and makes the earlier one stale.
  const passes = createExclusive();
  const countings = createLatest();
  let isShown = false;

  // Rejects when a count can't be read, so the callers that must go on catch it themselves.
  async function refreshCounts(): Promise<void> {
    const isNewest = countings.begin();
    const [pendingSyncCount, failedSyncCount] = await Promise.all([
      offlineOrderQueue.getPendingCount(),
      offlineOrderQueue.getFailedCount(),
    ]);
    // Counts can finish out of order. If an older one ends last, it is dropped here and doesn't
    // overwrite the newer numbers.
    if (!isShown || !isNewest()) return;
    store.setState({ pendingSyncCount, failedSyncCount });
    // The shared connectivity store gets the same numbers as this one.
    connectivityStore.setSyncCounts(pendingSyncCount, failedSyncCount);
  }

  /** Never fails. */
  async function sync(): Promise<SyncResult> {
    // Without a connection the lock isn't even asked for. Once taken, it has to be released in the
    // `finally` below, or no later pass could start.
    const release = connectivityStore.isConnected() ? passes.take() : null;
    if (!release) return NOTHING_SENT;
    store.setState({ isSyncing: true });
    try {
      const result = await syncProcessor.startSync();
      if (isShown) store.setState({ lastSyncAt: device.clock.now(), lastSyncResult: result });
      return result;
    } catch (error) {
      leaveToNextTick(error);
      return NOTHING_SENT;
    } finally {
      // Also after a failure: while passes keep failing, the banner must still show what waits.
      await refreshCounts().catch(leaveToNextTick);
      // Follows the count, so the counts are already new when the syncing state ends.
      store.setState({ isSyncing: false });
      release();
    }
  }

  async function recoverAndCount(): Promise<void> {
    // Settled rather than all: if one queue can't recover its interrupted work, the other still
    // does, and the counting goes on.
    await Promise.allSettled([offlineOrderQueue.recoverInterrupted(), mobilePrintQueue.recoverInterrupted()]);
    await refreshCounts();
    // A reconnect builds the screen anew while the pass that it set off is still under way.
    await syncProcessor.waitUntilIdle();
    // The first count shows something soon; this one picks up what the pass has changed since.
    await refreshCounts();
  }

  async function checkReadiness(): Promise<void> {
    const isOfflineReady = await offlineBootstrap.isReady();
    if (isShown) store.setState({ isOfflineReady });
  }

  function followConnection(): void {
    const before = store.getState();
    const now = connection();
    if (now.isOnline === before.isOnline && now.status === before.status) return;
    store.setState(now);
    // Only the step from offline to online sends. A change of `status` alone is stored without a
    // pass.
    if (autoSyncEnabled && now.isOnline && !before.isOnline) void sync();
  }

  function syncByItself(): Stop[] {
    // Offline the tick still counts, so orders saved in the meantime show up. Online the count
    // comes with the pass.
    const tick = () => void (connectivityStore.isConnected() ? sync() : refreshCounts().catch(leaveToNextTick));
    const timer = setInterval(tick, PERIOD_MS);
    return [() => clearInterval(timer), subscribeToForeground(() => void sync())];
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    sync,
    triggerSync: sync,
    refreshCounts,

    start(): Stop {
      isShown = true;
      store.setState(connection());
      // Opening the screen recovers and counts but starts no pass of its own. Neither call is
      // awaited, so a slow one doesn't hold up the subscriptions.
      recoverAndCount().catch(leaveToNextTick);
      checkReadiness().catch(leaveToNextTick);
      const stops = [connectivityStore.subscribe(followConnection), ...(autoSyncEnabled ? syncByItself() : [])];
      return () => {
        // Cleared first, so that work still under way no longer reports its counts or results to
        // the closed screen.
        isShown = false;
        catalogSyncService.stopAutoSync();
        for (const stop of stops) stop();
      };
    },

    /** A person's retry also reaches the tickets that have used up their automatic attempts. */
    retryNow: async (): Promise<SyncResult> => {
      // Comes before the pass, so that the pass finds the revived tickets. If reviving fails, the
      // rest of the queue is still sent.
      await offlineOrderQueue.reviveExhausted().catch(leaveToNextTick);
      return sync();
    },

    async cacheBootstrapSnapshot(snapshot: BootstrapSnapshot | null | undefined): Promise<void> {
      const { tenantSlug } = authStore.getState();
      // Saved only for a known tenant and a current owner; otherwise the call ends quietly and
      // readiness stays as it was.
      if (!snapshot || !tenantSlug || !captureOfflineOwner().isCurrent()) return;
      await offlineBootstrap.save(snapshot, tenantSlug);
      if (isShown) store.setState({ isOfflineReady: true });
    },

    startCatalogSync(menuId: number | null | undefined): void {
      const { storeId } = authStore.getState();
      // Null, undefined and 0 all mean that there is no store or menu to sync.
      if (storeId && menuId) catalogSyncService.startAutoSync(storeId, menuId);
    },

    async loadOfflineBootstrap(): Promise<BootstrapSnapshot | null> {
      // The owner is captured before the wait and checked after it. If the sign-in changes during
      // loading, the caller gets null and not the former owner's snapshot.
      const { isCurrent } = captureOfflineOwner();
      const record = await offlineBootstrap.load();
      return record && isCurrent() ? record.snapshot : null;
    },

    async saveOrderOffline(...order: Parameters<typeof offlineOrderQueue.saveOrderOffline>) {
      const saved = await offlineOrderQueue.saveOrderOffline(...order);
      // The order is already stored at this point, so a failed count is only logged and doesn't
      // make the save look failed. A failed save does reach the caller.
      await refreshCounts().catch(leaveToNextTick);
      return saved;
    },
  };
}
