/*
 * Offers Node sockets through numbered handles. `open` only makes the socket and its id; `connect`
 * must follow before data can flow.
 */
import { once } from 'node:events';
import { Socket } from 'node:net';
import type { TcpModule } from '../android/hardware/modules.types';

/** Stands in for Android's sockets, over Node's. */
export function createNativeTcp(): TcpModule {
  const sockets = new Map<number, { socket: Socket; chunks: AsyncIterator<Buffer> }>();

  function find(id: number) {
    const found = sockets.get(id);
    if (!found) throw new Error('The connection is closed.');
    return found;
  }

  return {
    open() {
      // With half-open sockets allowed, the peer's end doesn't end this side, which can still
      // write until `finish`.
      const socket = new Socket({ allowHalfOpen: true });
      // Entries are never removed, so the size gives an unused id.
      const id = sockets.size + 1;
      sockets.set(id, { socket, chunks: socket.iterator({ destroyOnReturn: false }) });
      return id;
    },
    async connect(id, host, port) {
      // `once` rejects if the socket reports an error first, so a refused connection fails the
      // call.
      await once(find(id).socket.connect(port, host), 'connect');
    },
    async read(id) {
      const { done, value } = await find(id).chunks.next();
      // Null marks the peer's end.
      return done ? null : new Uint8Array(value);
    },
    write: (id, bytes) =>
      new Promise((resolve, reject) => {
        find(id).socket.write(bytes, (error) => (error ? reject(error) : resolve()));
      }),
    finish: (id) => void sockets.get(id)?.socket.end(),
    close: (id) => void sockets.get(id)?.socket.destroy(),
  };
}
