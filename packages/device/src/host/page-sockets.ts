import { toFailure } from '../channel/frames';
import type { Frame } from '../channel/protocol';
import type { TcpSocket } from '../device.types';
import { bytes, newHandle, tcpTarget, type Handlers } from './arguments';
import { nodeTcp } from './tcp';

/** The TCP sockets that one page holds. */
export function createPageSockets(send: (frame: Frame) => void) {
  const sockets = new Map<unknown, TcpSocket>();

  const handlers: Handlers<'tcp'> = {
    'tcp.connect'(given, target) {
      const handle = newHandle(given, sockets);
      const socket = nodeTcp.connect(tcpTarget(target));
      sockets.set(handle, socket);
      socket.on('connect', () => send(['event', handle, 'connect']));
      socket.on('data', (chunk) => send(['event', handle, 'data', chunk]));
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
