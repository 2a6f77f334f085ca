/*
 * Replaces the platform's WebSocket, EventSource, XMLHttpRequest and beacon entry points with ones
 * that ask, at every use, whether a demo is running. Outside a demo the real one does the work,
 * and connections and requests are remembered in the two sets here. When a demo starts, the
 * boundary ends what these sets hold. Traffic that didn't pass a gate is unknown to them, so the
 * gates must come first.
 */
import { isLocalDemoActive } from '@brivel/core';
import { isRecord, textOf } from '@brivel/core/values';

// Which of these facilities exist differs between Android, the browser and Node, so each is looked up by name.

const CONNECTING = 0;
const CLOSED = 3;

const openConnections = new Set<object>();
const runningLegacyRequests = new Set<object>();

function callMethod(target: object, name: string, ...args: unknown[]): void {
  const method: unknown = Reflect.get(target, name);
  if (typeof method === 'function') Reflect.apply(method, target, args);
}

/** Looks like a connection of its kind, stays connecting for ever and delivers nothing. */
function inertConnection(prototype: object, url: unknown): object {
  const doNothing = () => undefined;
  const connection = {
    url: textOf(url),
    readyState: CONNECTING,
    bufferedAmount: 0,
    protocol: '',
    extensions: '',
    binaryType: 'blob',
    onopen: null,
    onmessage: null,
    onerror: null,
    onclose: null,
    addEventListener: doNothing,
    removeEventListener: doNothing,
    dispatchEvent: () => true,
    send: doNothing,
    close() {
      connection.readyState = CLOSED;
    },
  };
  // Makes `instanceof` hold. The object's own fields hide the prototype's getters, which would
  // throw on an object that isn't a real connection.
  Reflect.setPrototypeOf(connection, prototype);
  return connection;
}

export function gateConnections(name: 'WebSocket' | 'EventSource'): void {
  const real: unknown = Reflect.get(globalThis, name);
  if (typeof real !== 'function') return;
  // A proxy, so that the constants and `instanceof` of the real constructor go on working.
  const gated = new Proxy(real, {
    construct(target, args, newTarget) {
      if (isLocalDemoActive()) return inertConnection(newTarget.prototype, args[0]);
      // Handing on `newTarget` lets a subclass keep its own prototype.
      const connection: object = Reflect.construct(target, args, newTarget);
      openConnections.add(connection);
      return connection;
    },
  });
  Reflect.set(globalThis, name, gated);
}

export function gateLegacyRequests(): void {
  const legacyRequest: unknown = Reflect.get(globalThis, 'XMLHttpRequest');
  const prototype: unknown = typeof legacyRequest === 'function' ? legacyRequest.prototype : null;
  if (!isRecord(prototype)) return;
  const { send } = prototype;
  if (typeof send !== 'function') return;

  // A `function`, not an arrow, because `this` must be the request. On the prototype it also
  // covers requests created before the gate but not yet sent.
  prototype.send = function gatedSend(this: object, ...args: unknown[]): unknown {
    if (isLocalDemoActive()) throw new Error('External XMLHttpRequest is disabled in the local demo.');
    runningLegacyRequests.add(this);
    // `loadend` follows success, failure and abort alike.
    callMethod(this, 'addEventListener', 'loadend', () => runningLegacyRequests.delete(this), { once: true });
    return Reflect.apply(send, this, args);
  };
}

export function gateBeacons(): void {
  const navigator: unknown = Reflect.get(globalThis, 'navigator');
  if (!isRecord(navigator)) return;
  const { sendBeacon } = navigator;
  if (typeof sendBeacon !== 'function') return;
  // During a demo this gives `false`, by which the real method too reports that nothing was
  // queued.
  navigator.sendBeacon = (...args: unknown[]): unknown =>
    !isLocalDemoActive() && Reflect.apply(sendBeacon, navigator, args);
}

function endAll(tracked: Set<object>, method: 'abort' | 'close'): void {
  // Copied and cleared first, because an abort can fire `loadend` at once, and its listener
  // deletes from the same set.
  const ending = [...tracked];
  tracked.clear();
  for (const target of ending) callMethod(target, method);
}

export const abortLegacyRequests = (): void => endAll(runningLegacyRequests, 'abort');
export const closeConnections = (): void => endAll(openConnections, 'close');
