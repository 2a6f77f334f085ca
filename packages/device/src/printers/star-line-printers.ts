import { bytesToHex, hexToBytes } from '@noble/hashes/utils.js';
import type { Tcp, TcpSocket } from '../device.types';
import { starCannotSpool, starNotOpened } from './star-errors';
import { starLineBytes } from './star-line-bytes';
import type { StarPrinter, StarPrinters } from './star.types';

function createPrinter(tcp: Tcp, host: string, port: number): StarPrinter {
  let socket: TcpSocket | null = null;

  async function release(): Promise<void> {
    socket?.destroy();
    socket = null;
  }

  const send = (bytes: Uint8Array) =>
    new Promise<void>((resolve, reject) => {
      if (!socket) throw starNotOpened();
      const timer = setTimeout(() => {
        reject(new Error('The printer did not take the job in time.'));
        void release();
      }, printer.printTimeout);
      socket.write(bytes, (error) => {
        clearTimeout(timer);
        // Never as "not opened", which invites a second try: part of this job may be on paper.
        if (error) reject(error);
        else resolve();
      });
    });

  const printer: StarPrinter = {
    openTimeout: 10_000,
    printTimeout: 30_000,
    getStatusTimeout: 5000,
    information: undefined,
    inputDeviceDelegate: {},
    async open() {
      await release();
      const opening = tcp.connect({ host, port, timeoutMs: printer.openTimeout });
      socket = opening;
      await new Promise<void>((resolve, reject) => {
        opening.on('connect', () => resolve());
        opening.on('error', reject);
        opening.on('close', () => {
          if (socket === opening) socket = null;
          reject(new Error('The connection is closed.'));
        });
      });
      // So that nobody waits for scans that can't come.
      printer.inputDeviceDelegate.onDisconnected?.();
    },
    close: release,
    dispose: release,
    async print(command, spool) {
      if (spool) throw starCannotSpool();
      await send(hexToBytes(command));
      return undefined;
    },
    printRawData: (bytes) => send(Uint8Array.from(bytes)),
    getStatus: () =>
      Promise.reject(socket ? new Error('This device cannot read a Star printer status.') : starNotOpened()),
  };
  return printer;
}

/** Star printers without their maker's library: Star Line bytes on the raw port. No spooler, status or scanner. */
export const createStarLinePrinters = (tcp: Tcp, port = 9100): StarPrinters => ({
  createPrinter: (host) => createPrinter(tcp, host, port),
  buildCommand: async (document) => bytesToHex(starLineBytes(document)),
});
