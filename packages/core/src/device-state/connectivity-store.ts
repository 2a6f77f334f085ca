import { device } from '@brivel/device';
import { createStore } from '../store';

export type ConnectivityStatus = 'online' | 'offline' | 'unknown' | 'checking';

export interface ConnectivityState {
  readonly networkConnected: boolean;
  readonly serverReachable: boolean;
  readonly status: ConnectivityStatus;
  readonly lastChecked: number | null;
  /** Requests or probes that failed in a row. */
  readonly failureCount: number;
  readonly pendingSyncCount: number;
  readonly failedSyncCount: number;
}

export const INITIAL_CONNECTIVITY: ConnectivityState = {
  networkConnected: true,
  serverReachable: true,
  status: 'unknown',
  lastChecked: null,
  failureCount: 0,
  pendingSyncCount: 0,
  failedSyncCount: 0,
};

/** One lost request doesn't take the register offline. */
const FAILURE_THRESHOLD = 2;

const statusOf = (connected: boolean): ConnectivityStatus => (connected ? 'online' : 'offline');

const store = createStore(INITIAL_CONNECTIVITY);

/** The platform's network state and the fate of requests and probes, as one answer. */
export const connectivityStore = {
  ...store,

  isConnected(): boolean {
    const { networkConnected, serverReachable } = store.getState();
    return networkConnected && serverReachable;
  },

  setNetworkConnected(networkConnected: boolean): void {
    store.setState({ networkConnected, status: statusOf(networkConnected && store.getState().serverReachable) });
  },

  setServerReachable(serverReachable: boolean): void {
    const status = statusOf(serverReachable && store.getState().networkConnected);
    store.setState({ serverReachable, status, lastChecked: device.clock.now() });
  },

  setStatus: (status: ConnectivityStatus): void => store.setState({ status }),

  recordFailure(): void {
    const failureCount = store.getState().failureCount + 1;
    if (failureCount < FAILURE_THRESHOLD) store.setState({ failureCount });
    else store.setState({ failureCount, serverReachable: false, status: 'offline' });
  },

  recordSuccess(): void {
    store.setState({
      failureCount: 0,
      networkConnected: true,
      serverReachable: true,
      status: 'online',
      lastChecked: device.clock.now(),
    });
  },

  setSyncCounts(pendingSyncCount: number, failedSyncCount: number): void {
    store.setState({ pendingSyncCount, failedSyncCount });
  },
};
