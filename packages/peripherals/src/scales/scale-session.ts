import { createLatest } from '@brivel/core';
import { createListeners, type Stop } from '@brivel/device';
import { createConfiguredNetworkScaleDriver } from './configured-driver';
import type { MobileScaleConfig } from './scale-config';
import type { NetworkScaleDriver, ScaleStatus, ScaleStatusEvent } from './scale-driver';
import type { ScaleWeight } from './scale-lines';
import { deviceScaleTransport } from './scale-transport';

export interface ScaleSessionSnapshot {
  readonly connection: ScaleStatus;
  /** Why the connection was lost. */
  readonly message: string | null;
  /** The last good reading. It outlasts a lost connection, but not a scale that has stopped giving weights. */
  readonly reading: ScaleWeight | null;
  readonly lastRaw: string | null;
}

export type ScaleAddress = Pick<MobileScaleConfig, 'configured' | 'host' | 'port' | 'model'>;

/** Keeps one scale connected from `start` to `stop`. */
export interface ScaleSessionService {
  /** The same record until the next change. */
  getSnapshot(): ScaleSessionSnapshot;
  subscribe(listener: () => void): Stop;
  /** Never fails: a scale that can't be reached shows in the snapshot, and is tried again. */
  start(config: ScaleAddress): Promise<void>;
  stop(): Promise<void>;
  zero(): Promise<void>;
  tare(): Promise<void>;
  dispose(): void;
}

const IDLE: ScaleSessionSnapshot = { connection: 'idle', message: null, reading: null, lastRaw: null };
const FIRST_RECONNECT_MS = 1000;
const LONGEST_RECONNECT_MS = 8000;
/** Ten polls without a weight: the scale is overloaded or silent. */
const READING_LIFE_MS = 3000;

export function createScaleSessionService(driver: NetworkScaleDriver): ScaleSessionService {
  const requests = createLatest();
  let changes = createListeners<void>();
  let snapshot = IDLE;
  /** The scale that is to be kept connected; none while the session is stopped. */
  let served: ScaleAddress | null = null;
  let reconnectAttempt = 0;
  let reconnectTimer: ReturnType<typeof setTimeout> | undefined;
  let readingTimer: ReturnType<typeof setTimeout> | undefined;

  function publish(next: ScaleSessionSnapshot): void {
    snapshot = next;
    changes.emit();
  }

  function update(next: ScaleSessionSnapshot): void {
    clearTimeout(readingTimer);
    if (next.connection === 'connected') {
      readingTimer = setTimeout(() => publish({ ...snapshot, reading: null, lastRaw: null }), READING_LIFE_MS);
    }
    publish(next);
  }

  function scheduleReconnect(): void {
    if (!served || reconnectTimer !== undefined) return;
    const delay = Math.min(FIRST_RECONNECT_MS * 2 ** reconnectAttempt++, LONGEST_RECONNECT_MS);
    reconnectTimer = setTimeout(() => {
      reconnectTimer = undefined;
      void connect();
    }, delay);
  }

  async function connect(): Promise<void> {
    if (!served) return;
    const isCurrent = requests.begin();
    try {
      await driver.connect(served.host, served.port, served.model);
    } catch {
      // The driver's status has told the failure. An overtaken attempt may fail seconds later, and a reconnect for its
      // sake would cut the connection that took its place.
      if (isCurrent()) scheduleReconnect();
    }
  }

  function onWeight(reading: ScaleWeight): void {
    if (!served) return;
    reconnectAttempt = 0;
    update({ connection: 'connected', message: null, reading, lastRaw: reading.raw });
  }

  function onStatus({ status, message }: ScaleStatusEvent): void {
    if (!served) return;
    update({ ...snapshot, connection: status, message: message ?? null });
    if (status === 'disconnected') scheduleReconnect();
  }

  /** Idle at once: whoever looks while the socket closes must not get the last item's weight. */
  async function halt(): Promise<void> {
    served = null;
    reconnectAttempt = 0;
    clearTimeout(reconnectTimer);
    reconnectTimer = undefined;
    const disconnected = driver.disconnect();
    update(IDLE);
    await disconnected;
  }

  function stop(): Promise<void> {
    requests.cancel();
    return halt();
  }

  const subscriptions = [driver.onWeight(onWeight), driver.onStatus(onStatus)];

  return {
    getSnapshot: () => snapshot,
    subscribe: (listener) => changes.subscribe(listener),
    async start(config) {
      const isCurrent = requests.begin();
      await halt();
      if (!isCurrent() || !config.configured || !config.host.trim()) return;
      served = config;
      await connect();
    },
    stop,
    zero: () => driver.zero(),
    tare: () => driver.tare(),
    dispose() {
      changes = createListeners();
      for (const end of subscriptions) end();
      void stop();
    },
  };
}

/** The device's one session. */
export const mobileScaleSession = createScaleSessionService(createConfiguredNetworkScaleDriver(deviceScaleTransport));
