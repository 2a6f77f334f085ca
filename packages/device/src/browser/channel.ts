import { decodeFrame, encodeFrame, fromFailure } from '../channel/frames';
import { REPLACED_CODE, type CallName, type Handle, type HostCalls } from '../channel/protocol';
import type { Stop } from '../device.types';

/** As much of a WebSocket as the channel needs. */
export interface ChannelSocket {
  binaryType: string;
  send(data: string | Uint8Array<ArrayBuffer>): void;
  addEventListener(type: 'message', listener: (event: { data: unknown }) => void): void;
  addEventListener(type: 'close', listener: (event: { code: number }) => void): void;
  addEventListener(type: 'open' | 'error', listener: () => void): void;
}

type EventListener = (event: string, value: unknown) => void;

export interface Channel {
  call<Name extends CallName>(name: Name, ...args: Parameters<HostCalls[Name]>): Promise<ReturnType<HostCalls[Name]>>;
  newHandle(): Handle;
  /** A lost host arrives as the event "error". */
  listen(handle: Handle, listener: EventListener): Stop;
}

const HOST_LOST = { name: 'Error', message: 'The device host is not running. Start it again and reload this page.' };

/**
 * The page's one line to the device host. Calls arrive there in the order in which they were made. After `onReplaced`
 * none is answered any more: the page is to stop, not to handle failures.
 */
export function createChannel(openSocket: () => ChannelSocket, onReplaced: () => void): Channel {
  // Methods, so that each call may take its own type of result: the host is trusted to keep to HostCalls.
  const waiting = new Map<unknown, { resolve(result: unknown): void; reject(error: Error): void }>();
  const listeners = new Map<unknown, EventListener>();
  let connection: Promise<ChannelSocket> | undefined;
  let lastNumber = 0;

  function receive([kind, id, first, second]: unknown[]): void {
    if (kind === 'event') return listeners.get(id)?.(String(first), second);
    if (kind === 'result') waiting.get(id)?.resolve(first);
    else waiting.get(id)?.reject(fromFailure(first));
    waiting.delete(id);
  }

  function loseHost(): void {
    // The next call tries again. None is repeated: it may have been carried out.
    connection = undefined;
    for (const { reject } of waiting.values()) reject(fromFailure(HOST_LOST));
    waiting.clear();
    for (const listener of Array.from(listeners.values())) listener('error', HOST_LOST);
  }

  function giveWay(): void {
    connection = new Promise(() => undefined);
    onReplaced();
  }

  function connect(): Promise<ChannelSocket> {
    const socket = openSocket();
    socket.binaryType = 'arraybuffer';
    socket.addEventListener('message', ({ data }) => receive(decodeFrame(data)));
    // An error says nothing more than the close that follows it.
    socket.addEventListener('error', () => undefined);
    socket.addEventListener('close', ({ code }) => (code === REPLACED_CODE ? giveWay() : loseHost()));
    return new Promise((resolve) => socket.addEventListener('open', () => resolve(socket)));
  }

  return {
    call: (name, ...args) =>
      new Promise((resolve, reject) => {
        const id = ++lastNumber;
        const frame = encodeFrame([id, name, ...args]);
        connection ??= connect();
        waiting.set(id, { resolve, reject });
        connection.then((socket) => socket.send(frame)).catch(reject);
      }),
    newHandle: () => ++lastNumber,
    listen(handle, listener) {
      listeners.set(handle, listener);
      return () => void listeners.delete(handle);
    },
  };
}

/** For a call that only lets go of something: it fails only with a lost host, which has let go already. */
export function letGo(call: Promise<void>): void {
  call.catch(() => undefined);
}
