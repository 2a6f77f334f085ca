import type { WebSocket } from 'ws';
import { decodeFrame, encodeFrame, toFailure } from '../channel/frames';
import type { Frame } from '../channel/protocol';
import { consoleLog } from '../log';
import { text, texts, type Handlers } from './arguments';
import type { DataFolder } from './data-folder';
import { createPageCardReader } from './page-card-reader';
import { createPageDatabases } from './page-databases';
import { createPageRequests } from './page-requests';
import { createPageSockets } from './page-sockets';

const keyValueHandlers = ({
  storage,
  secrets,
  printCache,
}: DataFolder): Handlers<'storage' | 'secrets' | 'printCache'> => ({
  'storage.getItem': (key) => storage.getItem(text(key)),
  'storage.setItem': (key, value) => storage.setItem(text(key), text(value)),
  'storage.removeItem': (key) => storage.removeItem(text(key)),
  'storage.getAllKeys': () => storage.getAllKeys(),
  'storage.removeMany': (keys) => storage.removeMany(texts(keys)),
  'secrets.getItem': (key) => secrets.getItem(text(key)),
  'secrets.setItem': (key, value) => secrets.setItem(text(key), text(value)),
  'secrets.removeItem': (key) => secrets.removeItem(text(key)),
  'secrets.saveOfflinePin': (key, pin) => secrets.saveOfflinePin(text(key), text(pin)),
  'secrets.verifyOfflinePin': (key, pin) => secrets.verifyOfflinePin(text(key), text(pin)),
  'printCache.read': (key) => printCache.read(text(key)),
  'printCache.write': (key, value) => printCache.write(text(key), text(value)),
});

interface PageSettings {
  readonly transactionIdleMs: number;
  readonly cardReaderUrl?: string;
}

/** Answers one page. All that the page holds ends with its socket; the promise resolves when that is done. */
export function servePage(socket: WebSocket, data: DataFolder, settings: PageSettings): Promise<void> {
  const send = (frame: Frame, onSent?: () => void) => socket.send(encodeFrame(frame), onSent);
  const databases = createPageDatabases(data.sqlite, settings.transactionIdleMs);
  const sockets = createPageSockets(send);
  const requests = createPageRequests(data.cookies);
  const cardReader = createPageCardReader(settings.cardReaderUrl);
  const all: Handlers<string> = {
    ...keyValueHandlers(data),
    ...databases.handlers,
    ...sockets.handlers,
    ...requests.handlers,
    ...cardReader.handlers,
  };
  // A Map, in which "toString" and "__proto__" are no calls.
  const handlers = new Map<unknown, (...args: unknown[]) => unknown>(Object.entries(all));

  async function answer(message: unknown): Promise<void> {
    // The last calls of a replaced page may still be arriving.
    if (socket.readyState !== socket.OPEN) return;
    let id: number | null = null;
    try {
      const [given, name, ...args] = decodeFrame(message);
      if (typeof given !== 'number') throw new Error('A call starts with its number.');
      id = given;
      const handler = handlers.get(name);
      if (!handler) throw new Error('The device host has no such call.');
      send(['result', id, ...present(await handler(...args))]);
    } catch (error) {
      send(['failure', id, toFailure(error)]);
    }
  }

  socket.binaryType = 'arraybuffer';
  socket.addEventListener('message', (event) => void answer(event.data));
  socket.on('error', (error) => consoleLog.warn(`A page broke its channel: ${error.message}`));
  return new Promise((resolve) => {
    socket.on('close', () => {
      sockets.release();
      requests.release();
      cardReader.release();
      resolve(databases.release());
    });
  });
}

/** In a JSON list "nothing" would arrive as null. */
const present = (result: unknown): unknown[] => (result === undefined ? [] : [result]);
