import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import type { Server, Socket } from 'node:net';
import { asRecord } from '@brivel/core/values';

export const LOOPBACK = '127.0.0.1';

/** Printers and scales have fixed ports, so counters that run at the same time differ by address. */
export const ownLoopbackAddress = () => `127.${randomInt(1, 255)}.${randomInt(1, 255)}.${randomInt(1, 255)}`;

export interface PowerSwitch {
  /** Ends every connection and refuses new ones. Also the way to end the device for good. */
  switchOff(): Promise<void>;
  switchOn(): Promise<void>;
}

/** Starts `server` behind a power switch. The port 0 is any free one, which it then keeps. */
export async function startSwitchedServer(server: Server, host: string, wantedPort: number) {
  const sockets = new Set<Socket>();
  server.on('connection', (socket) => {
    sockets.add(socket);
    socket.on('close', () => sockets.delete(socket));
    // A register may hang up at any moment, and a device takes no notice.
    socket.on('error', () => socket.destroy());
  });
  await once(server.listen(wantedPort, host), 'listening');
  const port = Number(asRecord(server.address()).port);

  const power: PowerSwitch = {
    async switchOff() {
      if (!server.listening) return;
      const closed = once(server.close(), 'close');
      for (const socket of sockets) socket.destroy();
      await closed;
    },
    async switchOn() {
      if (!server.listening) await once(server.listen(port, host), 'listening');
    },
  };
  return { port, power, status: () => ({ isOn: server.listening, connections: sockets.size }) };
}
