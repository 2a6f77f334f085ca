import { isRecord } from '../unknown';
import type { WebViewHandle, WebViewProps } from '../web-view/web-view.types';

type Listeners = Omit<WebViewProps, 'ref' | 'url'>;

/** A document's greeting and its frame's load event come by different roads, in either order. */
const GREETING_GRACE_MS = 1500;

function framableOrigin(url: string): string | null {
  if (!URL.canParse(url)) return null;
  const { protocol, hostname, origin } = new URL(url);
  const isLoopback = ['localhost', '127.0.0.1', '[::1]'].includes(hostname);
  // A document of our own origin could reach into this page and take the host's token.
  return (protocol === 'https:' || (protocol === 'http:' && isLoopback)) && origin !== location.origin ? origin : null;
}

/**
 * A web view as a frame. Nothing can be injected into another origin, so its page must greet us and run what it is sent
 * (testing/frame-page-script.ts is that side). Only the first address's origin is heard, or sent anything.
 */
export function openFrame(
  holder: HTMLElement,
  url: string,
  listeners: () => Listeners,
): WebViewHandle & { close(): void } {
  const origin = framableOrigin(url);
  if (!origin) {
    listeners().onError?.({ description: 'Only https pages, or http pages of this computer, can be shown.' });
    return { run() {}, focus() {}, close() {} };
  }

  const frame = Object.assign(document.createElement('iframe'), { src: url, title: 'Brivel web app' });
  frame.setAttribute('sandbox', 'allow-scripts allow-same-origin allow-forms allow-modals');
  frame.style.cssText = 'display: block; width: 100%; height: 100%; border: 0';
  const send = (brivelFrame: string, script = '') => frame.contentWindow?.postMessage({ brivelFrame, script }, origin);
  let hasGreeted = false;
  let isStartTold = true;
  let graceTimer: ReturnType<typeof setTimeout> | undefined;

  function tellStart(): void {
    if (!isStartTold) listeners().onLoadStart?.();
    isStartTold = true;
  }

  function hear(event: MessageEvent): void {
    const message: unknown = event.data;
    if (event.origin !== origin || !isRecord(message)) return;
    // A document that is going away no longer has its window. The word only makes us wait for the next greeting.
    if (message.brivelFrame === 'leaving' && (event.source ?? frame.contentWindow) === frame.contentWindow) {
      hasGreeted = false;
      // Now, not once the next one greets: until then whatever is sent reaches nobody.
      tellStart();
    }
    if (event.source !== frame.contentWindow) return;

    const { brivelFrame: kind, data, url: given } = message;
    if (kind === 'greeting') {
      hasGreeted = true;
      tellStart();
      isStartTold = false;
      send('prepare', listeners().scriptBeforeContent);
    }
    if (kind === 'loaded') listeners().onLoadEnd?.();
    if (typeof given !== 'string') return;
    if (kind === 'link') listeners().shouldLoad?.(given);
    // The browser vouches for the origin; the rest of the address is the page's own word.
    if (kind === 'message' && typeof data === 'string' && framableOrigin(given) === origin) {
      listeners().onMessage({ data, url: given });
    }
  }

  // A frame "loads" whatever happened, so a failure shows only in that nobody greets.
  frame.addEventListener('load', () => {
    clearTimeout(graceTimer);
    graceTimer = setTimeout(() => {
      if (!hasGreeted)
        listeners().onError?.({ description: 'The page did not load, or cannot be shown in a browser.' });
    }, GREETING_GRACE_MS);
  });
  window.addEventListener('message', hear);
  holder.append(frame);
  listeners().onLoadStart?.();

  return {
    run: (script) => send('run', script),
    focus: () => frame.focus(),
    close() {
      clearTimeout(graceTimer);
      window.removeEventListener('message', hear);
      frame.remove();
    },
  };
}
