import { timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

/** Any other name is a site that had its own name pointed at this machine. */
function isOwnHost({ headers, socket }: IncomingMessage): boolean {
  return headers.host === `127.0.0.1:${socket.localPort}` || headers.host === `localhost:${socket.localPort}`;
}

const isOwnOrigin = ({ headers }: IncomingMessage): boolean => headers.origin === `http://${headers.host}`;

/** The page holds the token, so another site may link to it but can't fetch, frame or include anything. */
export function mayFetch(request: IncomingMessage): boolean {
  const { headers, method, url = '' } = request;
  if (!isOwnHost(request)) return false;
  if (headers.origin !== undefined) return isOwnOrigin(request);

  const site = headers['sec-fetch-site'];
  if (site === undefined || site === 'none' || site === 'same-origin') return true;
  return method === 'GET' && headers['sec-fetch-dest'] === 'document' && url.split('?')[0] === '/';
}

/** The development server throws at an address that it can't read, and that would end the process. */
export function hasReadableAddress({ url = '' }: IncomingMessage): boolean {
  try {
    decodeURIComponent(url.replace(/\?.*/, ''));
    return URL.canParse(url, 'http://localhost');
  } catch {
    return false;
  }
}

export const isFromOwnPage = (request: IncomingMessage): boolean => isOwnHost(request) && isOwnOrigin(request);

export function isSecretAddress(request: IncomingMessage, address: string): boolean {
  const given = Buffer.from(request.url ?? '');
  const wanted = Buffer.from(address);
  return given.length === wanted.length && timingSafeEqual(given, wanted);
}
