import type { PageGrant } from '../channel/protocol';

// XMLHttpRequest is wrapped at its prototype, so holding on to the class would keep nothing.
const ENTRY_POINTS = `{
  fetch: fetch.bind(window),
  WebSocket,
  EventSource,
  XMLHttpRequest: class extends XMLHttpRequest {
    static {
      this.prototype.open = XMLHttpRequest.prototype.open;
      this.prototype.send = XMLHttpRequest.prototype.send;
    }
  },
  sendBeacon: navigator.sendBeacon?.bind(navigator) ?? null,
}`;

/** The page's first script: it hands over the grant and takes the network's entry points while they are real. */
export function pageScriptFor(grant: PageGrant): string {
  const json = JSON.stringify(grant).replaceAll('<', '\\u003c');
  return `window.brivelHost = { ...${json}, entryPoints: ${ENTRY_POINTS} };`;
}
