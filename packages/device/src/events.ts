import type { Events } from './device.types';
import { createListeners, type Listeners } from './listeners';

export function createEvents(): Events {
  const byName = new Map<string, Listeners<unknown>>();
  return {
    emit: (name, payload) => byName.get(name)?.emit(payload),
    subscribe(name, listener) {
      const listeners = byName.get(name) ?? createListeners<unknown>();
      byName.set(name, listeners);
      return listeners.subscribe(listener);
    },
  };
}
