import { once } from 'node:events';
import { createServer, type Socket } from 'node:net';
import { onTestFinished } from 'vitest';
import type { PrinterEntry } from '../settings/printer.types';

/** A printer on a real socket, for the length of one test. */
export async function startNetworkPrinter() {
  const sockets = new Set<Socket>();
  const server = createServer((socket) => {
    sockets.add(socket);
    // A connection that one side cuts is what some tests are about.
    socket.on('error', () => {});
    printer.serve(socket);
  });

  function takeJob(socket: Socket): void {
    const chunks: Buffer[] = [];
    socket.on('data', (chunk: Buffer) => chunks.push(chunk));
    socket.on('end', () => printer.jobs.push(new Uint8Array(Buffer.concat(chunks))));
  }

  async function switchOff(): Promise<void> {
    for (const socket of sockets) socket.destroy();
    if (server.listening) await once(server.close(), 'close');
  }

  const host = '127.0.0.1';
  await once(server.listen(0, host), 'listening');
  onTestFinished(switchOff);
  const address = server.address();
  if (typeof address !== 'object' || !address) throw new Error('The printer has no port.');
  const { port } = address;

  const jobs: Uint8Array[] = [];
  const printer = {
    host,
    port,
    /** The bytes of every connection that the sender ended in good order. */
    jobs,
    takeJob,
    /** Replace it to play a printer that is slow or goes away. */
    serve: takeJob,
    switchOff,
    switchOn: () => once(server.listen(port, host), 'listening'),
    entry: (label: string, fields: Partial<PrinterEntry> = {}): PrinterEntry => ({
      id: label.toLowerCase(),
      label,
      role: 'receipt',
      transport: { kind: 'tcp', host, port },
      rawProtocol: 'escpos',
      openDrawer: false,
      ...fields,
    }),
  };
  return printer;
}
