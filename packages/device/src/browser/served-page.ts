import type { PageGrant } from '../channel/protocol';

interface ServedPage extends PageGrant {
  /** The real entry points, taken before the demo's network boundary or anything else wraps them. */
  readonly WebSocket: typeof WebSocket;
  readonly fetch: typeof fetch;
}

declare global {
  interface Window {
    readonly brivelHost?: ServedPage;
  }
}

export function readServedPage(): ServedPage {
  if (!window.brivelHost) throw new Error('This page needs its device host. Open the address that `npm start` prints.');
  return window.brivelHost;
}
