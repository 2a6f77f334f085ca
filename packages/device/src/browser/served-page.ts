import type { PageGrant } from '../channel/protocol';
import type { NetworkEntryPoints } from '../device.types';

interface ServedPage extends PageGrant {
  /** Taken by the page's first script. */
  readonly entryPoints: NetworkEntryPoints & { readonly WebSocket: typeof WebSocket };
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
