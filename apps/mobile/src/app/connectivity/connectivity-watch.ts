import { probeApiReachability } from '@brivel/api';
import { apiRuntimeConfig, connectivityStore, isLocalDemoActive } from '@brivel/core';
import { device, type NetworkState, type Stop } from '@brivel/device';

const PROBE_TIMEOUT_MS = 5000;
const POLL_INTERVAL_MS = 15_000;

/** One of each running watch. Only the first is used: two that fail in one stall would pass for a lost connection. */
const probes = new Set<() => Promise<void>>();
const probe = () => void [...probes][0]?.();
let poll: ReturnType<typeof setInterval> | undefined;

/** A local demo needs no network, and a device that can't tell whether it reaches the internet is given the benefit. */
function hasNetwork({ isConnected, isInternetReachable }: NetworkState): boolean {
  return isLocalDemoActive() || (isConnected && isInternetReachable !== false);
}

async function queryNetwork(): Promise<void> {
  // Without an answer the flag stays as it was.
  const network = await device.network.query().catch(() => null);
  if (network) connectivityStore.setNetworkConnected(hasNetwork(network));
}

/** Keeps the connectivity store current, from the device's network events and from probes of the service. */
export function createConnectivityWatch() {
  let probing = false;

  async function checkNow(): Promise<void> {
    if (probing) return;
    probing = true;
    connectivityStore.setStatus('checking');
    const outcome = connectivityStore.beginSend(apiRuntimeConfig.baseUrl);
    const reachable = await probeApiReachability(apiRuntimeConfig.baseUrl, { timeoutMs: PROBE_TIMEOUT_MS });
    probing = false;

    if (reachable) return outcome.answered();
    outcome.failed();
    // A single failure changes no status, and "checking" must not outlast the probe. The status from before it won't do:
    // that may be another watch's "checking".
    if (connectivityStore.getState().status !== 'checking') return;
    connectivityStore.setStatus(connectivityStore.isConnected() ? 'online' : 'offline');
  }

  function start(): Stop {
    function startPolling(): void {
      probe();
      clearInterval(poll);
      poll = setInterval(probe, POLL_INTERVAL_MS);
    }

    const stopNetwork = device.network.subscribe((network) => {
      connectivityStore.setNetworkConnected(hasNetwork(network));
      if (hasNetwork(network)) probe();
    });
    // Only the first watch asks. Where the device denies a network on which the service answers, the tabs' watch would
    // take the app offline and its probe online again, which rebuilds the tabs, without end.
    if (probes.add(checkNow).size === 1) void queryNetwork();
    startPolling();
    const stopAppState = device.appState.subscribe((status) => {
      if (status !== 'active') return clearInterval(poll);
      void queryNetwork();
      startPolling();
    });

    return () => {
      probes.delete(checkNow);
      if (probes.size === 0) clearInterval(poll);
      stopNetwork();
      stopAppState();
    };
  }

  return { start, checkNow };
}
