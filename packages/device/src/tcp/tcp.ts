/*
 * Turns a platform's bare socket into one with predictable states and events. A connection moves
 * one way, ending in closed; the link's reports come in through the callbacks given to `openLink`
 * and go out to the listeners. Writes and `end` asked for too early wait in a queue, and a
 * time-out, a failure and `destroy` all go through `close`.
 */
import type { Tcp, TcpEvents, TcpSocket, TcpTarget } from '../device.types';
import { toError } from '../unknown';

/** A platform's bare socket. It is written to and ended only once connected, and destroyed exactly once. */
export interface TcpLink {
  write(bytes: Uint8Array, done: (error?: Error) => void): void;
  end(): void;
  destroy(): void;
}

export type OpenTcpLink = (target: TcpTarget, report: TcpEvents) => TcpLink;

/** A printer's own printout pads its address, "192.168.000.012", and a resolver would take "012" for ten. */
export function withoutPadding(host: string): string {
  return /^\d+(?:\.\d+){3}$/.test(host) ? host.replace(/\b0+(?=\d)/g, '') : host;
}

/** Gives every platform's sockets the same time-out and the same order of events. */
export const createTcp = (openLink: OpenTcpLink): Tcp => ({
  connect: (target) => connect(openLink, { ...target, host: withoutPadding(target.host) }),
});

function connect(openLink: OpenTcpLink, target: TcpTarget): TcpSocket {
  const listeners: { [Name in keyof TcpEvents]: Set<TcpEvents[Name]> } = {
    connect: new Set(),
    data: new Set(),
    close: new Set(),
    error: new Set(),
  };
  const untilConnected: (() => void)[] = [];
  const unfinishedWrites = new Set<(error?: Error) => void>();
  let state: 'connecting' | 'open' | 'closed' = 'connecting';
  let link: TcpLink | undefined;

  const timer = setTimeout(
    () => close(new Error(`The connection to ${target.host}:${target.port} timed out.`)),
    target.timeoutMs,
  );

  function close(error?: Error): void {
    // The first cause wins: a later error or time-out finds the state closed and is dropped.
    if (state === 'closed') return;
    state = 'closed';
    clearTimeout(timer);
    link?.destroy();
    // Never from inside the caller's own `connect` or `destroy`.
    queueMicrotask(() => {
      // Writes are answered first, then errors are reported, and the close event comes last.
      for (const finish of unfinishedWrites) finish(error ?? new Error('The connection is closed.'));
      if (error) for (const listener of listeners.error) listener(error);
      for (const listener of listeners.close) listener();
    });
  }

  function whenConnected(step: () => void): void {
    if (state === 'connecting') untilConnected.push(step);
    else if (state === 'open') step();
  }

  try {
    link = openLink(target, {
      connect() {
        if (state !== 'connecting') return;
        state = 'open';
        clearTimeout(timer);
        // Each step goes through `whenConnected` again, so if one closes the connection, the rest
        // are dropped. Queued writes leave before anything that a connect listener writes.
        for (const step of untilConnected.splice(0)) whenConnected(step);
        for (const listener of listeners.connect) listener();
      },
      data(bytes) {
        if (state === 'open') for (const listener of listeners.data) listener(bytes);
      },
      close: () => close(),
      error: close,
    });
  } catch (error) {
    close(toError(error));
  }

  return {
    on(event, listener) {
      listeners[event].add(listener);
      return () => void listeners[event].delete(listener);
    },
    write(data, done) {
      if (state === 'closed') {
        queueMicrotask(() => done?.(new Error('The connection is closed.')));
        return;
      }
      // The link's answer and `close` can both arrive; leaving the set works once, so `done` runs
      // at most once.
      const finish = (error?: Error) => {
        if (unfinishedWrites.delete(finish)) done?.(error);
      };
      unfinishedWrites.add(finish);
      const bytes = typeof data === 'string' ? new TextEncoder().encode(data) : data;
      whenConnected(() => link?.write(bytes, finish));
    },
    // Queued like a write, so it can't overtake earlier ones.
    end: () => whenConnected(() => link?.end()),
    destroy: () => close(),
  };
}
