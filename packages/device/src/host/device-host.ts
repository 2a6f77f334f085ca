import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type RequestListener, type Server } from 'node:http';
import { release } from 'node:os';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import { channelAddress, REPLACED_PATH, type PageGrant } from '../channel/protocol';
import { toError } from '../unknown';
import { openDataFolder } from './data-folder';
import { hasReadableAddress, isFromOwnPage, isSecretAddress, mayFetch } from './door';
import { createOneScreen } from './one-screen';
import { pageScriptFor } from './page-script';
import { servePage } from './page-session';
import { REPLACED_PAGE } from './replaced-page';

export interface DeviceHostOptions {
  /** 0 takes a free one. */
  readonly port: number;
  readonly dataDir: string;
  readonly buildConfig: PageGrant['buildConfig'];
  /** Serves the page and its files, to requests that the host has let in. */
  readonly serveFiles: RequestListener;
  /** Is offered the page's other sockets, and says whether it took one. */
  readonly takeUpgrade?: (request: IncomingMessage, socket: Duplex, head: Buffer) => boolean;
  /** The address of a stand-in card reader. Without one the app takes no cards. */
  readonly cardReaderUrl?: string;
  /** How long a page may leave its open transaction without a statement. */
  readonly transactionIdleMs?: number;
}

export interface DeviceHost {
  readonly url: string;
  readonly token: string;
  /** For an inline script at the top of the page. Never a file of its own: any site may include one. */
  readonly pageScript: string;
  close(): Promise<void>;
}

async function listen(server: Server, port: number): Promise<number> {
  try {
    await once(server.listen(port, '127.0.0.1'), 'listening');
  } catch (cause) {
    const reason = toError(cause).message;
    throw new Error(`Port ${port} can't be used (${reason}). Name another one in BRIVEL_HOST_PORT.`, { cause });
  }
  const address = server.address();
  return typeof address === 'object' && address ? address.port : port;
}

function refuseUpgrade(socket: Duplex): void {
  socket.on('error', () => socket.destroy());
  socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\nContent-Length: 0\r\n\r\n', () => socket.destroy());
}

/** Stands in for the Android device. It opens files and sockets for its page, and so for nobody else. */
export async function startDeviceHost(options: DeviceHostOptions): Promise<DeviceHost> {
  const { buildConfig, cardReaderUrl, transactionIdleMs = 15_000 } = options;
  const server = createServer();
  const token = randomBytes(32).toString('base64url');
  const data = await openDataFolder(options.dataDir);
  const channels = new WebSocketServer({ noServer: true });
  const screen = createOneScreen();
  const pages = new Set<Promise<void>>();

  server.on('request', (request, response) => {
    if (!mayFetch(request)) return void response.writeHead(403).end();
    if (!hasReadableAddress(request)) return void response.writeHead(400).end();
    response.setHeader('X-Frame-Options', 'DENY');
    response.setHeader('Cross-Origin-Resource-Policy', 'same-origin');
    if (request.url !== REPLACED_PATH) return options.serveFiles(request, response);
    response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' }).end(REPLACED_PAGE);
  });

  server.on('upgrade', (request, socket, head) => {
    if (!isFromOwnPage(request)) return refuseUpgrade(socket);
    if (options.takeUpgrade?.(request, socket, head)) return;
    const pageId = /&page=([\w-]{1,64})$/.exec(request.url ?? '')?.[1];
    if (!pageId || !isSecretAddress(request, channelAddress(token, pageId))) return refuseUpgrade(socket);
    channels.handleUpgrade(request, socket, head, (channel) => {
      if (!screen.admit(pageId, channel)) return;
      const page = servePage(channel, data, { transactionIdleMs, cardReaderUrl });
      pages.add(page);
      void page.then(() => pages.delete(page));
    });
  });

  async function close(): Promise<void> {
    server.close();
    server.closeAllConnections();
    for (const channel of channels.clients) channel.terminate();
    await Promise.all(pages);
    await data.close();
  }

  try {
    const port = await listen(server, options.port);
    const pageScript = pageScriptFor({
      token,
      buildConfig,
      osVersion: release(),
      hasCardReader: Boolean(cardReaderUrl),
    });
    return { url: `http://127.0.0.1:${port}/`, token, pageScript, close };
  } catch (error) {
    await data.close();
    throw error;
  }
}
