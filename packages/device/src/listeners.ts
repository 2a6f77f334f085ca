import type { Stop } from './device.types';

export interface Listeners<Value> {
  readonly subscribe: (listener: (value: Value) => void) => Stop;
  readonly emit: (value: Value) => void;
}

export function createListeners<Value>(): Listeners<Value> {
  const entries = new Set<{ listener: (value: Value) => void }>();
  return {
    subscribe(listener) {
      const entry = { listener };
      entries.add(entry);
      return () => void entries.delete(entry);
    },
    emit(value) {
      // A copy, so that a listener which subscribes again is not called for the same value.
      for (const entry of Array.from(entries)) if (entries.has(entry)) entry.listener(value);
    },
  };
}
