import type { Appearance, AppState, Errors, GlobalErrorHandler, Network, NetworkState, Stop } from '../device.types';

function watch(target: EventTarget, events: readonly string[], onChange: () => void): Stop {
  for (const event of events) target.addEventListener(event, onChange);
  return () => events.forEach((event) => target.removeEventListener(event, onChange));
}

// A browser knows whether there is a network, but not whether that leads anywhere.
const networkState = (): NetworkState => ({
  isConnected: navigator.onLine,
  isInternetReachable: navigator.onLine ? null : false,
});

export const connectivity: Omit<Network, 'entryPoints'> = {
  query: async () => networkState(),
  subscribe: (listener) => watch(window, ['online', 'offline'], () => listener(networkState())),
};

export const appState: AppState = {
  current: () => (document.hidden ? 'background' : 'active'),
  subscribe: (listener) => watch(document, ['visibilitychange'], () => listener(appState.current())),
};

const DARK_SCHEME = '(prefers-color-scheme: dark)';
// Two lists for one query: Chromium sends no event for a change that was read from the same list first, and only the
// views that happened to be drawn in that moment would follow the new scheme.
const readScheme = window.matchMedia(DARK_SCHEME);
const watchedScheme = window.matchMedia(DARK_SCHEME);

export const appearance: Appearance = {
  colorScheme: () => (readScheme.matches ? 'dark' : 'light'),
  subscribe: (listener) => watch(watchedScheme, ['change'], () => listener(appearance.colorScheme())),
};

export function createErrors(): Errors {
  let handler: GlobalErrorHandler | null = null;
  window.addEventListener('error', (event) => {
    // Without an error it is one of the browser's own notices. Never fatal: a page lives on.
    if (event.error !== null) handler?.(event.error, false);
  });
  return {
    getGlobalHandler: () => handler,
    setGlobalHandler(next) {
      handler = next;
    },
  };
}
