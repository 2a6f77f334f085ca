import type { Stop } from '@brivel/device';

export interface ChangeSignal {
  /** Subscribing the same listener again has no effect. */
  readonly subscribe: (listener: () => void) => Stop;
  readonly notify: () => void;
}

/** For holders whose listeners take no arguments and read the newest value themselves. */
export function createChangeSignal(): ChangeSignal {
  const listeners = new Set<() => void>();
  return {
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    notify() {
      for (const listener of Array.from(listeners)) if (listeners.has(listener)) listener();
    },
  };
}
