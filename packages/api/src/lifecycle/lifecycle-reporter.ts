import { createExclusive, randomBase36 } from '@brivel/core';
import { device } from '@brivel/device';
import type { OsMetadata } from './os-metadata';

export type LifecycleEventKind = 'APP_LAUNCHED' | 'FOREGROUND' | 'HEARTBEAT';

export interface LifecycleContext extends OsMetadata {
  readonly deviceId: string;
  readonly platform: 'android';
  readonly appVersion: string;
  readonly buildId: string;
}

export interface ClientLifecycleEvent extends LifecycleContext {
  readonly eventId: string;
  readonly runId: string;
  readonly eventKind: LifecycleEventKind;
  /** Epoch milliseconds. A launch bears the app's start, however late somebody signs in. */
  readonly clientOccurredAt: number;
}

const QUEUE_LIMIT = 30;
const HEARTBEAT_SPACING_MS = 300_000;

export const lifecycleId = (): string => [device.clock.now().toString(36), randomBase36(), randomBase36()].join('-');

/** Decides which events there are and sends them one by one. It keeps them in memory only. */
export function createLifecycleReporter(launchKind: LifecycleEventKind, now = () => device.clock.now()) {
  const runId = lifecycleId();
  const launchedAt = now();
  const flushing = createExclusive();
  let context: LifecycleContext | null = null;
  // All that belongs to one identity is replaced together, so a flush under way can't touch the next one's queue.
  let account = accountOf(null);

  function accountOf(identity: string | null) {
    const queue: ClientLifecycleEvent[] = [];
    return { identity, queue, isLaunchReported: false, lastHeartbeatAt: 0 };
  }

  function observe(eventKind: LifecycleEventKind): void {
    if (!account.identity || !context) return;
    if (eventKind === launchKind) {
      if (account.isLaunchReported) return;
      account.isLaunchReported = true;
    }
    if (eventKind === 'HEARTBEAT') {
      if (now() - account.lastHeartbeatAt < HEARTBEAT_SPACING_MS) return;
      account.lastHeartbeatAt = now();
    }
    if (account.queue.length >= QUEUE_LIMIT) return;
    const clientOccurredAt = eventKind === launchKind ? launchedAt : now();
    account.queue.push({ ...context, eventId: lifecycleId(), runId, eventKind, clientOccurredAt });
  }

  return {
    runId,
    observe,

    activate(identity: string | null, nextContext: LifecycleContext | null): void {
      if (identity !== account.identity) account = accountOf(identity);
      context = nextContext;
      observe(launchKind);
    },

    /** Never fails. */
    async flush(send: (event: ClientLifecycleEvent) => Promise<unknown>): Promise<void> {
      const release = flushing.take();
      if (!release) return;
      const { queue } = account;
      try {
        while (queue[0] && queue === account.queue) {
          await send(queue[0]);
          queue.shift();
        }
      } catch {
        // The event stays first in the queue for the next flush.
      } finally {
        release();
      }
    },
  };
}
