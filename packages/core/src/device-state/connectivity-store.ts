import { device } from '@brivel/device';
import { createStore } from '../store';

export type ConnectivityStatus = 'online' | 'offline' | 'unknown' | 'checking';

interface FailingAddress {
  /** How many answers had come when the first send left that failed. */
  readonly since: number;
  readonly lastFailedAt: number;
}

export interface ConnectivityState {
  readonly networkConnected: boolean;
  readonly serverReachable: boolean;
  readonly status: ConnectivityStatus;
  readonly lastChecked: number | null;
  /** Requests or probes that failed in a row. */
  readonly failureCount: number;
  readonly pendingSyncCount: number;
  readonly failedSyncCount: number;
  /** How many have come so far. Unlike a clock it always tells which of two events came first. */
  readonly answers: number;
  readonly failing: ReadonlyMap<string, FailingAddress>;
}

export const INITIAL_CONNECTIVITY: ConnectivityState = {
  networkConnected: true,
  serverReachable: true,
  status: 'unknown',
  lastChecked: null,
  failureCount: 0,
  pendingSyncCount: 0,
  failedSyncCount: 0,
  answers: 0,
  failing: new Map(),
};

/** One lost request doesn't take the register offline. */
const FAILURE_THRESHOLD = 2;

/** Of an address that failed before that, nobody knows whether it still does: it may have been another lost line. */
const GOES_ON_FAILING_MS = 120_000;

const statusOf = (connected: boolean): ConnectivityStatus => (connected ? 'online' : 'offline');

const store = createStore(INITIAL_CONNECTIVITY);

/** What became of one send. */
export interface SendOutcome {
  readonly answered: () => void;
  readonly failed: () => void;
}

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
      answers: store.getState().answers + 1,
      failureCount: 0,
      networkConnected: true,
      serverReachable: true,
      status: 'online',
      lastChecked: device.clock.now(),
    });
  },

  /**
   * Follows one send from the moment that it leaves. Its failure is no lost connection if the service has answered
   * since, or answers others while this address goes on failing: a bad line or one broken address would lock the
   * register again and again.
   */
  beginSend(address: string): SendOutcome {
    const sentAfter = store.getState().answers;
    return {
      answered() {
        const { failing } = store.getState();
        if (failing.has(address)) {
          store.setState({ failing: new Map([...failing].filter(([failingAddress]) => failingAddress !== address)) });
        }
        connectivityStore.recordSuccess();
      },
      failed() {
        const { answers, failing } = store.getState();
        const lastFailedAt = device.clock.monotonic();
        const earlier = failing.get(address);
        const goesOn = earlier !== undefined && lastFailedAt - earlier.lastFailedAt < GOES_ON_FAILING_MS;
        const since = goesOn ? earlier.since : sentAfter;
        store.setState({ failing: new Map(failing).set(address, { since, lastFailedAt }) });
        if (since === answers) connectivityStore.recordFailure();
      },
    };
  },

  setSyncCounts(pendingSyncCount: number, failedSyncCount: number): void {
    store.setState({ pendingSyncCount, failedSyncCount });
  },
};
