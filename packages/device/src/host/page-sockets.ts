import type { Socket } from 'node:net';
import { toFailure } from '../channel/frames';
import type { Frame } from '../channel/protocol';
import type { TcpSocket } from '../device.types';
import { bytes, newHandle, tcpTarget, type Handlers } from './arguments';
import { createNodeTcp } from './tcp';

/** With this much of a peer's data waiting for the page, the peer waits too. */
const MOST_UNSENT_BYTES = 1_000_000;

/** The TCP sockets that one page holds. */
export function createPageSockets(send: (frame: Frame, onSent?: () => void) => void) {
  const sockets = new Map<unknown, TcpSocket>();

  const handlers: Handlers<'tcp'> = {
    'tcp.connect'(given, target) {
      const handle = newHandle(given, sockets);
      let reading: Pick<Socket, 'pause' | 'resume'> | undefined;
      let unsentBytes = 0;
      const socket = createNodeTcp((opened) => (reading = opened)).connect(tcpTarget(target));
      sockets.set(handle, socket);
      socket.on('connect', () => send(['event', handle, 'connect']));
      socket.on('data', (chunk) => {
        unsentBytes += chunk.length;
        if (unsentBytes >= MOST_UNSENT_BYTES) reading?.pause();
        send(['event', handle, 'data', chunk], () => {
          unsentBytes -= chunk.length;
          if (unsentBytes < MOST_UNSENT_BYTES) reading?.resume();
        });
      });
      socket.on('error', (error) => send(['event', handle, 'error', toFailure(error)]));
      socket.on('close', () => {
        sockets.delete(handle);
        send(['event', handle, 'close']);
      });
    },
    'tcp.write': (handle, data) =>
      new Promise((resolve, reject) => {
        const socket = sockets.get(handle);
        if (!socket) throw new Error('The connection is closed.');
        socket.write(bytes(data), (error) => (error ? reject(error) : resolve()));
      }),
    'tcp.end': (handle) => sockets.get(handle)?.end(),
    'tcp.destroy': (handle) => sockets.get(handle)?.destroy(),
  };

  return { handlers, release: () => sockets.forEach((socket) => socket.destroy()) };
}
