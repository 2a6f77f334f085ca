/*
 * Listeners are kept per event name, and a source such as a scanner can be tied to one name so
 * that it runs from the first subscription to the last stop.
 */
import type { Events, Stop } from './device.types';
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

/** Runs the source of one event only while somebody listens to it. */
export function raiseWhileHeard(events: Events, heardName: string, startSource: () => Stop): Events {
  const subscriptions = new Set<Stop>();
  let stopSource: Stop = () => undefined;
  return {
    ...events,
    subscribe(name, listener) {
      const stop = events.subscribe(name, listener);
      if (name !== heardName) return stop;
      // The listener is already subscribed, so it hears what the source emits while starting.
      if (subscriptions.size === 0) stopSource = startSource();
      subscriptions.add(stop);
      return () => {
        stop();
        // `delete` is false on a repeated stop, so the source isn't stopped twice.
        if (subscriptions.delete(stop) && subscriptions.size === 0) stopSource();
      };
    },
  };
}
