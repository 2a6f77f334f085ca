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

export const network: Network = {
  query: async () => networkState(),
  subscribe: (listener) => watch(window, ['online', 'offline'], () => listener(networkState())),
};

export const appState: AppState = {
  current: () => (document.hidden ? 'background' : 'active'),
  subscribe: (listener) => watch(document, ['visibilitychange'], () => listener(appState.current())),
};

const darkScheme = window.matchMedia('(prefers-color-scheme: dark)');

export const appearance: Appearance = {
  colorScheme: () => (darkScheme.matches ? 'dark' : 'light'),
  subscribe: (listener) => watch(darkScheme, ['change'], () => listener(appearance.colorScheme())),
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
