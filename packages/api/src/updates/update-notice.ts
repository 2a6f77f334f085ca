import {
  createStore,
  getActiveCashierSession,
  type ReadableStore,
  subscribeActiveCashierSession,
  subscribeToForeground,
} from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import { checkForAndroidUpdate } from './release-check';
import type { AndroidUpdateNoticeState } from './release-rules';

const CHECK_PERIOD_MS = 300_000;

export interface PublishedUpdateNotice {
  readonly notice: AndroidUpdateNoticeState | null;
  /** The notice holds for this tenant only. */
  readonly tenantName: string | null;
}

const store = createStore<PublishedUpdateNotice>({ notice: null, tenantName: null });

export const androidUpdateNoticeStore: ReadableStore<PublishedUpdateNotice> = store;

function publish(notice: AndroidUpdateNoticeState | null): void {
  store.setState({ notice, tenantName: getActiveCashierSession().tenantName });
}

/** Keeps the notice up to date until it is stopped. For the app's root alone. */
export function startAndroidUpdateChecks(): Stop {
  let checking = false;
  let stopped = false;

  async function check(): Promise<void> {
    if (checking || stopped) return;
    checking = true;
    // Not only tenant and token: the client also drops a reply when cashier, station or drawer changed under it.
    const session = getActiveCashierSession();
    const isSameSession = (): boolean => getActiveCashierSession() === session;
    try {
      const notice = await checkForAndroidUpdate();
      if (!stopped && isSameSession()) publish(notice);
    } catch (error) {
      device.log.warn('The update check failed; the notice stays as it was.', error);
    }
    checking = false;
    if (!isSameSession()) await check();
  }

  const timer = setInterval(() => void check(), CHECK_PERIOD_MS);
  const stopWatchingApp = subscribeToForeground(() => void check());
  const stopWatchingSession = subscribeActiveCashierSession(() => {
    publish(null);
    void check();
  });
  void check();

  return () => {
    stopped = true;
    clearInterval(timer);
    stopWatchingApp();
    stopWatchingSession();
  };
}
