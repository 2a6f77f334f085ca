import { isLocalDemoActive, subscribeLocalDemoSession } from '@brivel/core';
import { device, type Fetch } from '@brivel/device';
import {
  abortLegacyRequests,
  closeConnections,
  gateBeacons,
  gateConnections,
  gateLegacyRequests,
} from './connection-gates';
import { abortHttpRequests, gateHttp } from './http-gate';

const INSTALLED_FLAG = '__brivelLocalDemoNetworkInstalled';

function gateGlobalFetch(demoFetch: Fetch): void {
  if (typeof fetch !== 'function') return;
  const realFetch = fetch;
  const send: Fetch = (input, init) => realFetch(input instanceof URL ? input.href : input, init);
  Reflect.set(globalThis, 'fetch', gateHttp(send, demoFetch));
}

/** Ends all the traffic that began before the demo. */
export function quiesceLocalDemoNetwork(): void {
  abortLegacyRequests();
  closeConnections();
  abortHttpRequests();
  device.hardwareGate.closeSockets();
}

/**
 * Puts a gate in front of every way out of the device, once per process and before its first request. While a local
 * demo runs, HTTP goes to `demoFetch` and everything else is inert. The channel to the device host is not affected:
 * it took its entry points before this.
 */
export function installLocalDemoNetworkBoundary(demoFetch: Fetch): void {
  if (Reflect.get(globalThis, INSTALLED_FLAG)) return;
  Reflect.set(globalThis, INSTALLED_FLAG, true);

  subscribeLocalDemoSession(() => {
    if (isLocalDemoActive()) quiesceLocalDemoNetwork();
  });

  device.http.intercept((send) => gateHttp(send, demoFetch));
  device.hardwareGate.shutWhile(isLocalDemoActive);
  gateGlobalFetch(demoFetch);
  gateConnections('WebSocket');
  gateConnections('EventSource');
  gateLegacyRequests();
  gateBeacons();
}
