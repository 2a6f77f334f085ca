/*
 * Reports app use for the person signed in. Once the device facts have loaded, account changes,
 * returns to the foreground and a timer all lead to one sync. It hands the reporter the current
 * identity, asks for events and flushes them to the service. The reporter decides which of those
 * events are queued.
 */
import {
  authStore,
  BRIVEL_MOBILE_APP_VERSION,
  BRIVEL_NATIVE_BUILD_ID,
  getInstallDeviceId,
  isLocalDemoActive,
} from '@brivel/core';
import { device, getDeviceInfoSnapshot, type Stop } from '@brivel/device';
import { brivelApi } from '../facade';
import { createLifecycleReporter, type ClientLifecycleEvent, type LifecycleContext } from './lifecycle-reporter';
import { mobileOsMetadata } from './os-metadata';

const TICK_MS = 30_000;

const post = (event: ClientLifecycleEvent) =>
  brivelApi.client.post('client-lifecycle', event, { domain: 'infrastructure', disableRetries: true, changesOnly: [] });

async function loadContext(): Promise<LifecycleContext> {
  const [deviceId, facts] = await Promise.all([getInstallDeviceId(), getDeviceInfoSnapshot()]);
  return {
    deviceId,
    platform: 'android',
    appVersion: BRIVEL_MOBILE_APP_VERSION,
    buildId: BRIVEL_NATIVE_BUILD_ID,
    ...mobileOsMetadata('android', device.osVersion(), facts?.androidApiLevel),
  };
}

function signedInIdentity(): string | null {
  const { isAuthenticated, token, tenantSlug, loginIdentity } = authStore.getState();
  // Another tenant or login gives another string, and with it a fresh queue and launch event in
  // the reporter. A new token alone does not.
  return isAuthenticated && token && tenantSlug && !isLocalDemoActive() ? `${tenantSlug}:${loginIdentity}` : null;
}

/** Tells the service that the app was launched, is in front again, and is still in use. */
export function createClientLifecycle() {
  const reporter = createLifecycleReporter('APP_LAUNCHED');

  function start(): Stop {
    let context: LifecycleContext | null = null;
    let isStopped = false;
    let appState = device.appState.current();

    function sync(asForeground = false): void {
      if (!context || isStopped) return;
      const identity = signedInIdentity();
      // Must come before the observe calls: it switches to this identity's queue, and the reporter
      // drops events while identity or context is null.
      reporter.activate(identity, identity ? context : null);
      if (asForeground) reporter.observe('FOREGROUND');
      reporter.observe('HEARTBEAT');
      void reporter.flush(post);
    }

    loadContext().then(
      (loaded) => {
        context = loaded;
        sync();
      },
      (error: unknown) => device.log.warn('Without the device’s id, this run is not reported.', error),
    );
    const stopAccount = authStore.subscribe(() => sync());
    const stopAppState = device.appState.subscribe((status) => {
      // Worked out before appState is overwritten, so 'active' after 'active' is no return.
      const hasReturned = status === 'active' && appState !== 'active';
      appState = status;
      if (hasReturned) sync(true);
    });
    const tick = setInterval(() => {
      // Also the next try for events that a failed flush left queued, as post itself does not
      // retry.
      if (appState === 'active') sync();
    }, TICK_MS);

    return () => {
      // The promise of loadContext can't be cancelled, so this flag keeps a late result from
      // reporting.
      isStopped = true;
      stopAccount();
      stopAppState();
      clearInterval(tick);
    };
  }

  return { start };
}

export const clientLifecycle = createClientLifecycle();
