import { createServer, type Socket } from 'node:net';
import { startSwitchedServer } from './switched-server';
import type { CounterWords } from './words';

export interface PrinterState {
  /** "cut" prints the first half of what arrives first, and resets the connection. */
  readonly fault: 'none' | 'cut';
  /** How long it leaves each connection unread. */
  readonly delayMs: number;
}

export interface PrinterPlace {
  readonly host: string;
  readonly port: number;
  readonly words: CounterWords;
}

/**
 * A printer's raw port. What one connection brings is one job; a connection that brings nothing is a probe. Jobs print one
 * after the other, in the order of their connections, though a later one may be the first to close.
 */
export async function startPrinterPort(
  { host, port, words }: PrinterPlace,
  print: (job: Buffer, isCut: boolean) => void,
) {
  let state: PrinterState = { fault: 'none', delayMs: 0 };
  let served: Promise<unknown> = Promise.resolve();

  function takeJob(socket: Socket): void {
    words.greetFromPrinter(socket);
    const isCut = state.fault === 'cut';
    const chunks: Buffer[] = [];
    const reading = setTimeout(() => socket.on('data', take).resume(), state.delayMs);

    function take(chunk: Buffer): void {
      chunks.push(isCut ? chunk.subarray(0, Math.ceil(chunk.length / 2)) : chunk);
      if (isCut) socket.resetAndDestroy();
    }

    socket.on('close', () => clearTimeout(reading));
    const closed = new Promise((resolve) => socket.on('close', resolve));
    served = Promise.all([closed, served]).then(() => {
      if (chunks.length > 0) print(Buffer.concat(chunks), isCut);
    });
  }

  const { power, status } = await startSwitchedServer(createServer({ pauseOnConnect: true }, takeJob), host, port);
  return {
    ...power,
    host,
    port,
    getState: () => ({ ...state, ...status() }),
    set(change: Partial<PrinterState>): void {
      state = { ...state, ...change };
    },
  };
}
