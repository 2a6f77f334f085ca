import { connect, type Socket } from 'node:net';
import { setTimeout as delay } from 'node:timers/promises';
import type { Tcp } from '../device.types';
import { createTcp } from '../tcp/tcp';

const LINGER_MS = 10_000;

/** `onOpen` is given each socket's reading side, for who must hold a fast peer back. */
export const createNodeTcp = (onOpen?: (reading: Pick<Socket, 'pause' | 'resume'>) => void): Tcp =>
  createTcp(({ host, port }, report) => {
    const socket = connect({ host, port, noDelay: true });
    onOpen?.(socket);
    socket.on('connect', report.connect);
    socket.on('data', (chunk) => report.data(new Uint8Array(chunk)));
    socket.on('error', report.error);
    socket.on('close', report.close);

    return {
      write: (bytes, done) => void socket.write(bytes, (error) => done(error ?? undefined)),
      end: () => void socket.end(),
      destroy() {
        // A write that was given up must not trickle out later: the job would print twice.
        if (socket.destroyed || socket.connecting || socket.writableLength > 0) {
          socket.destroy();
          return;
        }
        // Closed outright, the socket would answer a printer's status byte with a reset,
        // and the reset would throw away finished writes that the printer has not read yet.
        socket.end().unref();
        void delay(LINGER_MS, undefined, { ref: false }).then(() => socket.destroy());
      },
    };
  });

export const nodeTcp = createNodeTcp();
